/*
 * Mounts the finished choice page in a browser with one long choice and measures the result: the
 * text must wrap, stay inside its strip and end before the ribbon.
 */
import { mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { createFinishedPages } from '../theme-design'
import { campusNotes } from './campus-notes'

test.each([
  ['two lines', '留在车站，等明天早上的第一班车，再去看海'],
  ['more lines', '留在车站，等明天早上的第一班车，再一路坐到终点，去看听说过很多次的海'],
  ['many lines', '留在车站，等明天早上的第一班车，再一路坐到终点，去看听说过很多次的海，'.repeat(3)],
])('a choice of %s stays whole on its strip of paper, beside the ribbon', async (_, choice) => {
  const choices = [{ originalIndex: 0, text: choice, enabled: true }]
  // Each element gets a new outer object, but nested rects, styles and props are still shared with
  // the finished page.
  const elements = createFinishedPages(campusNotes)
    .getDocument('choice-dialog')
    .elements.map((element) => ({ ...element }))
  const { root, find } = mountTestPage(elements, { services: { invocationProps: { choices } } })
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')

  const text = find('[data-visual-ui-choice-text-paint="text"]')
  // One line of 43 px letters at line height 1.35 is about 58 px high, so more than 60 means that
  // the text wrapped.
  expect(text.offsetHeight).toBeGreaterThan(60)
  // Letters reach out of tight lines a little. A line that is left out counts for more.
  expect(text.scrollHeight).toBeLessThan(text.clientHeight + 10)
  expect(text.offsetHeight).toBeLessThanOrEqual(find('.vui-choice-text').clientHeight)

  const paper = find('.vui-choice-item-surface').getBoundingClientRect()
  expect(text.getBoundingClientRect().bottom).toBeLessThanOrEqual(paper.bottom)

  const option = find('[data-choice-index="0"]')
  // The list's CSS draws the ribbon on raised options only, so these lengths are numbers only
  // while this option is raised.
  const { right, width } = getComputedStyle(option, '::after')
  const box = option.getBoundingClientRect()
  // Client rects include transforms and offsetWidth does not. The share of the width turns the
  // text's end into layout pixels, the unit of the ribbon's lengths.
  const textEnd = ((text.getBoundingClientRect().right - box.left) / box.width) * option.offsetWidth
  expect(textEnd).toBeLessThanOrEqual(option.offsetWidth - Number.parseFloat(right) - Number.parseFloat(width))
})
