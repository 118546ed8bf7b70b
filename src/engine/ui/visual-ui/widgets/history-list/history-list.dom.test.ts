/*
 * Checks what the history list shows and how it reacts, without real layout: which entries become
 * rows, what each row contains, voice replay, selection, the editor preview and how much is drawn
 * again. The tests mount a list through the shared rig and compare row text, attributes and calls
 * to the mocked host. Where a rule holds for both looks, the test runs once with templates and
 * once with built-in rows.
 */
import { mountHistoryList, template, templateText } from '@engine/testing/rigs/list-pages'
import { expect, onTestFinished, test, vi } from 'vitest'
import { VOICE_FAILURE_FEEDBACK_MS, VOICE_FEEDBACK_MIN_MS } from './voice-replay'

/**
 * No children gives the template look; a history-item without parts gives the built-in row.
 */
const LOOKS = [
  ['template', []],
  ['built-in', [template('history-item')]],
] as const

const lines = (count: number) => Array.from({ length: count }, (_, index) => ({ text: `line ${index + 1}` }))

test.each([
  [undefined, 200, '51line 51'],
  ['abc', 200, '51line 51'],
  [0, 1, '250line 250'],
  [2.6, 3, '248line 248'],
  [5000, 250, '01line 1'],
])('a limit of %j shows the newest %i of 250 entries', (maxEntries, count, first) => {
  const rows = mountHistoryList(lines(250), { props: { maxEntries }, children: [template('history-item')] }).rows()
  expect([rows.length, rows[0]?.textContent]).toEqual([count, first])
})

test.each(LOOKS)('%s rows show what their entry has', (_, children) => {
  const entries = [{ text: 'a', name: ' N ', voiceUri: 'v' }, { text: 'b' }, { text: 'c', name: 'N', isChoice: true }]
  // Writes a row as one string: the play glyph is dropped, and a plus stands for a voice button.
  const read = (props = {}) =>
    mountHistoryList(entries, { props, children: [...children] })
      .rows()
      .map((row) => `${row.textContent?.replace('▶', '')}${row.querySelector('button') ? '+' : ''}`)
  // The first name loses its spaces, and the choice shows its own label in place of the name it
  // has.
  expect(read()).toEqual(['01Na+', '02b', '03选择c'])
  expect(read({ showTimeline: false, showSpeaker: false, showVoiceButton: false })).toEqual(['a', 'b', 'c'])
})

test('an empty history says so, and has no scroll controls', () => {
  // A blank text counts as missing, so the default message appears.
  const page = mountHistoryList([], { props: { showScrollControls: true, emptyText: ' ' } })
  expect(page.container.textContent).toBe('还没有可以回看的对话')
  expect(page.container.querySelector('[role="scrollbar"]')).toBeNull()
})

test.each(LOOKS)('%s rows replay one voice at a time, and recover from a failure', async (_, children) => {
  // The first and third rows share a voice and therefore also its state.
  const entries = ['a', 'b', 'a'].map((voiceUri) => ({ text: '', voiceUri }))
  const page = mountHistoryList(entries, { children: [...children] })
  page.host.history.replayVoice.mockRejectedValueOnce(new Error('missing'))
  // Faked after mounting, and limited to these three, so the rest of the page keeps running on
  // real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  // Runs even when an expectation fails; otherwise the fake clock would reach the next test.
  onTestFinished(() => void vi.useRealTimers())
  const buttons = [...page.container.querySelectorAll('button')]
  async function after(ms: number): Promise<string[]> {
    await vi.advanceTimersByTimeAsync(ms)
    return buttons.map(({ dataset, disabled }) =>
      [dataset.playing === 'true' && 'playing', dataset.failed === 'true' && 'failed', disabled && 'off']
        .filter(Boolean)
        .join(' '),
    )
  }

  page.act(() => {
    // All three are pressed within one act, yet a single replay may reach the host.
    for (const button of buttons) button.click()
  })
  // The replay fails at once, but playing is shown for its minimum time, and other voices stay off
  // until then.
  expect(await after(VOICE_FEEDBACK_MIN_MS - 1)).toEqual(['playing failed off', 'off', 'playing failed off'])
  // The failure time counts from the end of that minimum, so the mark lasts for the sum of both
  // and clears one millisecond later.
  expect(await after(VOICE_FAILURE_FEEDBACK_MS)).toEqual(['failed', '', 'failed'])
  expect(await after(1)).toEqual(['', '', ''])
  expect(page.host.history.replayVoice.mock.calls).toEqual([['a']])
})

test('paper rows are selected by click and key, and their voice button keeps its own keys', () => {
  const page = mountHistoryList([{ text: 'a', voiceUri: 'v' }, { text: 'b' }], { props: { paperLayout: true } })
  const selected = () => page.rows().map((row) => row.hasAttribute('data-history-selected'))
  // Returns what dispatchEvent does: false if a handler prevented the default, true if the key was
  // left alone.
  const enter = (target: HTMLElement) =>
    page.act(() =>
      target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })),
    )
  expect(selected()).toEqual([false, false])
  expect(page.find('li:last-child button')).toHaveProperty('disabled', true)
  page.click(page.find('li:last-child'))
  // Enter on the button of the first row is left to the button, so the selection stays on the
  // second row.
  expect(enter(page.find('li button'))).toBe(true)
  expect(selected()).toEqual([false, true])
  // On the row itself the key is taken and moves the selection.
  expect(enter(page.find('li'))).toBe(false)
  expect(selected()).toEqual([true, false])
})

test('the editor previews the paper layout with sample entries and the author’s labels', () => {
  const page = mountHistoryList([], {
    props: { paperLayout: true, previewTimelineLabels: ['春'] },
    services: { mode: 'editor' },
  })
  const rows = page.rows()
  // Eight samples replace the empty history, with the third marked as current.
  expect([rows.length, rows.findIndex((row) => row.hasAttribute('aria-current'))]).toEqual([8, 2])
  expect(rows[0]?.textContent).toMatch(/^春/)
  expect(page.container.querySelector('button:enabled')).toBeNull()
})

test('a new entry draws its own row and no other', async () => {
  // Returns its text unchanged and serves as a counter, since drawing a row resolves the text of
  // its part.
  const useResolvedText = vi.fn((text: string) => text)
  const children = [template('history-item', [templateText('history-text', '{{entry.text}}')])]
  const page = mountHistoryList(lines(3), { children, services: { useResolvedText } })
  // Waits until assets are ready, so that a late draw is not counted after the clear.
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  useResolvedText.mockClear()
  // This builds new objects for the first three lines too, so equal content has to be enough to
  // keep their rows from drawing.
  page.setEntries(lines(4))
  expect(useResolvedText.mock.calls).toEqual([['line 4']])
})
