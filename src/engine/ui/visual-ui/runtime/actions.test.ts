/*
 * Checks what visual UI actions and toolbar buttons do to their host. Each test builds a fake
 * host, runs actions against it and then reads the calls that its mocks recorded. Some tests
 * replace a mock to answer a question, to fail, or to note the order of calls. Warnings and errors
 * that a test expects are muted and counted.
 */
import { readRecord } from '@engine/content/read'
import { fake } from '@engine/testing/fakes/fake'
import { createFakeVisualUIHost } from '@engine/testing/fakes/fake-visual-ui-host'
import { muteConsole } from '@engine/testing/probes/console'
import { INTERNAL_SYSTEM_SLOT as SLOT } from '@engine/types/system-slots'
import type { VisualUIAction } from '@engine/types/visual-ui'
import type { ArchiveSlotSummary } from '@engine/types/visual-ui-runtime'
import { describe, expect, test } from 'vitest'
import { runVisualUIAction } from './actions'
import { runVisualUIToolbarAction } from './toolbar-actions'

type Host = ReturnType<typeof createFakeVisualUIHost>

const MODAL = { modal: true }

// An empty `values` list gives nothing to write, so the screen stays. The second action writes 2 +
// 3 = 5, but its `closeAfter` is a text and not `true`, so the screen stays again. Writing 0
// counts as a write and closes it.
test('a value action changes a game variable, and closes the screen only when it wrote one', async () => {
  const host = createFakeVisualUIHost({ variables: { coins: 2 } })
  await runVisualUIAction({ type: 'value.cycle', target: 'coins', values: [], closeAfter: true }, host)
  await runVisualUIAction({ type: 'value.increment', target: 'coins', amount: 3, closeAfter: 'true' }, host)
  expect(host.setVariable.mock.calls).toEqual([['coins', 5]])
  expect(host.closeSelf).not.toHaveBeenCalled()

  await runVisualUIAction({ type: 'value.set', target: 'coins', value: 0, closeAfter: true }, host)
  expect(host.getVariable('coins')).toBe(0)
  expect(host.closeSelf).toHaveBeenCalledOnce()
})

// "constructor" is a name that plain objects inherit, so a lookup of short names has to reject it
// like any unknown one. The `archive.delete` case has a valid id and is still refused, because no
// save template surrounds it.
test.each<[VisualUIAction, string]>([
  [{ type: 'value.toggle', source: 'ui', target: 'open' }, '界面状态动作缺少运行实例，已忽略'],
  [{ type: 'value.toggle' }, '游戏变量动作缺少目标或宿主读写能力，已忽略'],
  [{ type: 'system.openSlot', slot: 'constructor' }, '未知系统插槽短名 "constructor",忽略'],
  [{ type: 'archive.delete', slotId: 1 }, 'archive.delete 仅能在已有存档模板内调用，动作已忽略'],
  [{ type: 'archive.save' }, 'archive.save 缺有效 slotId,忽略'],
  [{ type: 'archive.load', slotId: 1.5 }, 'archive.load 缺有效 slotId,忽略'],
  [{ type: 'ext.call', target: 'open' }, 'ext.call 缺有效 target("extId/method"),忽略'],
  [{ type: 'dance' }, '未知动作类型 "dance",忽略'],
])('%j only warns', async (action, warning) => {
  const warn = muteConsole('warn')
  // This host agrees when it is asked, so a command that did not run was ignored and not merely
  // left unconfirmed.
  const host = createFakeVisualUIHost({ answer: true })
  await runVisualUIAction(action, host)
  expect(warn.mock.calls).toEqual([[`[visual-ui] ${warning}`]])
  const { setVariable, invokeSlot, callExtensionMethod, archive } = host
  for (const command of [setVariable, invokeSlot, callExtensionMethod, ...Object.values(archive)]) {
    expect(command).not.toHaveBeenCalled()
  }
})

// The first run finds no save and closes the screen. In the second, saves -1 and 3 share the
// newest time 9, and the earlier in the list wins, although its id is negative. Save 1 has no time
// and loses to both. `closeSelf` still counts one call at the end, so loading did not close the
// screen through it.
test('"continue" loads the first of the newest saves, and starts the story when there is none', async () => {
  const host = createFakeVisualUIHost()
  await runVisualUIAction({ type: 'system.continue' }, host)
  const save = (id: number, modifiedTime?: number) => fake<ArchiveSlotSummary>({ id, modifiedTime })
  host.archive.list.mockResolvedValue([save(1), save(2, 5), save(-1, 9), save(3, 9)])
  await runVisualUIAction({ type: 'system.continue' }, host)
  expect(host.closeSelf).toHaveBeenCalledOnce()
  expect(host.archive.load.mock.calls).toEqual([[-1]])
})

// An empty list means that the setter was not called. Spaces around a locale are trimmed, while
// "EN" and "en_US" are refused. A missing locale leaves the game language alone but still reaches
// the voice setter.
test.each([
  [' en-US ', ['en-US'], ['en-US']],
  ['zh-Hans-CN', ['zh-Hans-CN'], ['zh-Hans-CN']],
  ['EN', [], []],
  ['en_US', [], []],
  [undefined, [], ['']],
])('the locale %j sets the game language to %j and the voice language to %j', async (locale, game, voice) => {
  const host = createFakeVisualUIHost()
  await runVisualUIAction({ type: 'system.setLanguage', locale }, host)
  await runVisualUIAction({ type: 'system.setVoiceLanguage', locale }, host)
  expect(host.setGameLanguage.mock.calls.flat()).toEqual(game)
  expect(host.setVoiceLanguage.mock.calls.flat()).toEqual(voice)
})

// Only the load screen is told where it was opened from, and that depends on whether the title is
// open. The history screen gets no payload.
test.each([
  ['save', false, SLOT.Save, { mode: 'save' }],
  ['load', false, SLOT.Load, { mode: 'load', source: 'game' }],
  ['load', true, SLOT.Load, { mode: 'load', source: 'title' }],
  ['history', false, SLOT.History, undefined],
])('the "%s" screen opens modally (over the title: %s)', async (name, isOverTitle, slot, payload) => {
  const host = createFakeVisualUIHost()
  host.isSystemSlotOpened.mockImplementation((asked) => isOverTitle && asked === SLOT.Title)
  await runVisualUIAction({ type: 'system.openSlot', slot: name }, host)
  expect(host.invokeSlot.mock.calls).toEqual([[slot, payload, MODAL]])
})

// The load and save pages replace each other: the page closes first, and then the other opens. A
// tab for the page's own slot does nothing. From the settings page, saving opens without closing
// anything.
test.each([
  ['load', SLOT.Load, []],
  ['load', SLOT.Save, ['close', SLOT.Load]],
  ['save', SLOT.Load, ['close', SLOT.Save]],
  ['save', SLOT.Settings, [SLOT.Save]],
])('the tab "%s" on a page of %s runs %j', async (name, own, expected) => {
  // Both mocks write to one list, which shows their order; separate call lists would not.
  const steps: string[] = []
  const host = createFakeVisualUIHost()
  host.ownSystemSlot.mockReturnValue(own)
  host.closeSelf.mockImplementation(async () => void steps.push('close'))
  host.invokeSlot.mockImplementation(async (slot) => void steps.push(slot))
  await runVisualUIAction({ type: 'system.openSlot', slot: name }, host)
  expect(steps).toEqual(expected)
})

// The page's own slot is the load screen, so a switch to saving would normally close it first. The
// refusal has to come before that, or the player would lose the page and get nothing in its place.
test('over the title, where there is no game, nothing opens for saving', async () => {
  const host = createFakeVisualUIHost()
  host.isSystemSlotOpened.mockImplementation((asked) => asked === SLOT.Title)
  host.ownSystemSlot.mockReturnValue(SLOT.Load)
  await runVisualUIAction({ type: 'system.openSlot', slot: 'save' }, host)
  expect(host.closeSelf).not.toHaveBeenCalled()
  expect(host.invokeSlot).not.toHaveBeenCalled()
})

// The slot id is given as the text "4" and arrives as the number 4.
test('over the title, returning to it closes the screen and loading asks nothing', async () => {
  const host = createFakeVisualUIHost()
  host.isSystemSlotOpened.mockReturnValue(true)
  await runVisualUIAction({ type: 'system.openSlot', slot: 'title' }, host)
  await runVisualUIAction({ type: 'archive.load', slotId: '4' }, host)
  expect(host.closeSelf).toHaveBeenCalledOnce()
  expect(host.archive.load.mock.calls).toEqual([[4]])
  expect(host.invokeSlot).not.toHaveBeenCalled()
})

// A list is valid JSON but no record, so it becomes empty parameters without a warning, as blank
// text does. Broken JSON warns once, and the extension is still called.
test.each([
  ['{"page":2}', { page: 2 }, 0],
  ['[1]', {}, 0],
  [' ', {}, 0],
  ['{page', {}, 1],
])('an extension is called with the parameters %j as %j', async (paramsJson, params, warnings) => {
  const warn = muteConsole('warn')
  const host = createFakeVisualUIHost()
  await runVisualUIAction({ type: 'ext.call', target: 'book/open', paramsJson }, host)
  expect(host.callExtensionMethod.mock.calls).toEqual([['book/open', params]])
  expect(warn).toHaveBeenCalledTimes(warnings)
})

// `commandOf` picks the mock that must wait for a yes, so the same tests serve every action in the
// table.
describe.each<[VisualUIAction, (host: Host) => unknown]>([
  [{ type: 'system.exit' }, (host) => host.exit],
  [{ type: 'system.openSlot', slot: 'title' }, (host) => host.returnToTitle],
  [{ type: 'archive.clear' }, (host) => host.archive.clear],
  [{ type: 'archive.load', slotId: 2 }, (host) => host.archive.load],
])('%j asks first', (action, commandOf) => {
  // Only `true` itself agrees, so "yes" does not. The first answer is final: a `true` after a
  // `false` changes nothing. A box that ends without an answer counts as a no.
  test.each([
    [[true], 1],
    [['yes'], 0],
    [[false, true], 0],
    [[], 0],
  ])('the answers %j run it %i times', async (answers, times) => {
    const host = createFakeVisualUIHost()
    // The fake box gives its answers before its promise settles. With no answers the action still
    // has to finish, or the test would wait until it times out.
    host.invokeSlot.mockImplementation(async (_, payload) => {
      const { onResolve } = readRecord(payload)
      for (const answer of answers) if (typeof onResolve === 'function') onResolve(answer)
    })
    await runVisualUIAction(action, host)
    const question = expect.objectContaining({ mode: 'confirm', dismissible: true })
    expect(host.invokeSlot.mock.calls).toEqual([[SLOT.Message, question, MODAL]])
    expect(commandOf(host)).toHaveBeenCalledTimes(times)
  })

  // The failure is logged once and not passed on, since the awaited action does not reject.
  test('a box that cannot open cancels it', async () => {
    const error = muteConsole('error')
    const host = createFakeVisualUIHost()
    host.invokeSlot.mockRejectedValue(new Error('no screen'))
    await runVisualUIAction(action, host)
    expect(commandOf(host)).not.toHaveBeenCalled()
    expect(error).toHaveBeenCalledOnce()
  })
})

// All six actions are started before any is awaited. The second clear and the second save to slot
// 1 are dropped while the first is running, so one question is asked. Slot 2 and the other host
// are not held up. A save that does not mention `confirmOverwrite` passes `true`.
test('a double click clears or saves once, while other save slots and other hosts go on by themselves', async () => {
  const [host, other] = [createFakeVisualUIHost({ answer: true }), createFakeVisualUIHost()]
  const [clear, save] = [{ type: 'archive.clear' }, { type: 'archive.save', slotId: 1 }]
  const actions = [clear, clear, save, save, { ...save, slotId: 2, confirmOverwrite: false }]
  await Promise.all([...actions.map((action) => runVisualUIAction(action, host)), runVisualUIAction(save, other)])
  expect(host.invokeSlot).toHaveBeenCalledOnce()
  expect(host.archive.clear).toHaveBeenCalledOnce()
  expect(host.archive.save.mock.calls).toEqual([
    [1, { confirmOverwrite: true }],
    [2, { confirmOverwrite: false }],
  ])
  expect(other.archive.save).toHaveBeenCalledOnce()
})

// Whatever blocks a second save to the same slot while one is running has to be released on
// failure too, or the retry would be dropped.
test('a failed save is reported to its caller and can be tried again', async () => {
  const host = createFakeVisualUIHost()
  host.archive.save.mockRejectedValueOnce(new Error('disk full'))
  await expect(runVisualUIAction({ type: 'archive.save', slotId: 1 }, host)).rejects.toThrow('disk full')
  await runVisualUIAction({ type: 'archive.save', slotId: 1 }, host)
  expect(host.archive.save).toHaveBeenCalledTimes(2)
})

// Entering auto twice leaves it on, where a toggle would have turned it off. The toolbar then
// turns off the skip mode that the last action turned on, and auto stays.
test('an action only turns a mode on, while the toolbar toggles it', async () => {
  const host = createFakeVisualUIHost()
  for (const type of ['dialogue.enterAuto', 'dialogue.enterAuto', 'dialogue.enterSkip']) {
    await runVisualUIAction({ type }, host)
  }
  await runVisualUIToolbarAction('skip', host)
  expect(host.readState()).toMatchObject({ auto: true, skip: false })
})

// The host reports the title as open, and yet the source is "game", unlike for the action. A quick
// load returns "empty" only after the archive has answered `false`.
test('the toolbar always loads as from the game, and tells when there is no quick save', async () => {
  const host = createFakeVisualUIHost()
  host.isSystemSlotOpened.mockReturnValue(true)
  expect(await runVisualUIToolbarAction('load', host)).toBe('done')
  expect(host.invokeSlot.mock.calls).toEqual([[SLOT.Load, { mode: 'load', source: 'game' }, MODAL]])
  expect(await runVisualUIToolbarAction('quickLoad', host)).toBe('done')
  host.archive.quickLoad.mockResolvedValue(false)
  expect(await runVisualUIToolbarAction('quickLoad', host)).toBe('empty')
})
