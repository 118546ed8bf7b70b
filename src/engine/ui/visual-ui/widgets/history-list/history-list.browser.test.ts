/*
 * Checks the history list where real layout is needed: scroll position, row heights and computed
 * styles. Each test mounts a list through the shared rig and reads the result from the page, after
 * some frames or by polling where rows must first be measured or a scroll must finish. Entries of
 * uneven length are used so that a guessed row height would show as a wrong position.
 */
import { mountHistoryList, template, templateText } from '@engine/testing/rigs/list-pages'
import { element } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'

/**
 * A row template without parts, which selects the built-in row.
 */
const BUILT_IN = [template('history-item')]
/**
 * Gives 1, 8, 6, 4, 2, 9, 7, 5 and 3 lines, then repeats: neighbours differ, yet each run has the
 * same heights.
 */
const unevenLines = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ text: 'line\n'.repeat(1 + ((index * 7) % 9)) }))

/**
 * Lets the browser lay out and measure between steps; requestAnimationFrame resolves the promise
 * itself.
 */
async function frames(count: number): Promise<void> {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame)
}

test.each(['dark', 'spring-book'])('a %s list of uneven rows opens on its newest line', async (stylePreset) => {
  const { area } = mountHistoryList(unevenLines(200), { children: BUILT_IN, document: { stylePreset } })
  await frames(15)
  // What remains below the view. One pixel is allowed because scrollTop can be fractional while
  // the two heights are whole.
  expect(area.scrollHeight - area.clientHeight - area.scrollTop).toBeLessThanOrEqual(1)
})

test('the controls, the page keys and the top fade follow one scroll position', async () => {
  const props = { paperLayout: true, showScrollControls: true, pageScrollRatio: 0.5, scrollTopFadeDistance: 198 }
  const page = mountHistoryList(unevenLines(10), { props })
  const position = () => Number(page.find('[role="scrollbar"]').getAttribute('aria-valuenow'))
  await frames(10)

  const track = page.find('.vui-history-track')
  // The list opens at its end, so a press on the top edge of the track has to bring it to 0.
  track.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientY: track.getBoundingClientRect().top }))
  await expect.poll(position).toBe(0)

  // The second press comes too soon to count.
  for (const key of ['PageDown', 'PageUp']) window.dispatchEvent(new KeyboardEvent('keydown', { key }))
  await expect.poll(position).toBe(99)
  // At 99 of the 198 pixels of fade distance the fade is half done, hence the alpha of 0.5.
  expect(page.area.style.maskImage).toContain('rgba(0, 0, 0, 0.5) 10%')

  page.click(page.find('[aria-label="向下滚动"]'))
  // The button goes on from where the key stopped, which shows that both move the same position.
  await expect.poll(position).toBe(99 + 132)
})

// The text rule is the same for each row, while the index rule holds a token and differs by row.
test('rows share the style sheet of a template element, unless a token makes it their own', () => {
  const page = mountHistoryList(unevenLines(3), {
    children: [
      template('history-item', [
        templateText('history-text', 'a', { style: { customCss: 'order: 7' } }),
        templateText('history-index', 'b', { style: { customCss: 'order: {{entry.index}}' } }),
      ]),
    ],
  })
  const orders = () =>
    [...page.container.querySelectorAll('[data-visual-ui-template-role]')].map((part) => getComputedStyle(part).order)
  expect(orders()).toEqual(['7', '1', '7', '2', '7', '3'])
  // One shared sheet and one for each of the three rows. With a single row left there are two, so
  // the sheets of removed rows have to go as well.
  expect(page.container.querySelectorAll('style')).toHaveLength(4)

  page.setEntries(unevenLines(1))
  expect(orders()).toEqual(['7', '1'])
  expect(page.container.querySelectorAll('style')).toHaveLength(2)
})

test('the accent of a choice tints the ground that its row has', () => {
  const surface = element('surface', 'rect', { props: { __smartTemplateRole: 'surface' }, style: { fill: '#ffffff' } })
  const page = mountHistoryList([{ text: 'Stay', isChoice: true }], {
    props: { accentColor: '#000000' },
    children: [template('history-item', [surface])],
  })
  const drawn = page.find('[data-visual-ui-template-role="surface"] > *')
  // Black over the white of the row's own surface leaves 0.91 of white, a share of 9% for the
  // accent. Another ground would give another number.
  expect(getComputedStyle(drawn).backgroundColor).toBe('color(srgb 0.91 0.91 0.91)')
})

test.each(['dark', 'spring-book'])(
  'a %s template row grows with a long line, and its speaker stays put',
  async (stylePreset) => {
    // Speaker and voice are the same in both, so only the length of the text can change the
    // height.
    const entries = ['short', 'long\n'.repeat(8)].map((text) => ({ name: 'Mio', text, voiceUri: 'voice.wav' }))
    const page = mountHistoryList(entries, { document: { stylePreset } })
    await frames(5)
    const [short, long] = page.rows().map((row) => {
      const { top, height } = row.getBoundingClientRect()
      // A part that is absent gives an empty box at the origin, and the expectations below decide.
      const boxOf = (selector: string) => row.querySelector(selector)?.getBoundingClientRect() ?? new DOMRect()
      const speaker = boxOf('[data-visual-ui-template-role="history-speaker"]')
      const words = boxOf('[data-visual-ui-template-role="history-text"] [data-visual-ui-text-paint]')
      // Measured from the row's own top, since the second row lies lower on the page.
      return { height, speakerTop: speaker.top - top, wordsTop: words.top - top, wordsBottom: words.bottom - top }
    })
    expect(long?.wordsTop).toBeGreaterThan(0)
    // The words have to end inside the row, so it must have grown with them and not let them spill
    // out.
    expect(long?.wordsBottom).toBeLessThan(long?.height ?? 0)
    expect(long?.height).toBeGreaterThan(short?.height ?? 0)
    expect(long?.speakerTop).toBeCloseTo(short?.speakerTop ?? 0)
  },
)
