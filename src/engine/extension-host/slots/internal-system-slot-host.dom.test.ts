/*
 * Checks how the slot host opens, queues, replaces and closes system screens in a mounted game
 * view. `setUp` builds the engine with a small extension and a document loader whose answers each
 * test chooses, and returns the host together with probes such as the cards opened so far. A test
 * then invokes slots and watches the UI system, the page or the muted console. A modal invoke
 * settles only when its screen is over, so tests keep its promise, act on the screen, and await
 * the promise last.
 */
import { QEVVariableSystem } from '@engine/application/variable/variable-system'
import { createDeferred } from '@engine/base/deferred'
import { LateCodeError } from '@engine/base/late-code'
import { yieldToEventLoop } from '@engine/base/signals'
import { installStudioI18nDomBridge } from '@engine/i18n/dom-bridge'
import { extensionRecord } from '@engine/testing/fixtures/extensions'
import { muteConsole } from '@engine/testing/probes/console'
import { wireExtensions } from '@engine/testing/rigs/extension-hosts'
import { mountTestGameView } from '@engine/testing/rigs/test-game-view'
import { element } from '@engine/testing/rigs/test-page'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ScreenNotProvidedError } from '@engine/types/extension'
import {
  type ChoiceInvocation,
  INTERNAL_SYSTEM_SLOT,
  type InputInvocation,
  type MessageInvocation,
} from '@engine/types/system-slots'
import { useEffect, useState } from 'react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Extension } from '../../../sdk/sdk'
import { InternalSystemSlotHost } from './internal-system-slot-host'

const { Choice, Input, Message, Settings, Title } = INTERNAL_SYSTEM_SLOT
const SHELL = '@qev.internal.default-shell'
const MODAL = { modal: true }

/**
 * The first render draws nothing and succeeds. Its effect gives the answer and sets the state, so
 * the failure comes in the second render, after the answer.
 */
function FailingToLeave({ answer }: { answer(): void }) {
  const [isLeaving, setLeaving] = useState(false)
  useEffect(() => {
    answer()
    setLeaving(true)
  }, [answer])
  if (isLeaving) throw new Error('broken')
  return null
}

/**
 * `documents` gives the type of the one element of each, or "lost" while the network loses it, or "codeless" if the code
 * of a widget does not come. A built-in document's name begins with "!".
 */
async function setUp(systemBindings: Record<string, string>, documents: Record<string, string> = {}) {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  )
  const opened: Card[] = []
  class Broken extends Extension {
    override render(): never {
      throw new Error('broken')
    }
  }
  class Leaving extends Extension<Partial<ChoiceInvocation & MessageInvocation & InputInvocation>> {
    override render() {
      const { onSelect, onResolve, variable } = this.data
      const answer = () => {
        onSelect?.(0)
        onResolve?.(true)
        if (variable) this.context.variables.set(variable, 'Ann')
      }
      return { component: FailingToLeave, props: { answer } }
    }
  }
  class Card extends Extension {
    override render() {
      return { component: () => null, props: {} }
    }
    override onInit() {
      opened.push(this)
      // Closes the card while its open is still running, before the host has counted it.
      if (this.data.closesAtOnce) this.close()
    }
  }
  const { engine, ui, root } = await mountTestGameView({
    config: { systemBindings },
    parts: {
      VariableSystem: (owner) => new QEVVariableSystem(owner),
      systemSlotHost: (owner) => new InternalSystemSlotHost(owner),
    },
  })
  const { screens } = wireExtensions(engine, [extensionRecord('town', { Card, Broken, Leaving })], {
    async visualUILoader(name, options) {
      // Looked up on each load, so a test can change the `documents` object between two tries. The
      // "!" prefix keeps a built-in document apart from a project's document of the same name.
      const type = documents[options?.builtinOnly ? `!${name}` : name]
      if (type === 'lost') throw new Error('没有网络')
      if (type === 'codeless') throw new LateCodeError('没有代码')
      // This promise never settles, like a request that gets no reply.
      if (type === 'silent') await new Promise(() => {})
      // A name that is not listed counts as not provided, and for that failure the host does not
      // offer the player a retry.
      if (!type) throw new ScreenNotProvidedError(`no ${name}`)
      return { version: 2, canvas: { width: 400, height: 200 }, elements: [element('only', type)] }
    },
  })
  async function namesOpened() {
    // Gives opens that are under way a turn of the event loop, so that a card which wrongly opens
    // would show up in the list too.
    await yieldToEventLoop()
    return opened.map(({ data }) => data.name)
  }
  return { engine, ui, root, screens, opened, namesOpened, slots: engine.getInternalSystemSlotHost() }
}

test("a slot counts as open until the host closes it or the extension's screen closes itself", async () => {
  const { slots, ui, opened } = await setUp({ [Title]: 'town/card' })
  const state = () => [slots.isOpened(Title), ui.isUIOpened('town/card')]
  // `opened.at(-1)` is read when the function runs, after the invoke in the loop has added its new
  // card.
  for (const close of [() => slots.close(Title), () => opened.at(-1)?.close()]) {
    await slots.invoke(Title)
    expect(state()).toEqual([true, true])
    await close()
    expect(state()).toEqual([false, false])
  }
  // The card is gone by the time the host wants to count it, so the slot must not stay marked as
  // open.
  await slots.invoke(Title, { closesAtOnce: true })
  expect(state()).toEqual([false, false])
})

test('modals of one slot come one after the other, and one aborted while it waits never opens', async () => {
  const { slots, opened, namesOpened } = await setUp({ [Message]: 'town/card' })
  const impatient = new AbortController()
  // The calls are not awaited, yet each takes its place in the queue before it returns, so the
  // order of these lines is the order of arrival.
  const first = slots.invoke(Message, { name: 'first' }, MODAL)
  const aborted = slots.invoke(Message, { name: 'aborted' }, { ...MODAL, signal: impatient.signal })
  const second = slots.invoke(Message, { name: 'second' }, MODAL)
  impatient.abort(new Error('enough'))
  // The caller fails at once, though the first modal is still shown. The aborted request keeps its
  // place and shows nothing when its turn comes.
  await expect(aborted).rejects.toThrow('enough')
  expect([await namesOpened(), slots.isOpened(Message)]).toEqual([['first'], true])

  opened[0]?.close()
  await first
  expect([await namesOpened(), slots.isOpened(Message)]).toEqual([['first', 'second'], true])
  await slots.close(Message)
  await second
  expect(slots.isOpened(Message)).toBe(false)
})

test('aborting the modal that is shown closes it and lets the next one in', async () => {
  const { slots, opened, namesOpened } = await setUp({ [Message]: 'town/card' })
  const caller = new AbortController()
  const first = slots.invoke(Message, { name: 'first' }, { ...MODAL, signal: caller.signal })
  const second = slots.invoke(Message, { name: 'second' }, MODAL)
  // Lets the first card open and be counted, so that the abort has a shown modal to close.
  await namesOpened()
  caller.abort(new Error('enough'))
  await expect(first).rejects.toThrow('enough')
  expect(await namesOpened()).toEqual(['first', 'second'])
  opened[1]?.close()
  await second
})

test('a load takes away the modals that wait, together with the one that is shown', async () => {
  const { engine, ui, slots, namesOpened } = await setUp({ [Message]: 'town/card' })
  const calls = ['first', 'second'].map((name) => slots.invoke(Message, { name }, MODAL))
  await namesOpened()
  await engine.reload([])
  expect([await namesOpened(), ui.hasModalInScreen()]).toEqual([['first'], false])
  // Both calls resolve: the first because its modal was closed, the second because its turn finds
  // a newer reload generation and returns.
  await Promise.all(calls)
})

test("the engine's end fails the shown modal, the waiting ones and later ones", async () => {
  const { engine, slots, namesOpened } = await setUp({ [Message]: 'town/card' })
  // `String` turns a rejection into "name: message", so the results can be compared as plain text.
  const calls = ['first', 'second'].map((name) => slots.invoke(Message, { name }, MODAL).catch(String))
  await namesOpened()
  engine.destroy()
  expect(await Promise.all(calls)).toEqual(Array(2).fill('AbortError: Engine 已销毁'))
  // A call after the end is turned away before it is queued, with a longer message than the calls
  // that were under way.
  await expect(slots.invoke(Message, {}, MODAL)).rejects.toThrow('Engine 已销毁，已取消系统 modal')
  expect(await namesOpened()).toEqual(['first'])
})

test.each([
  ['another slot', `slot:${Title}`],
  ['a document without a choice list', 'ui:plain'],
  ['a screen that does not exist', 'town/gone'],
])('a slot bound to %s opens the built-in document instead', async (_, binding) => {
  const warn = muteConsole('warn')
  const fallback = `${SHELL}/choice-dialog`
  // Only the "!" entry holds a choice list, so the slot can open just by way of the built-in
  // document.
  const { slots, screens } = await setUp({ [Choice]: binding }, { plain: 'text', [`!${fallback}`]: 'choice-list' })
  await slots.invoke(Choice, { choices: [] })
  expect(warn.mock.calls[0]?.[0]).toContain('回退到 ULTIMATE_FALLBACK')
  expect([screens.isVisualUIOpened(fallback), slots.isOpened(Choice)]).toEqual([true, true])
})

test('a modal slot that the project has no screen for is logged and resolves', async () => {
  muteConsole('warn')
  const error = muteConsole('error')
  const { slots } = await setUp({})
  // The default document and the fallback are both not provided. No question is put to the player,
  // so the call ends by itself.
  await slots.invoke(Input, {}, MODAL)
  expect(error.mock.calls[0]?.[0]).toContain('也失败了')
})

test.each([
  ['confirm', 'box--confirm'],
  ['alert', 'box'],
])('a message of the mode %s opens %s', async (mode, name) => {
  // Both documents exist, so the confirm row shows that the variant is preferred. For the alert
  // row there is just the plain box to open.
  const { slots, screens } = await setUp({ [Message]: 'ui:box' }, { box: 'message-box', 'box--confirm': 'message-box' })
  await slots.invoke(Message, { mode })
  expect(['box', 'box--confirm'].filter((each) => screens.isVisualUIOpened(each))).toEqual([name])
})

test('a slot that the preview suppresses opens nothing', async () => {
  const { engine, slots, namesOpened } = await setUp({ [Title]: 'town/card' })
  engine.setPreviewOptions({ suppressedSystemSlots: [Title] })
  // Awaiting a modal invoke here works because a suppressed slot returns before it reaches the
  // queue.
  await slots.invoke(Title, {}, MODAL)
  expect(await namesOpened()).toEqual([])
})

test.each([
  [Choice, 'town/broken', 'choice-dialog', 'choice-list'],
  [Input, 'town/broken', 'input-dialog', 'input-dialog'],
  [Message, 'town/broken', 'message-box', 'message-box'],
  [Message, 'ui:own', 'message-box', 'message-box'],
])('a question on %s whose screen %s cannot be drawn is asked by the built-in one', async (slot, own, name, type) => {
  muteConsole('error')
  muteConsole('warn')
  const { slots, ui } = await setUp({ [slot]: own }, { own: 'codeless', [`!${SHELL}/${name}`]: type })
  const answered = slots.invoke(slot, {}, MODAL)
  await expect.poll(() => ui.getTopModalUI()?.id).toMatch(name)
  await slots.close(slot)
  await answered
})

test.each([
  [Choice, { onSelect() {} }, false],
  [Message, { onResolve() {} }, false],
  [Input, { variable: 'name' }, false],
  [Message, {}, true],
])('a screen on %s that fails after its answer to %o is replaced: %s', async (slot, payload, isReplaced) => {
  muteConsole('error')
  const warn = muteConsole('warn')
  const { slots } = await setUp({ [slot]: 'town/leaving' })
  // No built-in document is given, so in the last row the replacement fails as well and the call
  // resolves without a modal to close.
  await slots.invoke(slot, payload, MODAL)
  expect(warn.mock.calls.join().includes('回退到')).toBe(isReplaced)
})

const button = (root: Element, label: string) =>
  [...root.querySelectorAll('button')].find(({ textContent }) => textContent === label)

test.each<[string, (root: Element) => void]>([
  ['the player asks for it', (root) => button(root, '重试')?.click()],
  ['the network is back', () => dispatchEvent(new Event('online'))],
])('screens whose files were lost are named, and open once %s', async (_, tryAgain) => {
  muteConsole('warn')
  muteConsole('error')
  const translate = (text: string) => (text === '没有网络' ? 'No network' : text)
  const bridge = installStudioI18nDomBridge({ root: document, translate })
  onTestFinished(() => bridge.dispose())
  const documents = { [`!${SHELL}/title-screen`]: 'lost', [`!${SHELL}/input-dialog`]: 'lost' }
  const { slots, root } = await setUp({}, documents)
  const opened = slots.invoke(Title)
  // This signal never aborts. Its presence alone makes the input essential, and the title is
  // essential anyway, so no close button may appear.
  const answered = slots.invoke(Input, {}, { ...MODAL, signal: new AbortController().signal })
  await expect.poll(() => root.querySelectorAll('dt').length).toBe(2)
  // The text of both entries run together, label then error. The error is in its translated form,
  // so the card's messages pass through the DOM bridge.
  await expect.poll(() => root.querySelector('dl')?.textContent).toBe('标题界面No network输入框No network')
  expect(button(root, '关闭')).toBeUndefined()

  // Changes the object the loader reads, so the next try finds both documents.
  Object.assign(documents, { [`!${SHELL}/title-screen`]: 'text', [`!${SHELL}/input-dialog`]: 'input-dialog' })
  // One press or one event answers both waiting screens.
  tryAgain(root)
  await opened
  await expect.poll(() => [slots.isOpened(Title), slots.isOpened(Input)]).toEqual([true, true])
  expect(button(root, '重试')).toBeUndefined()
  await slots.close(Input)
  await answered
})

test('a player can do without the settings, and a load takes the question about lost files away', async () => {
  muteConsole('warn')
  muteConsole('error')
  const { slots, root, ui } = await setUp({}, { [`!${SHELL}/settings-screen`]: 'lost' })
  // The settings come without a signal and so are optional. Both the button and the closing of all
  // containers reach the callers as a refusal, which ends the retry loop.
  for (const leave of [() => button(root, '关闭')?.click(), () => ui.closeAllContainers()]) {
    const settings = slots.invoke(Settings, {}, MODAL)
    await expect.poll(() => button(root, '关闭')).toBeDefined()
    leave()
    await settings
    expect([ui.hasModalInScreen(), slots.isOpened(Settings)]).toEqual([false, false])
  }
})

test('a menu that a silent server holds back gives way to the built-in one, and does not come later', async () => {
  muteConsole('warn')
  const { slots, ui } = await setUp({ [Settings]: 'ui:own' }, { own: 'silent', [`!${SHELL}/settings-screen`]: 'text' })
  // Installed after the setup and before the invoke, so that the timer which limits loading is a
  // fake one.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const closed = slots.invoke(Settings, {}, MODAL)
  // Just past the limit of 30,000 ms for a modal's files.
  await vi.advanceTimersByTimeAsync(31_000)
  vi.useRealTimers()
  await expect.poll(() => ui.getTopModalUI()?.id).toMatch('settings-screen')
  await slots.close(Settings)
  await closed
})

test.each([true, false])(
  'what an extension asks before a menu opens can be answered at leisure: modal %s',
  async (modal) => {
    const { engine, screens, slots, ui, opened } = await setUp({ [Settings]: 'ui:own' }, { own: 'text' })
    const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
    input.pushChannel('dialogue')
    const answer = createDeferred()
    screens.onVisualUIBeforeOpen('own', async () => {
      // Not awaited, since a modal's open lasts until it closes. The menu is held back by `answer`
      // instead.
      void screens.open('town/card', {}, {}, modal)
      await answer.promise
    })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const closed = slots.invoke(Settings, {}, MODAL)
    await vi.waitFor(() => expect(opened.length).toBe(1))
    // More than three times the loading limit. The files have arrived by now, so the timer is
    // stopped and the menu must not give up.
    await vi.advanceTimersByTimeAsync(100_000)
    vi.useRealTimers()
    // The menu that still waits holds no input itself: the channel is "modal" only if the
    // extension's card is one, and otherwise stays "dialogue".
    expect([ui.getTopModalUI()?.id, input.getCurrentChannel()]).toEqual(
      modal ? ['town/card', 'modal'] : [undefined, 'dialogue'],
    )

    opened[0]?.close()
    answer.resolve()
    await expect.poll(() => ui.getTopModalUI()?.id).toMatch('own')
    await slots.close(Settings)
    await closed
  },
)
