/*
 * Pins how loose author props become a grid shape, and how that shape divides cells into pages.
 * The page tests feed the results of `readGalleryGridShape` and `fillWithLockedCells` into
 * `galleryPageOfCells`, as the gallery does.
 */
import { PAGE_LOOKS } from '@engine/themes/data/page-looks'
import { describe, expect, test } from 'vitest'
import { fillWithLockedCells, galleryPageOfCells, readGalleryGridShape } from './cells'

const DEFAULTS = { look: PAGE_LOOKS.dark, defaultCols: 4, maxCols: 8, defaultGap: 20, maxGap: 120 } as const

// A column count of "0" takes the default 4, whereas −3 rows are raised to 1. `gap` accepts loose
// values, so "" counts as 0, but `columnGap` does not: "8" is passed over for the gap of 120. A
// null gap means unset.
test.each([
  [{}, { cols: 4, rows: 2, gap: 20, columnGap: 20, rowGap: 20 }],
  [
    { cols: '0', rows: -3, gap: 500, columnGap: '8' },
    { cols: 4, rows: 1, gap: 120, columnGap: 120 },
  ],
  [
    { cols: 20, rows: 'x', gap: '', rowGap: 6 },
    { cols: 8, rows: 2, gap: 0, rowGap: 6 },
  ],
  [
    { cols: 2.5, gap: null },
    { cols: 2, gap: 20 },
  ],
])('the shape of %j', (props, expected) => {
  expect(readGalleryGridShape(props, DEFAULTS)).toMatchObject(expected)
})

test('spring-book cards stand two pixels further apart, unless the author gave the gap', () => {
  const read = (props: object) => readGalleryGridShape({ ...props }, { ...DEFAULTS, look: PAGE_LOOKS['spring-book'] })
  // 20 from the default gap plus 2 from the look makes 22; an explicit 9 gets nothing added.
  expect([read({}).columnGap, read({ columnGap: 9 }).columnGap]).toEqual([22, 9])
})

describe('pages', () => {
  // Gives a, b, locked-2, locked-3 and locked-4. At 2 cells a page that is 3 pages, the last
  // starting at index 4 with a single cell.
  const cells = fillWithLockedCells([{ entryId: 'a' }, { entryId: 'b' }], 5, 'locked-')
  const shape = readGalleryGridShape({ cols: 2, rows: 1 }, DEFAULTS)

  test('a page beyond the last shows the last', () => {
    const { page, totalPages, firstIndex, visible } = galleryPageOfCells(cells, shape, 7)
    expect([page, totalPages, firstIndex]).toEqual([2, 3, 4])
    expect(visible).toEqual([{ entryId: 'locked-4', title: '???', __visualUILocked: true }])
  })

  test('a scrolling grid shows every cell, and no cells make one page', () => {
    expect(galleryPageOfCells(cells, { ...shape, scrollMode: true }, 1)).toMatchObject({
      firstIndex: 0,
      visible: cells,
    })
    expect(galleryPageOfCells([], shape, 0)).toMatchObject({ page: 0, totalPages: 1 })
  })
})
