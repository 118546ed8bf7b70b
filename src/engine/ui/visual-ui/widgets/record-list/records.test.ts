/*
 * Checks the page arithmetic and field reading of record lists at their edges.
 */
import { expect, test } from 'vitest'
import { computeDataListPages, pickImageField, pickTextField, safePageIndex } from './records'

// Seven items at 3 × 2 per page need ceil(7 / 6) = 2 pages. A grid of no columns still counts as
// one cell per page.
test.each([
  [0, 3, 2, 1],
  [6, 3, 2, 1],
  [7, 3, 2, 2],
  [3, 0, 2, 3],
])('%i items in %i by %i cells fill %i pages', (count, cols, rows, pages) => {
  expect(computeDataListPages(count, cols, rows)).toBe(pages)
})

test('a page that is gone gives way to the nearest one', () => {
  expect([safePageIndex(5, 3), safePageIndex(-1, 3), safePageIndex(2, 0)]).toEqual([2, 0, 0])
})

test.each([
  [0, '0', ''],
  ['', '', ''],
  ['a', 'a', 'a'],
  [true, '', ''],
  [Number.NaN, '', ''],
])('a field of %j reads as text %j and as picture %j', (value, text, image) => {
  expect([pickTextField({ value }, 'value'), pickImageField({ value }, 'value')]).toEqual([text, image])
  // An inherited property such as `constructor` is not a field of the record.
  expect(pickTextField({ '': 'x' }, '') + pickTextField({}, 'constructor')).toBe('')
})
