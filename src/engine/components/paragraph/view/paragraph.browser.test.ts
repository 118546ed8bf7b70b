/*
 * Plays pages of paragraphs in a real browser and checks what the player sees, mostly as a line of
 * row texts and states. A shared helper starts a game with one page, its closing and a line after
 * it, and can lay a visual style over the page. Input goes through real clicks, keys and wheel
 * events, and most results are polled because typing, fading and scrolling take time.
 */
import { OPShowParagraph } from '@engine/scripting/operations/dialogue/show-paragraph'
import { OPHideParagraph } from '@engine/scripting/operations/stage/paragraph-control'
import { muteConsole } from '@engine/testing/probes/console'
import { playDialogue, quickLine } from '@engine/testing/rigs/dialogue-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import type { ParagraphShowData } from '@engine/types/paragraph'
import type { VisualUIProps } from '@engine/types/visual-ui'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { setParagraphVisualUIOverride } from '../visual-ui-overrides'

async function playPage(data: Partial<ParagraphShowData>, paragraphProps?: VisualUIProps) {
  // A speed of 0 removes the typing interval. The data is spread last, so a test can replace the
  // texts, the speed or the start.
  const page = new OPShowParagraph({ texts: ['One', 'Two', 'Three'], speed: 0, ...data })
  // The line after the page gives a test something to reach once the page has been left.
  const game = await playDialogue([page, new OPHideParagraph(), quickLine('after')])
  if (paragraphProps) {
    const rect = { x: 200, y: 100, w: 1500, h: 800 }
    const element = { id: 'words', type: 'paragraph', rect, style: {}, props: paragraphProps }
    setParagraphVisualUIOverride(game.engine, {
      version: 2,
      name: 'style',
      canvas: { width: 1920, height: 1080 },
      elements: [element],
    })
  }
  // Read anew at each call, because rows are replaced when another page opens.
  const rows = () => [...game.holder.querySelectorAll<HTMLElement>('[data-paragraph-row]')]
  /** Such as "One read, Two current". Rows that cannot be seen are left out. */
  const shown = () =>
    rows()
      .filter(
        (row) => row.style.opacity !== '0' && !row.hidden && getComputedStyle(game.find('.backdrop')).opacity !== '0',
      )
      .map((row) => `${row.textContent} ${row.dataset.paragraphState}`)
      .join(', ')
  // Polled closely, with a long limit for the start of the game.
  const reachesPage = (expected: string) => expect.poll(shown, { timeout: 15_000, interval: 10 }).toBe(expected)
  return { ...game, rows, reachesPage }
}

test('one press reveals one paragraph; a hidden page first comes back', async () => {
  const { reachesPage, reaches, find } = await playPage({})
  const layer = find('.layer-container.paragraph')
  await reachesPage('One current')
  await userEvent.click(layer)
  await reachesPage('One read, Two current')
  await userEvent.click(layer, { button: 'right' })
  // The rows are still there, but the transparent backdrop makes the helper leave them out.
  await reachesPage('')
  await userEvent.keyboard('{Enter}')
  // The same text as before hiding: this press brought the page back and did not move it on.
  await reachesPage('One read, Two current')
  // Scrolling down counts as a press.
  await userEvent.wheel(layer, { delta: { y: 100 } })
  await reachesPage('One read, Two read, Three current')
  // Nothing is left to read, so this press leaves the page and the script runs on to the line.
  await userEvent.keyboard('{Enter}')
  await reaches('after complete')
  // Polled, since the page may still be fading out when the line is complete.
  await expect.poll(() => layer.childElementCount).toBe(0)
})

test.each([
  [{ mode: 'hide' }, 'Three current'],
  [{ historyLimit: 1 }, 'Two read, Three current'],
  [{ mode: 'keep' }, 'One read, Two read, Three current'],
])('read rows under %j', async (readBehavior, expected) => {
  // Starting at index 2 puts the first two paragraphs in the read state without a press.
  const { reachesPage, rows } = await playPage({ startAtIndex: 2 }, { readBehavior })
  await reachesPage(expected)
  const colors = rows().map((row) => getComputedStyle(row.firstElementChild ?? row).color)
  // Row 1 is read and row 2 is current. Their colours match under "keep" and must differ in the
  // other two cases.
  expect(colors[1] === colors[2]).toBe('mode' in readBehavior && readBehavior.mode === 'keep')
})

// Undefined plays the built-in look; the empty object puts a style with default properties over
// the page.
test.each([undefined, {}])(
  'a page longer than the screen shows the row that is being read (style %j)',
  async (props) => {
    // Sixty rows overflow the screen. Starting at 58 leaves exactly one more row, 59, to test the
    // following.
    const texts = Array.from({ length: 60 }, (_, index) => `Paragraph ${index}`)
    const { rows, find } = await playPage({ texts, startAtIndex: 58 }, props)
    const isInView = (index: number) => {
      const row = rows()[index]?.getBoundingClientRect()
      const clip = find('[data-paragraph-viewport]').getBoundingClientRect()
      // One pixel of tolerance allows for rounding, and the height check rules out a collapsed
      // viewport.
      return row !== undefined && clip.height > 0 && row.top >= clip.top - 1 && row.bottom <= clip.bottom + 1
    }
    await expect.poll(() => isInView(58)).toBe(true)
    // An overflowing page has its edges faded by a mask.
    expect(getComputedStyle(find('[data-paragraph-viewport]')).maskImage).toContain('gradient')
    await userEvent.keyboard('{Enter}')
    await expect.poll(() => isInView(59)).toBe(true)
  },
)

test('a page that follows while the last one fades out begins at its top', async () => {
  const texts = Array.from({ length: 60 }, (_, index) => `Paragraph ${index}`)
  // Index 59 is the last paragraph, so a single press goes through the closing to the next page.
  const long = new OPShowParagraph({ texts, speed: 0, startAtIndex: 59 })
  const next = new OPShowParagraph({ texts: ['New', 'Newer'], speed: 0 })
  const { find } = await playDialogue([long, new OPHideParagraph(), next])
  const viewport = await vi.waitFor(() => find('[data-paragraph-viewport]'), { timeout: 15_000 })
  // The old page has to be scrolled first, or a top position of 0 on the new one would prove
  // nothing.
  await expect.poll(() => viewport.scrollTop).toBeGreaterThan(0)
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => find('[data-paragraph-active="true"]').textContent).toBe('New')
  // Looked up again and not polled: the new page must stand at its top as soon as its first row is
  // active.
  expect(find('[data-paragraph-viewport]').scrollTop).toBe(0)
  // Two short rows fit, so no edge is faded.
  await expect.poll(() => getComputedStyle(find('[data-paragraph-viewport]')).maskImage).toBe('none')
})

// In the second case the forbidden animation discards the allowed opacity along with it, which is
// why the row stays at 1.
test.each([
  ['opacity: 0.25', '0.25', ''],
  ['opacity: 0.25; animation: spin 1s', '1', '已读段落 CSS 不允许属性 animation'],
])("the author's CSS %j changes what has been read", async (customCss, opacity, reason) => {
  const warnings = muteConsole('warn')
  const { reachesPage, rows } = await playPage({ startAtIndex: 1 }, { readStyle: { customCss } })
  await reachesPage('One read, Two current')
  // Only the first row has been read. The current row and the one still to come keep full opacity.
  expect(rows().map((row) => getComputedStyle(row.firstElementChild ?? row).opacity)).toEqual([opacity, '1', '1'])
  expect(JSON.stringify(warnings.mock.calls)).toContain(reason)
})

test('painted text is typed with its outline, and a change of paint reaches the page on show', async () => {
  const style = {
    textFill: {
      type: 'linear-gradient',
      angle: 90,
      stops: [
        { color: 'red', position: 0 },
        { color: 'blue', position: 100 },
      ],
    },
  }
  const { engine, holder, reachesPage, find } = await playPage({})
  await reachesPage('One current')
  // Set while the page is already open, so the paint has to arrive through an update of the rows.
  setParagraphVisualUIOverride(engine, {
    version: 2,
    name: 'painted',
    canvas: { width: 1920, height: 1080 },
    elements: [{ id: 'words', type: 'paragraph', rect: { x: 0, y: 0, w: 1920, h: 1080 }, style, props: {} }],
  })
  // One outline layer for each of the three rows, including those not yet reached.
  await expect.poll(() => holder.querySelectorAll('[data-paragraph-text-paint-effects]').length).toBe(3)
  await userEvent.keyboard('{Enter}')
  // The typewriter still finds its element after the repaint, and the content span holds the words
  // just once.
  await expect.poll(() => find('[data-paragraph-active="true"] [data-paragraph-content]').textContent).toBe('Two')
})

test('keys that are bound to other actions leave the page alone', async () => {
  const { engine, reachesPage } = await playPage({})
  await reachesPage('One current')
  // Replaces the default keys, so Enter is no longer bound to advancing.
  engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).rebindAction(BuiltinInputAction.Advance, ['x'])
  await userEvent.keyboard('{Enter}')
  await reachesPage('One current')
  await userEvent.keyboard('x')
  await reachesPage('One read, Two current')
})
