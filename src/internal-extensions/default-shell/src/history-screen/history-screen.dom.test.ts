/*
 * Checks the history screen from the key that opens it to the fade that closes it. The first test
 * sends real mouse events through the engine's input system; the others draw the view over a fixed
 * snapshot from `openHistory` and watch the calls to `hide` and `replayVoice`.
 */
import { createEngineSDKContext } from '@engine/extension-host/context/create-context'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { createScreenHost } from '@engine/testing/rigs/screen-host'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { type HistoryEntrySummary, INTERNAL_SYSTEM_SLOT } from '@qev-studio/sdk'
import { expect, test, vi } from 'vitest'
import { drawView, fakeContext } from '../testing/shell-context'
import { HistoryScreen } from './history-screen'

test('the middle button opens the history during dialogue, and not under a modal screen', async () => {
  const { engine, root } = await createScreenHost()
  const invoke = vi.fn(async () => {})
  const { input } = createEngineSDKContext(engine, fake())
  HistoryScreen.onRegister(fakeContext({ input, system: fake({ invoke }) }))
  // The channels pile up, so the second press happens with `modal` on top of `dialogue`. Two
  // presses and one expected call show that the modal channel holds the action back.
  for (const channel of ['dialogue', 'modal'] as const) {
    engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).pushChannel(channel)
    root.dispatchEvent(new MouseEvent('mousedown', { button: 1, bubbles: true }))
  }
  expect(invoke.mock.calls).toEqual([[INTERNAL_SYSTEM_SLOT.History, undefined, { modal: true }]])
})

/**
 * `stored` holds the settings that the project has saved for the shell, such as `maxEntries`. The
 * spies come back with the drawn view.
 */
function openHistory(entries: HistoryEntrySummary[], stored?: Record<string, unknown>) {
  const hide = vi.fn(async () => {})
  const replayVoice = vi.fn(async () => {})
  const snapshot = { entries, choices: {}, ifResults: {}, inputs: {} }
  const context = fakeContext(
    { ui: fake({ hide }), history: fake({ useSnapshot: () => snapshot, replayVoice }) },
    stored,
  )
  return { ...drawView(new HistoryScreen({}).render(), context), hide, replayVoice }
}

// The texts are the indexes, so the first one shows where the list was cut: 250 entries under the
// default limit of 200 begin at '50', and 5 with a limit of 2 begin at '3'. A limit of 0 cuts
// nothing.
test.each([
  [250, undefined, '200 条', '50'],
  [5, 2, '2 条', '3'],
  [5, 0, '5 条', '0'],
  [0, undefined, '0 条', '暂无历史记录'],
])('of %i entries with maxEntries %s it shows %s', (length, maxEntries, count, first) => {
  const errors = muteConsole('error')
  // One line that was read again and again.
  const { find } = openHistory(
    Array.from({ length }, (_, index) => ({ uuid: 'line', text: `${index}` })),
    { maxEntries },
  )
  expect(find('.qev-header-count').textContent).toBe(count)
  expect(find('.qev-history-text, .qev-history-empty').textContent).toBe(first)
  // All entries share one uuid. React logs an error for repeated keys, so a view that used the
  // bare uuid as its key would fail here.
  expect(errors).not.toHaveBeenCalled()
})

test('only a voiced line can be replayed, and only while the project allows it', () => {
  const entries = [{ name: '凛', text: 'a', voiceUri: 'a.ogg' }, { text: 'b' }, { text: 'c', isChoice: true }]
  const { texts, all, button, replayVoice } = openHistory(entries)
  expect(texts('.qev-history-speaker')).toEqual(['凛', '', '▸ 选择'])
  expect(all('.qev-history-replay')).toHaveLength(1)
  button('重播语音').click()
  expect(replayVoice.mock.calls).toEqual([['a.ogg']])
  expect(openHistory(entries, { allowVoiceReplay: false }).all('.qev-history-replay')).toEqual([])
})

/**
 * Without `cancelable`, `defaultPrevented` would stay false whatever the view did.
 */
const anywhere = { bubbles: true, cancelable: true }
test.each([
  ['Escape', new KeyboardEvent('keydown', { key: 'Escape', ...anywhere }), false],
  ['a middle click', new MouseEvent('auxclick', { button: 1, ...anywhere }), true],
  ['a right click', new MouseEvent('contextmenu', anywhere), true],
])('%s closes the view after its fade', async (_, event, isPrevented) => {
  const { find, hide } = openHistory([])
  find('h2').dispatchEvent(event)
  // Right after the event `hide` must not have been called yet; the poll below waits for the fade
  // to end.
  expect([event.defaultPrevented, hide.mock.calls]).toEqual([isPrevented, []])
  await expect.poll(() => hide.mock.calls).toEqual([['history-screen']])
})
