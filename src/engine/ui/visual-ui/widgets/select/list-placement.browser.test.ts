/*
 * Opens selects at different places on a small page and checks on which side the list appears and
 * whether its last row can really be pressed. A further test makes sure that focusing a far
 * control leaves the page where it is.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'

const select = (y: number, count: number, fields = {}) =>
  element('s', 'select', {
    rect: { x: 0, y, w: 200, h: 40 },
    props: { options: Array.from({ length: count }, (_, index) => `row ${index}`) },
    ...fields,
  })

/**
 * Asks the browser what lies topmost at the row's centre, so a row that is covered, clipped or
 * outside the window fails.
 */
function isUnderPointer(row: HTMLElement): boolean {
  const { x, y, width, height } = row.getBoundingClientRect()
  return row.contains(document.elementFromPoint(x + width / 2, y + height / 2))
}

/**
 * The rectangle follows the select and starts at y 40, just where the trigger ends, so it would
 * cover the list if the list were not lifted.
 */
const group = element('g', 'group', {
  rect: { x: 0, y: 0, w: 400, h: 200 },
  children: [select(0, 2, { style: { opacity: 90 } }), element('r', 'rect', { rect: { x: 0, y: 40, w: 400, h: 160 } })],
})

test.each([
  ['with room below', select(60, 2), 'below'],
  ['at the bottom of the page', select(150, 3), 'above'],
  ['longer than the page', select(10, 12), 'below'],
  ['before another child of its group', group, 'below'],
])('the last row of a list %s can be seen and pressed', async (_, el, side) => {
  const { root, find } = mountTestPage([el], { size: { width: 200, height: 100 } })
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')
  await userEvent.click(find('[role=combobox]'))
  // Highlights the last row, which also scrolls it into view in the list of 12.
  await userEvent.keyboard('{End}')

  const top = (selector: string) => find(selector).getBoundingClientRect().top
  expect(top('[role=listbox]') > top('[role=combobox]') ? 'below' : 'above').toBe(side)
  expect(isUnderPointer(find('[role=option]:last-child'))).toBe(true)
})

test('the focus on a control beyond the edge does not move the page', async () => {
  const { root, find } = mountTestPage([select(400, 2)])
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')
  // Focusing normally scrolls an element into view, and this one starts at y 400.
  find('[role=combobox]').focus()
  expect(root.scrollTop).toBe(0)
})
