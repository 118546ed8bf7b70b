/*
 * Checks how the screen host opens, shares, closes and reopens documents, with a rig in place of
 * the full engine. setUp supplies one document for every name, so tests can open 'a' and 'b'
 * without defining them. Most tests hold one step back with a promise or a signal, look at the
 * state in between, and then let it go. They watch the open views, the input channel and the
 * archive's picture of the game, which a save page may hold while it is open.
 */
import { createDeferred } from '@engine/base/deferred'
import type { UnknownRecord } from '@engine/base/records'
import { yieldToEventLoop } from '@engine/base/signals'
import { getDialogueSupplementalVisualUIServices } from '@engine/components/dialogue-box/style/binding'
import { muteConsole } from '@engine/testing/probes/console'
import { createScreenHost } from '@engine/testing/rigs/screen-host'
import { element } from '@engine/testing/rigs/test-page'
import { QEVEngineAdapters, QEVEngineSubSystem } from '@engine/types/engine'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { visualUIContainerId } from '@engine/ui/visual-ui/document/names'
import { VisualUIView } from '@engine/ui/visual-ui/visual-ui-view'
import { beforeEach, expect, test, vi } from 'vitest'
import * as documentRuntime from './document-runtime'

/**
 * A canvas of 400 by 200; the positions in the tests about required elements depend on that width.
 */
const page = (elements: UnknownRecord[], more?: UnknownRecord) => ({
  version: 2,
  canvas: { width: 400, height: 200 },
  elements,
  ...more,
})

const PAGE = page([element('label', 'text', { props: { text: 'stamps: {{stamps}}' } }), element('ok', 'button')])

beforeEach(() => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      /**
       * Does nothing, so the views are not told of any resize during these tests.
       */
      observe() {}
      disconnect() {}
    },
  )
})

async function setUp(document: unknown = PAGE) {
  const rig = await createScreenHost({ visualUILoader: async () => document })
  function viewOf(name: string): VisualUIView {
    const view = rig.ui.getUIContainer(visualUIContainerId(name))?.ui
    // Throws instead of returning undefined, so a test that expects an open document fails with
    // its name.
    if (!(view instanceof VisualUIView)) throw new Error(`${name} is not open`)
    return view
  }
  /** The exit lasts until the returned function is called. */
  function holdExit(name: string): () => void {
    let finish = () => {}
    // The executor of a promise runs at once, so finish is already the resolver when it is
    // returned.
    vi.spyOn(viewOf(name), 'playExit').mockReturnValue(new Promise((resolve) => (finish = resolve)))
    return finish
  }
  return { ...rig, viewOf, holdExit }
}

test('a handle changes the open document and hears its clicks, and does nothing once the document has closed', async () => {
  const { host, viewOf, slots } = await setUp()
  const heard: string[] = []
  host.onVisualUIBeforeOpen('a', async ({ mode }) => void heard.push(`before ${mode}`))
  // A listener that fails before the opening must not keep the document from showing.
  host.onVisualUIBeforeOpen('a', () => Promise.reject(new Error('broken')))
  host.onVisualUIOpen('a', (handle) => {
    handle.get('label')?.setProps({ text: 'filled' })
    handle.get('ok')?.on('click', () => heard.push('click'))
    handle.onClose(() => heard.push('close'))
  })
  await host.open('ui:a', { mode: 'x' })
  // Added when the document is already open, and called at once all the same: its entry comes
  // before the click in the list below.
  host.onVisualUIOpen('a', () => heard.push('late listener'))
  const { controller, document } = viewOf('a').data
  // The handle's change is laid over the document when the controller applies it.
  expect(controller?.apply(document).elements[0]?.props?.text).toBe('filled')
  controller?.emitClick('ok')

  // Taken from the first opening and kept past its end. After the second opening it must neither
  // find elements nor close the new document.
  const handle = host.getVisualUIHandle('a')
  await host.close('ui:a')
  expect(heard).toEqual(['before x', 'late listener', 'click', 'close'])
  expect(slots.notifyBindingClosed.mock.calls).toEqual([['ui:a']])
  await host.open('ui:a', {})
  await handle?.close()
  expect([handle?.get('label'), host.isVisualUIOpened('a')]).toEqual([undefined, true])
})

test.each([
  ['opens', undefined, 'modal'],
  ['is aborted', new Error('a load'), 'dialogue'],
])('a modal document takes the input before it shows, and it %s', async (_, abortReason, channelAfter) => {
  const { engine, host } = await setUp()
  const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  const caller = new AbortController()
  const preparation = createDeferred()
  // Holds the opening between its request and its display, where the story must already be unable
  // to receive input.
  host.onVisualUIBeforeOpen('a', () => preparation.promise)
  // The aborted case rejects, which is expected here, so the rejection is swallowed.
  const opening = host.openVisualUI('ui:a', {}, {}, true, { signal: caller.signal }).catch(() => {})
  await yieldToEventLoop()
  expect(input.getCurrentChannel()).toBe('modal')
  if (abortReason) caller.abort(abortReason)
  else preparation.resolve()
  await yieldToEventLoop()
  expect([host.isVisualUIOpened('a'), input.getCurrentChannel()]).toEqual([!abortReason, channelAfter])
  // The modal that did open holds its caller until it is closed, so without this the next line
  // would wait forever. In the aborted case there is nothing to close.
  await host.close('ui:a', { skipTransition: true })
  await opening
  expect(input.getCurrentChannel()).toBe('dialogue')
})

test('opens that overlap share one container, and take over when the first is aborted', async () => {
  const { host, ui } = await setUp()
  const first = new AbortController()
  const onOpened = vi.fn()
  // Only the first caller has a signal. Its abort may end its own request but not the two that
  // joined it, so onOpened is called twice for a single container.
  const opens = [first.signal, undefined, undefined].map((signal) =>
    host.openVisualUI('ui:a', {}, {}, false, { signal, onOpened }),
  )
  first.abort(new Error('a save was loaded'))
  expect((await Promise.allSettled(opens)).map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'fulfilled'])
  expect([ui.getAllNormalUI().length, onOpened.mock.calls.length]).toEqual([1, 2])
})

test('an open during the exit waits for it and shows the document anew', async () => {
  const { host, viewOf, holdExit } = await setUp()
  await host.open('ui:a', {})
  // The exit has to be held before close is called, or the close would play the real one.
  const [leaving, finishExit] = [viewOf('a'), holdExit('a')]
  void host.close('ui:a')
  const reopened = host.open('ui:a', {})
  await yieldToEventLoop()
  // While it leaves, the old view is still on the page, but no handle is given out for it any
  // more.
  expect([viewOf('a') === leaving, host.getVisualUIHandle('a')]).toEqual([true, undefined])
  finishExit()
  await reopened
  expect(viewOf('a')).not.toBe(leaving)
})

test('an exit that is cut short ends its close, and leaves the next opening alone', async () => {
  const { host, holdExit } = await setUp()
  await host.open('ui:a', {})
  const finishExit = holdExit('a')
  const closing = host.close('ui:a')
  // Cuts the held exit short. The first close must then settle too, although its exit promise is
  // still open.
  await host.close('ui:a', { skipTransition: true })
  await closing
  await host.open('ui:a', {})
  // The old exit finishes only now, when a new view is showing under the same name. It must not
  // remove that one.
  finishExit()
  await yieldToEventLoop()
  expect(host.isVisualUIOpened('a')).toBe(true)
})

test('a modal holds its caller until it closes itself, and opens other documents as modals', async () => {
  const { host, ui, viewOf } = await setUp()
  const ended = vi.fn()
  const opening = host.open('ui:a', {}, {}, true).then(ended)
  await expect.poll(() => ui.getTopModalUI()?.id).toBe(visualUIContainerId('a'))
  const { services } = viewOf('a').data
  // The action does not ask for a modal; b becomes one because it is opened from a modal.
  services.dispatch({ type: 'ui.open', target: 'b' })
  await expect.poll(() => ui.getTopModalUI()?.id).toBe(visualUIContainerId('b'))
  // Opening b on top does not release the caller of a; only the close of a does.
  expect(ended).not.toHaveBeenCalled()
  await services.closeSelf()
  await opening
})

test('a modal request that meets the opening of another caller holds its own caller, too', async () => {
  const { host } = await setUp()
  const ended = vi.fn()
  const first = host.open('ui:a', {})
  // Joins an opening that was not modal. Sharing the container must not make this caller's promise
  // end with the opening, as the first one does.
  const opening = host.open('ui:a', {}, {}, true).then(ended)
  await first
  await yieldToEventLoop()
  expect(ended).not.toHaveBeenCalled()
  await host.close('ui:a')
  await opening
})

test('a close ends the openings under way, and not the one that follows it', async () => {
  const { host, ui } = await setUp()
  // A modal and a plain request, both still opening when the close comes. They resolve instead of
  // rejecting, or Promise.all would throw.
  const ended = [host.open('ui:a', { day: 1 }, {}, true), host.openVisualUI('ui:a', { day: 2 })]
  await host.close('ui:a')
  const reopened = host.open('ui:a', { day: 3 })
  await Promise.all([...ended, reopened])
  expect([ui.hasModalInScreen(), ui.getAllNormalUI().length]).toEqual([false, 1])
})

test("the caller's container options win over the document's, and the shell's menus stay out of thumbnails", async () => {
  const { host, ui } = await setUp(page([], { container: { size: '(100, 50)', position: '(10, 20)' } }))
  // The undefined size does not override the document's: position comes from the caller as 30, 40
  // and size from the document as 100 by 50.
  await host.open('ui:a', {}, { position: '(30, 40)', size: undefined })
  await host.open('ui:@qev.internal.default-shell/toolbar', {})
  await host.open('ui:@qev.internal.default-shell/choice-dialog', {})
  expect(ui.controller.store.getState().ui_list).toMatchObject([
    { x: 30, y: 40, width: 100, height: 50, archiveSnapshotExclude: false },
    { x: 10, y: 20, archiveSnapshotExclude: true },
    { archiveSnapshotExclude: false },
  ])
})

// The columns are the properties, the extra open options, whether a picture is held, and the mode
// of the save grid. Loading, reusing a snapshot and restoring a replay each do without a new
// picture.
test.each([
  [{}, {}, true, 'save'],
  [{ mode: 'load' }, {}, false, 'load'],
  [{ reuseSnapshot: true }, {}, false, 'save'],
  [{}, { restoreReplay: true }, false, 'save'],
])('a save screen with %j and %j holds a picture while open: %s', async (props, options, isHeld, gridMode) => {
  const { host, archive, viewOf } = await setUp()
  await host.open('ui:a', props, {}, false, { prepareArchiveSnapshot: true, ...options })
  expect([archive.hasGameSnapshot(), viewOf('a').data.services.gridMode]).toEqual([isHeld, gridMode])
  await host.close('ui:a')
  expect(archive.hasGameSnapshot()).toBe(false)
})

/**
 * Without a mode the grid leaves the choice to the properties the page is opened with.
 */
const grid = (mode?: string) => element('saves', 'save-grid', { props: { mode } })
const savingButton = element('save', 'button', { events: { onClick: { type: 'archive.quickSave' } } })

// Here nobody asks for a picture by option; the host has to find out from the page's elements and
// properties. A grid counts even inside a group, a button that saves does not.
test.each<[string, UnknownRecord, UnknownRecord, boolean, boolean]>([
  ['with a grid to save in', element('g', 'group', { children: [grid('save')] }), {}, true, true],
  ['with such a grid, behind which the story goes on', grid('save'), {}, false, true],
  ['opened for saving', grid(), { mode: 'save' }, true, true],
  ['with a grid to load from', grid(), {}, true, false],
  ['of the story with a button that saves, which belongs into the picture', savingButton, {}, true, false],
])('a page %s: saves get the picture from before it: %s', async (_, part, props, modal, isHeld) => {
  const { host, archive } = await setUp(page([part]))
  // waitForClose is off so that the modal cases return once open and the picture can be checked
  // before the close.
  await host.openVisualUI('ui:a', props, {}, modal, { waitForClose: false })
  expect(archive.hasGameSnapshot()).toBe(isHeld)
  await host.close('ui:a')
  expect(archive.hasGameSnapshot()).toBe(false)
})

// Both pages share one picture, so the capture runs once. It must outlast the first close in
// either order.
test.each(['ab', 'ba'])('of two save pages, the one that closes last drops the picture: %s', async (order) => {
  const { engine, host, archive } = await setUp(page([grid('save')]))
  const captureGameView = vi.fn(async () => 'data:picture')
  engine.setAdapter(QEVEngineAdapters.Screenshot, { captureGameView })
  for (const name of 'ab') await host.open(`ui:${name}`, {})
  for (const name of order) {
    expect(archive.hasGameSnapshot()).toBe(true)
    await host.close(`ui:${name}`)
  }
  expect([archive.hasGameSnapshot(), captureGameView.mock.calls.length]).toEqual([false, 1])
})

test.each([
  ["the shell's page takes a new one", '@qev.internal.default-shell/save-screen', {}, [2, false]],
  [
    'it keeps that one if the opener says so',
    '@qev.internal.default-shell/save-screen',
    { reuseSnapshot: true },
    [1, true],
  ],
  ["an extension's page keeps that one", 'a', {}, [1, true]],
])('after an extension has taken a picture, %s', async (_, name, props, expected) => {
  const { engine, host, archive } = await setUp(page([grid('save')]))
  const captureGameView = vi.fn(async () => 'data:picture')
  engine.setAdapter(QEVEngineAdapters.Screenshot, { captureGameView })
  // This is the first capture, so a count of 2 below means that the page took another. A picture
  // that was kept belongs to the extension and has to survive the page's close.
  await archive.cacheGameSnapshot()
  await host.open(`ui:${name}`, props)
  await host.close(`ui:${name}`)
  expect([captureGameView.mock.calls.length, archive.hasGameSnapshot()]).toEqual(expected)
})

test.each(['aborted', 'failed'])('a save page whose opening is %s leaves no picture', async (how) => {
  const { engine, host, archive } = await setUp(page([grid('save')]))
  const caller = new AbortController()
  engine.setAdapter(QEVEngineAdapters.Screenshot, {
    async captureGameView() {
      // Aborts while the picture is being taken, so the capture still delivers one that no page
      // will use.
      if (how === 'aborted') caller.abort()
      return 'data:picture'
    },
  })
  // The unreadable size is what makes the 'failed' run reject.
  await expect(host.openVisualUI('ui:a', {}, { size: 'nonsense' }, true, { signal: caller.signal })).rejects.toThrow()
  expect([archive.hasGameSnapshot(), host.isVisualUIOpened('a')]).toEqual([false, false])
})

const at = (x: number, w = 50) => ({ rect: { x, y: 0, w, h: 40 } })
const inGroup = (group: UnknownRecord, child: UnknownRecord) =>
  element('g', 'group', { ...group, children: [element('b', 'button', child)] })

// Positions add up through the group. 300 - 200 = 100 lies on the canvas of 400, while 300 + 100 =
// 400 starts exactly at its right edge, so nothing of the button shows.
test.each([
  ['brought onto the canvas by its group', inGroup(at(300), at(-200)), true],
  ['pushed off it', inGroup(at(300), at(100)), false],
  ['in a hidden group', inGroup({ hidden: true }, {}), false],
  ['in a transparent group', inGroup({ style: { opacity: '0' } }, {}), false],
])('a required element %s', async (_, group, isUsable) => {
  const { host } = await setUp(page([group]))
  // A page without a visible element of the required type is refused, yet open still resolves, so
  // the test asks whether it is open.
  await host.open('ui:a', {}, {}, false, { requiredElementType: 'button' })
  expect(host.isVisualUIOpened('a')).toBe(isUsable)
})

test('a modal page whose elements are all unusable is refused, and does not hold the story', async () => {
  const warn = muteConsole('warn')
  const { host } = await setUp(page([{ id: 'start', type: 'button' }]))
  const error = muteConsole('error')
  // Resolves although it is modal: a page that never showed must not keep its caller waiting for a
  // close.
  await host.open('ui:a', {}, {}, true)
  expect(host.isVisualUIOpened('a')).toBe(false)
  // Both consoles are joined, so the test does not depend on which of them gets the message.
  expect([...warn.mock.calls, ...error.mock.calls].join()).toContain('没有可用的元素')
})

test('a document that cannot be preloaded is tried again when it opens', async () => {
  // Fails once, then delivers. A host that remembered the failed load would never reach the second
  // answer.
  const visualUILoader = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(PAGE)
  const { host } = await createScreenHost({ visualUILoader })
  await host.preloadVisualUI('ui:a')
  await host.open('ui:a', {})
  expect(host.isVisualUIOpened('a')).toBe(true)
})

test('a document shows only once the code of its widgets is there', async () => {
  const { host } = await setUp(page([element('saves', 'save-grid')]))
  const { promise, resolve } = createDeferred()
  // Replaces the function on the module's namespace, which works only while the host calls it
  // through that namespace.
  const fetchWidgets = vi.spyOn(documentRuntime, 'fetchWidgets').mockReturnValue(promise)
  const opening = host.open('ui:a', {})
  await expect.poll(() => fetchWidgets).toHaveBeenCalled()
  // The document itself has loaded by now; only the widgets' code is outstanding.
  expect(host.isVisualUIOpened('a')).toBe(false)
  resolve()
  await opening
  expect(host.isVisualUIOpened('a')).toBe(true)
})

test("the dialogue box's services name the changed variable and resolve assets of enabled extensions only", async () => {
  const { engine, variables } = await setUp()
  const services = getDialogueSupplementalVisualUIServices(engine)
  const changed = vi.fn()
  services?.subscribeVariables(changed)
  variables.setValue('stamps', 2)
  // The listener gets the name alone, without the new value.
  expect(changed.mock.calls).toEqual([['stamps']])
  // A file with an encoded space, an extension without a file, an encoded slash inside a segment,
  // and two names that stand for no enabled extension.
  const references = ['town/img/a%20b.png', 'town', 'town/a%2Fb.png', 'off/a.png', 'gone/a.png']
  expect(references.map((path) => services?.resolveAssetUrl(`extension-asset://${path}`))).toEqual([
    '/extensions/town/img/a%20b.png',
    '',
    '',
    '',
    '',
  ])
})

test.each<[string, (services: VisualUIRuntimeServices) => unknown]>([
  ['playSound', (services) => services.playSound('bell.wav', 'bell')],
  ['pauseSound', (services) => services.pauseSound('bell')],
  ['resumeSound', (services) => services.resumeSound('bell')],
  ['stopSound', (services) => services.stopSound('bell')],
  ['hideBox', (services) => services.dispatch({ type: 'dialogue.hide' })],
])('a failure of %s, which no widget awaits, is logged', async (name, call) => {
  const error = muteConsole('error')
  const { engine, context } = await setUp()
  const fail = () => Promise.reject(new Error('broken'))
  // Replaced after the set-up, so the services must look these functions up when they are called
  // for the failure to reach them.
  Object.assign(context.sound, { play: fail, pause: fail, resume: fail, stop: fail })
  Object.assign(context.dialogue, { hideBox: fail })
  const services = getDialogueSupplementalVisualUIServices(engine)
  await (services && call(services))
  // Polls, because the log entry may come after the call has returned. It has to name the failed
  // call and carry the original error.
  await expect.poll(() => error.mock.lastCall).toEqual([expect.stringContaining(name), new Error('broken')])
})
