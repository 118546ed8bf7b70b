/*
 * Runs the layer functions and the overlay view together against a fake game with a single screen.
 * `launch` builds that game and returns helpers that call a method, send clicks and keys, and read
 * which images are in the page. Time moves only through `pass`, so the tests can check the last
 * millisecond before a change and the change itself. The expected moments add up from delay,
 * enter, hold and exit times, by default 0, 350, 3000 and 250 ms.
 */
import { createDeferred } from '@engine/base/deferred'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { mount } from '@engine/testing/rigs/mount'
import type { EngineSDKContext, ShowOptions } from '@qev-studio/sdk'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ExtensionContextProvider } from '../../../src/sdk/screen-contexts'
import { hideImageOverlay, restoreImageOverlay, showImageOverlay } from './layer'
import type { OverlayParams } from './options/options'
import { ImageOverlayStackView } from './view/overlay-view'

const GALLERY = { image: 'a', gallery: true, image2: 'b', image3: 'c' }

beforeEach(() => {
  vi.useFakeTimers()
  // React expects state updates to be wrapped in `act` while this flag is true, and warns about
  // others.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
})
afterEach(() => {
  vi.useRealTimers()
  // The page is unmounted after this, outside `act`.
  vi.unstubAllGlobals()
})

/** The cues of one moment of a performance begin two steps of the promise queue apart. */
const nextCue = () => Promise.resolve().then()

/**
 * The async form lets promise callbacks run between timers, which matters where one timer's work
 * leads to the next.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

/** A game with one screen, whose view hears presses natively as the real one does. */
function launch() {
  // The flag is off during the mount, which happens outside `act`.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false)
  const page = mount(null)
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const heard: string[] = []
  // The listeners sit on the host around the view, so `heard` records just the events that the
  // overlay lets through to the game.
  for (const type of ['mousedown', 'keydown']) page.host.addEventListener(type, () => heard.push(type))
  let layer: (ShowOptions & { close(): void }) | undefined
  const host = { application: fake<ReturnType<EngineSDKContext['getHost']>['application']>(), mode: 'engine' as const }
  const context: EngineSDKContext = fake({
    getHost: () => host,
    asset: { resolve: (url) => ({ url: url === 'malformed' ? decodeURI('%') : url }) },
    ui: fake({
      isVisible: () => layer !== undefined,
      // Like the real call, this settles once the layer is there, or for a modal layer once it has
      // been closed.
      async show(_id, _props, options) {
        const closed = createDeferred()
        // The real host looks for the screen's program first.
        for (let step = 0; step < 5; step++) await Promise.resolve()
        layer = { ...options, close: closed.resolve }
        page.draw(
          <ExtensionContextProvider value={context}>
            <ImageOverlayStackView />
          </ExtensionContextProvider>,
        )
        if (options?.modal) await closed.promise
      },
      async hide() {
        await Promise.resolve()
        // Settles the modal `show` that is still waiting, if there is one.
        layer?.close()
        layer = undefined
        page.draw(null)
      },
    }),
  })
  const run = async (method: typeof showImageOverlay, params: OverlayParams = {}) => {
    // The caller gets a record instead of the promise, because a modal call stays pending and a
    // test must be able to see that.
    const call = { settled: false }
    await act(async () => void method(context, params).then(() => Object.assign(call, { settled: true })))
    return call
  }
  const send = (selector: string, ...events: Event[]) =>
    act(async () => {
      for (const event of events) page.find(selector).dispatchEvent(event)
    })
  return {
    ...page,
    context,
    heard,
    run,
    layer: () => layer,
    // An image in its exit motion is still in the page and counts, so 'ab' can mean that a is
    // leaving while b enters.
    shown: () => [...page.host.querySelectorAll('img')].map((image) => image.getAttribute('src')).join(''),
    click: (selector: string) =>
      send(selector, ...['mousedown', 'click'].map((type) => new MouseEvent(type, { bubbles: true }))),
    press: (key: string, repeat = false) =>
      send('section', new KeyboardEvent('keydown', { key, repeat, bubbles: true })),
  }
}

// Image a enters for 350 ms, holds for 3000 and exits for 250, so it is gone at 3600. Image b
// comes at 1000 without enter motion, starts to leave at 4000 and is gone at 4250.
test('each overlay leaves at its own time, and the layer closes after the last', async () => {
  const { run, shown, layer } = launch()
  expect(await run(showImageOverlay, { image: 'a' })).toEqual({ settled: true })
  await pass(1000)
  await run(showImageOverlay, { image: 'b', enterEffect: 'none' })
  expect(layer()).toMatchObject({ modal: false, pointerEventsPassthrough: true })
  for (const [ms, expected] of [
    [2350, 'ab'],
    [249, 'ab'],
    [1, 'b'],
    [400, 'b'],
    [250, ''],
  ] as const) {
    await pass(ms)
    expect(shown()).toBe(expected)
  }
  expect(layer()).toBeUndefined()
})

test('images that a performance shows at one moment are all there', async () => {
  const { context, shown } = launch()
  await act(async () => {
    for (const image of ['a', 'b', 'c']) {
      // With a hold time of 0 no timer can remove an image, so a missing one would have been lost
      // in the opening.
      void showImageOverlay(context, { image, holdDuration: 0 })
      await nextCue()
    }
  })
  expect(shown()).toBe('abc')
})

test('a modal image that is hidden as it opens does not hold the story', async () => {
  const { context, layer } = launch()
  const ended = vi.fn()
  await act(async () => {
    void showImageOverlay(context, { image: 'a', modal: true }).then(ended)
    // The fake `show` takes five promise steps before its layer exists, so the hide is requested
    // while the layer is still opening.
    await nextCue()
    await hideImageOverlay(context)
  })
  await pass(0)
  expect([layer(), ended.mock.calls.length]).toEqual([undefined, 1])
})

// With 0 steps b is requested before the modal layer is open, with 20 when it is there.
test.each([0, 20])(
  'an image that comes %i steps into a modal one is there at once, and does not keep the story waiting',
  async (steps) => {
    const { context, shown, click, layer } = launch()
    const ended = vi.fn()
    await act(async () => {
      void showImageOverlay(context, { image: 'a', modal: true, holdDuration: 0 }).then(ended)
      for (let step = 0; step < steps; step++) await nextCue()
      await showImageOverlay(context, { image: 'b', closeOnClick: false })
    })
    expect([shown(), layer()?.modal]).toEqual(['ab', true])
    await pass(2000)
    await click('section')
    await pass(250)
    // The click closes a, since b ignores clicks. After its 250 ms exit the modal call ends, and b
    // moves to a layer that is not modal.
    expect([shown(), layer()?.modal, ended.mock.calls.length]).toEqual(['b', false, 1])
    // The clock of b runs on through the move: 2000 + 250 + 1349 is 3599, one short of its 350 +
    // 3000 + 250.
    await pass(1349)
    expect(shown()).toBe('b')
    await pass(1)
    expect([shown(), layer()]).toEqual(['', undefined])
  },
)

// Image a starts to leave at 1000 + 350 + 2000 = 3350, and b enters at that same moment. Without a
// delay of its own, b hands over to c 2350 ms later, at 5700.
test('a gallery hands over from image to image, and only the first waits for the delay', async () => {
  const { run, shown } = launch()
  await run(showImageOverlay, { ...GALLERY, delay: 1, holdDuration: 2 })
  for (const [ms, expected] of [
    [3349, 'a'],
    [1, 'ab'],
    [250, 'b'],
    [2100, 'bc'],
    [2350, 'c'],
    [250, ''],
  ] as const) {
    await pass(ms)
    expect(shown()).toBe(expected)
  }
})

test('a gallery takes the clicks on its image and no others', async () => {
  const warn = muteConsole('warn')
  const { run, shown, click, heard, find } = launch()
  // Without a timer or clicks the gallery could not turn, so the layer switches clicks on and
  // warns once. With no exit effect, a is gone without any time passing.
  await run(showImageOverlay, { ...GALLERY, holdDuration: 0, closeOnClick: false, exitEffect: 'none' })
  expect(warn).toHaveBeenCalledOnce()
  await click('[aria-label="下一张图片：剧情图片"] img')
  expect([shown(), heard]).toEqual(['b', []])
  expect([find('section').style.pointerEvents, find('img').style.pointerEvents]).toEqual(['none', 'auto'])
})

test.each([
  { closeOnClick: true, pointerEvents: 'auto', heard: [], left: '' },
  { closeOnClick: false, pointerEvents: 'none', heard: ['mousedown'], left: 'a' },
])('a click beside a single image with closeOnClick $closeOnClick', async ({ closeOnClick, ...expected }) => {
  const { run, shown, click, heard, find } = launch()
  await run(showImageOverlay, { image: 'a', holdDuration: 0, closeOnClick })
  const { pointerEvents } = find('section').style
  await click('section')
  await pass(250)
  expect({ pointerEvents, heard, left: shown() }).toEqual(expected)
})

// A held key that repeats does not turn the page, nor does a letter, but the letter is kept from
// the game. F5 gets through.
test('a modal gallery replaces the other overlays, steps by key, and holds the story until it has left', async () => {
  muteConsole('warn')
  const { run, shown, press, click, heard } = launch()
  await run(showImageOverlay, { image: 'x' })
  const call = await run(showImageOverlay, { ...GALLERY, modal: true, holdDuration: 0, closeOnClick: false })
  await press('Enter')
  await press('Enter', true)
  await press('a')
  expect([shown(), heard]).toEqual(['ab', []])
  await press('F5')
  expect(heard).toEqual(['keydown'])
  await pass(250)
  await click('img')
  await press(' ')
  await pass(249)
  expect(call.settled).toBe(false)
  await pass(1)
  expect([shown(), call.settled]).toEqual(['', true])
})

test('a replay brings back what stays, without motion, and nothing from before the load or a hide', async () => {
  const { run, shown, context, find, layer } = launch()
  await run(showImageOverlay, { image: 'x', holdDuration: 0 })
  // Hiding the screen directly leaves the entry of x in the store, as a load may do. The next
  // restore must clear it.
  await act(() => context.ui.hide('image-overlay'))
  await run(restoreImageOverlay, { image: 'a', holdDuration: 0, delay: 5 })
  // This one has the default hold of 3 seconds and the next one is modal, so neither is persistent
  // and both are left out.
  await run(restoreImageOverlay, { image: 'timed' })
  await run(restoreImageOverlay, { image: 'modal', holdDuration: 0, modal: true })
  await run(restoreImageOverlay, { image: 'b', holdDuration: 0 })
  expect([shown(), find('.qev-image-overlay-frame').style.animation]).toEqual(['ab', ''])
  await run(hideImageOverlay)
  expect(layer()).toBeUndefined()
})

test('an image that cannot be resolved or loaded shows a panel, and a block without one shows nothing', async () => {
  const warn = muteConsole('warn')
  const { run, host, find, layer } = launch()
  await run(showImageOverlay, {})
  expect(layer()).toBeUndefined()
  // The fake `resolve` throws for this name, because '%' alone is no valid escape for decodeURI.
  // The other image resolves and then fails through an error event.
  await run(showImageOverlay, { image: 'malformed' })
  await run(showImageOverlay, { image: 'missing' })
  await act(async () => find('img').dispatchEvent(new Event('error')))
  expect(host.textContent).toBe('图片加载失败图片加载失败')
  expect(warn).toHaveBeenCalledTimes(2)
})
