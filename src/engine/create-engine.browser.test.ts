/*
 * Runs whole engines in a real page and checks what they leave behind there. Each test first
 * starts a watch on the page, then creates an engine, and finally compares the list of leftovers
 * with what is expected. Engines are ended after a normal run, in the middle of each part's
 * initialisation and before the view is drawn. The last test sets a preview beside a running game,
 * so there the watch starts only after the game is ready.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { type EngineOptions, QEVEngineApplication } from './application/engine/engine-application'
import { type EngineFactories, INITIALIZE_ORDER } from './application/engine/engine-parts'
import { getEngineRootElement } from './application/input/root-element'
import { WebGLContextManager } from './application/render/webgl-context-manager'
import { yieldToEventLoop } from './base/signals'
import { uuid } from './base/uuid'
import { ENGINE_FACTORIES } from './create-engine'

/**
 * The holder is in the page before the engine is created, because the engine gets it as a
 * selector. Its random id doubles as title and game id, which keeps engines in one page apart.
 */
function create(options: Partial<EngineOptions> = {}, factories = ENGINE_FACTORIES) {
  const holder = document.body.appendChild(document.createElement('div'))
  holder.id = `holder-${uuid()}`
  const config = { title: holder.id, gameId: holder.id, width: 160, height: 90 }
  const engine = new QEVEngineApplication({ holderSelector: `#${holder.id}`, config, ...options }, factories)
  onTestFinished(() => {
    // This also runs after tests that have destroyed the engine themselves, so a second destroy
    // must do no harm.
    engine.destroy()
    holder.remove()
  })
  return { engine, holder }
}

/** Returns a function that lists what has been taken from the page since, or complained about. */
function watchPage(): () => string[] {
  onTestFinished(() => void vi.restoreAllMocks())
  const contexts = WebGLContextManager.getInstance()
  // The manager is shared by the page, so only the difference from this count belongs to the test.
  const contextsBefore = contexts.getContextCount()
  const complaints = [vi.spyOn(console, 'warn'), vi.spyOn(console, 'error')]
  const intervals = vi.spyOn(globalThis, 'setInterval')
  const clearedIntervals = vi.spyOn(globalThis, 'clearInterval')
  const added = vi.spyOn(window, 'addEventListener')
  const removed = vi.spyOn(window, 'removeEventListener')
  return () => [
    ...complaints.flatMap((spy) => spy.mock.calls.map((call) => call.join(' '))),
    ...added.mock.calls
      .filter(([, , options]) => !(typeof options === 'object' && options.signal?.aborted))
      .filter(([type, listener]) => !removed.mock.calls.some((call) => call[0] === type && call[1] === listener))
      .map(([type]) => `window listener ${type}`),
    ...intervals.mock.results
      .filter(({ value }) => !clearedIntervals.mock.calls.some(([id]) => id === value))
      .map(() => 'interval'),
    ...Array.from({ length: contexts.getContextCount() - contextsBefore }, () => 'WebGL context'),
  ]
}

test('a whole engine starts and ends without a complaint, and leaves nothing in the page', async () => {
  const leftovers = watchPage()
  const { engine, holder } = create()
  await engine.whenReady()
  await engine.run([])
  expect(engine.getMaximumTextureSize()).toBeGreaterThan(0)
  engine.destroy()
  // Gives work that is still queued after destroy a turn before the page is inspected.
  await yieldToEventLoop()
  expect(leftovers()).toEqual([])
  expect([holder.innerHTML, getEngineRootElement()]).toEqual(['', null])
})

test.each(INITIALIZE_ORDER)('an engine destroyed while its %s initialises leaves nothing either', async (key) => {
  const leftovers = watchPage()
  // A copy, so that the replaced factory does not reach the other tests.
  const factories = { ...ENGINE_FACTORIES }
  Reflect.set(factories, key, (owner: QEVEngineApplication) => {
    const part = ENGINE_FACTORIES[key](owner)
    // Bound before it is replaced, or the new method would end up calling itself.
    const initialize = part.initialize.bind(part)
    part.initialize = () => {
      // The microtask runs only once the current synchronous code is done, so destroy arrives
      // after initialize has begun, not before it.
      queueMicrotask(() => owner.destroy())
      return initialize()
    }
    return part
  })
  await expect(create({}, factories).engine.whenReady()).rejects.toThrow('init aborted')
  await yieldToEventLoop()
  expect(leftovers()).toEqual([])
})

test('an engine destroyed before its view is drawn stops waiting for it', async () => {
  const leftovers = watchPage()
  const gameView: EngineFactories['gameView'] = (owner) => {
    const view = ENGINE_FACTORIES.gameView(owner)
    return {
      mount: (holder) => {
        // Queued before mounting, so the engine is destroyed while it waits for the view.
        queueMicrotask(() => owner.destroy())
        return view.mount(holder)
      },
      unmount: () => view.unmount(),
    }
  }
  await expect(create({}, { ...ENGINE_FACTORIES, gameView }).engine.whenReady()).rejects.toThrow('init aborted')
  await yieldToEventLoop()
  expect(leftovers()).toEqual([])
})

test('a preview takes one canvas from the page and nothing from the game beside it', async () => {
  const game = create()
  await game.engine.whenReady()
  const taken = watchPage()
  const { engine } = create({ preview: true })
  await engine.whenReady()
  // The interval counts the preview's own play time.
  expect(taken()).toEqual(['interval', 'WebGL context'])
  engine.destroy()
  // The title and the root element must still be the game's, even after the preview has been
  // destroyed.
  expect([document.title, getEngineRootElement()]).toEqual([game.holder.id, game.engine.getRootContainerElement()])
})
