/*
 * Mounts real gallery widgets on a test page whose sound services merely write down their calls,
 * then presses buttons and compares the log. The order of that log matters: the game's music must
 * wait before the first track and go on after the stop. Several cases run twice, once with the
 * default templates and once with emptied ones, which bring up the built-in look. The last two
 * tables check how props shape the grid and which color the empty text takes.
 */
import type { UnknownRecord } from '@engine/base/records'
import { muteConsole } from '@engine/testing/probes/console'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { PAGE_LOOKS } from '@engine/themes/data/page-looks'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { expect, test } from 'vitest'
import { readMusicGalleryProps } from './read-music-gallery'

/**
 * Tracks under this variable reach a gallery whose props name no source.
 */
const SHARED = 'qev.internal.default-shell.unlockedMusicShared'

const track = (entryId: string, fields = {}) => ({ entryId, title: entryId, audioUri: `${entryId}.ogg`, ...fields })
/**
 * Has no `audioUri` either, so there would be nothing to play even without the lock.
 */
const LOCKED = { entryId: 'locked', title: '???', __visualUILocked: true }
/**
 * Each template is present but has no children, which leaves nothing to draw and makes the widget
 * use its own markup.
 */
const EMPTY_TEMPLATES = ['music-item', 'music-player', 'music-pagination'].map((__smartTemplateKind) =>
  element(__smartTemplateKind, 'group', { props: { __smartTemplateKind }, children: [] }),
)

interface Options {
  props?: UnknownRecord
  children?: UnknownRecord[]
  services?: Partial<VisualUIRuntimeServices>
}

function openGallery(tracks: readonly UnknownRecord[], { props, children, services }: Options = {}) {
  const calls: string[] = []
  // Only `play` logs its first argument, the file; the other calls are logged by name.
  const record =
    (name: string) =>
    (...[first]: string[]) =>
      void calls.push(name === 'play' ? `play ${first}` : name)
  const page = mountTestPage([element('music', 'music-gallery', { props, children })], {
    variables: { [SHARED]: tracks },
    services: {
      playSound: record('play'),
      pauseSound: record('pause'),
      resumeSound: record('resume'),
      stopSound: record('stop'),
      // Both halves are logged, the waiting and the going on, so a test can see where each falls
      // among the sound calls.
      suspendBackgroundMusic() {
        calls.push('game waits')
        return () => void calls.push('game goes on')
      },
      ...services,
    },
  })
  const press = (label: string) => page.click(page.find(`[aria-label="${label}"]`))
  const cards = () => [...page.container.querySelectorAll<HTMLElement>('[data-visual-ui-music-list-card]')]
  return { ...page, calls, press, cards }
}

test.each([
  ['the template', []],
  ['the built-in look', EMPTY_TEMPLATES],
])('%s plays one track at a time, and the game has its music back after the last', async (_, children) => {
  const { calls, press, cards, click, container, unmount } = openGallery([track('a'), LOCKED, track('b')], { children })
  expect(container.textContent).toContain('选择一首音乐')
  // With nothing chosen yet, a step forward lands on b, past the locked track. The next step wraps
  // round to a, and the step back returns to b.
  press('下一首')
  expect(container.textContent).toContain('正在播放')
  press('暂停')
  press('播放')
  press('下一首')
  press('上一首')
  // The locked card adds nothing to the log, so the three clicks play a and then b.
  for (const card of cards()) click(card)
  expect(cards().map((card) => card.dataset.visualUiPlaying)).toEqual([undefined, undefined, 'true'])
  unmount()
  // Closing waits for the stop request before the game's music resumes, so the last entry comes
  // after `unmount` has returned.
  await expect.poll(() => calls).toContain('game goes on')
  expect(calls).toEqual([
    'game waits',
    'play b.ogg',
    'pause',
    'resume',
    'play a.ogg',
    'play b.ogg',
    'play a.ogg',
    'play b.ogg',
    'stop',
    'game goes on',
  ])
})

test('a gallery that played nothing leaves the sound alone, and so does one with locked tracks only', () => {
  const { calls, press, cards, container, unmount } = openGallery([LOCKED])
  // Neither the play button nor a step finds a track to start, so not even the game's music is
  // suspended.
  for (const label of ['播放', '下一首', '上一首']) press(label)
  expect([cards()[0]?.textContent, cards()[0]?.hasAttribute('disabled')]).toEqual(['01???🔒', true])
  unmount()
  expect([calls, container.textContent]).toEqual([[], ''])
})

test('play time and new unlocks do not stop the track; another list does', async () => {
  const { calls, press, act, setVariable, controller, container } = openGallery([track('a'), track('b')])
  press('播放')
  setVariable('playTime', 12)
  // Track a moves from first to second place and must still be the one marked as playing.
  setVariable(SHARED, [track('c'), track('a')])
  expect(calls).toEqual(['game waits', 'play a.ogg'])
  expect(container.querySelectorAll('[data-visual-ui-playing]')).toHaveLength(1)
  // A new source makes this another list, which ends playback although the widget stays mounted.
  act(() => controller.patchElement('music', { props: { slotSource: 'ext:other' } }))
  await expect.poll(() => calls).toContain('game goes on')
  expect(container.querySelectorAll('[data-visual-ui-playing]')).toHaveLength(0)
})

test('a sound request that fails is logged, and the game still has its music back', async () => {
  const error = muteConsole('error')
  const fail = () => Promise.reject(new Error('no sound'))
  const failing = { playSound: fail, pauseSound: fail, resumeSound: fail, stopSound: fail }
  const { calls, press, unmount } = openGallery([track('a')], { services: failing })
  press('播放')
  press('暂停')
  press('播放')
  unmount()
  await expect.poll(() => calls).toContain('game goes on')
  // One error for each request: play, pause, resume and stop.
  expect(error).toHaveBeenCalledTimes(4)
})

test.each([
  ['the template', []],
  ['the built-in look', EMPTY_TEMPLATES],
])('the grid in %s pauses on a second press, and turning the page does not stop the track', (_, children) => {
  // Two cards fit on a page, so a and the locked track fill the first, and b stands alone on the
  // second as number 03.
  const props = { layoutMode: 'grid', cols: 1, rows: 2 }
  const { calls, press, find, container } = openGallery([track('a'), LOCKED, track('b')], { props, children })
  expect(find('[data-visual-ui-music-locked] button')).toHaveProperty('disabled', true)
  press('播放 a')
  press('暂停 a')
  press('播放 a')
  press('下一页')
  expect(container.querySelector('[data-visual-ui-music-card]')?.textContent).toContain('03')
  press('播放 b')
  // No stop comes between a and b: the new track simply takes the place of the old.
  expect(calls).toEqual(['game waits', 'play a.ogg', 'pause', 'resume', 'play b.ogg'])
})

test('an editor shows the tracks and plays none', () => {
  const { calls, cards, click, find } = openGallery([track('a')], { services: { mode: 'editor' } })
  for (const card of cards()) click(card)
  expect([calls, find('[aria-label="播放"]').hasAttribute('disabled')]).toEqual([[], true])
})

// Numeric strings count for `cols` and `gap`, and 9 rows are cut to 6. In the last case the string
// `columnGap` gives way to `gap`, while the number 200 is cut to 120.
test.each([
  [{}, { cols: 2, rows: 3, gap: 0, columnGap: 0, rowGap: 0 }],
  [
    { cols: '4', rows: 9, gap: '20' },
    { cols: 4, rows: 6, gap: 20, columnGap: 20, rowGap: 20 },
  ],
  [
    { gap: 20, columnGap: '50', rowGap: 200 },
    { gap: 20, columnGap: 20, rowGap: 120 },
  ],
])('%j shapes the grid', (props, shape) => {
  const el = { id: 'music', type: 'music-gallery', rect: { x: 0, y: 0, w: 1, h: 1 }, props }
  expect(readMusicGalleryProps(el, PAGE_LOOKS.dark).shape).toMatchObject(shape)
  // The spring-book look widens the column gap by 8, but only where the author has not set one.
  if (!('columnGap' in props)) {
    expect(readMusicGalleryProps(el, PAGE_LOOKS['spring-book']).shape.columnGap).toBe(shape.columnGap + 8)
  }
})

// #544c44 is rgb(84, 76, 68): the element's own color shows once the custom CSS sets that
// variable; otherwise the pale default does.
test.each([
  ['', 'rgba(218, 222, 207, 0.48)'],
  ['--selected-shell-card-fill: #fff;', 'rgb(84, 76, 68)'],
])('an empty gallery with the CSS "%s" says so in %s', (customCss, color) => {
  const { find } = mountTestPage([element('music', 'music-gallery', { style: { color: '#544c44', customCss } })])
  expect(getComputedStyle(find('[data-visual-ui-text-role="empty"]')).color).toBe(color)
})
