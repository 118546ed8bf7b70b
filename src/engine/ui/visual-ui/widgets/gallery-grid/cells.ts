import { clamp } from '@engine/base/numbers'
import { type GalleryEntry, LOCKED_ENTRY_TITLE } from '@engine/content/gallery/entry'
import { readLooseNumber, readStrictNumber } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIProps } from '@engine/types/visual-ui'

const DEFAULT_ROWS = 2
const MAX_ROWS = 6
const MAX_GAP_PX = 120
const MAX_TOTAL_ITEMS = 999

export interface GalleryGridShape {
  cols: number
  rows: number
  /** The author's gap, from which `columnGap` and `rowGap` follow unless they are set. */
  gap: number
  columnGap: number
  rowGap: number
  /** All cells stand in one scrolling grid instead of on pages. */
  scrollMode: boolean
}

interface ShapeDefaults {
  look: PageLook
  defaultCols: number
  maxCols: number
  defaultGap: number
  maxGap?: number
}

export function readGalleryGridShape(props: VisualUIProps, defaults: ShapeDefaults): GalleryGridShape {
  const { look, defaultCols, maxCols, defaultGap, maxGap = Infinity } = defaults
  const gap = readLooseNumber(props.gap ?? defaultGap, defaultGap, 0, maxGap)
  return {
    cols: readCount(props.cols, defaultCols, maxCols),
    rows: readCount(props.rows, DEFAULT_ROWS, MAX_ROWS),
    gap,
    columnGap: readStrictNumber(props.columnGap, gap + look.gallery.extraColumnGapPx, 0, MAX_GAP_PX),
    rowGap: readStrictNumber(props.rowGap, gap, 0, MAX_GAP_PX),
    scrollMode: props.navigationMode === 'scroll',
  }
}

export function readCount(value: unknown, fallback: number, max: number): number {
  return Math.floor(clamp(readLooseNumber(value, 0) || fallback, 1, max))
}

/** The number of cells that a gallery shows at least. */
export function readTotalItems(props: VisualUIProps): number {
  return Math.trunc(readStrictNumber(props.totalItems, 0, 0, MAX_TOTAL_ITEMS))
}

/** Adds locked cells up to `totalItems`. Each is named `idPrefix` and its index. */
export function fillWithLockedCells(
  cells: readonly GalleryEntry[],
  totalItems: number,
  idPrefix: string,
): readonly GalleryEntry[] {
  const missing = Math.max(0, totalItems - cells.length)
  if (missing === 0) return cells
  const locked = Array.from({ length: missing }, (_, position) => ({
    entryId: `${idPrefix}${cells.length + position}`,
    title: LOCKED_ENTRY_TITLE,
    __visualUILocked: true,
  }))
  return [...cells, ...locked]
}

/** The cells that a gallery shows at one time. */
export interface GalleryPageOfCells {
  /** From 0. */
  page: number
  totalPages: number
  visible: readonly GalleryEntry[]
  /** The index of the first visible cell among all cells. */
  firstIndex: number
  cellCount: number
}

/** `wantedPage` may lie beyond the last page, which is shown then. */
export function galleryPageOfCells(
  cells: readonly GalleryEntry[],
  { cols, rows, scrollMode }: GalleryGridShape,
  wantedPage: number,
): GalleryPageOfCells {
  const pageSize = cols * rows
  const totalPages = Math.max(1, Math.ceil(cells.length / pageSize))
  const page = Math.min(wantedPage, totalPages - 1)
  const cellCount = cells.length
  if (scrollMode) return { page, totalPages, visible: cells, firstIndex: 0, cellCount }
  const firstIndex = page * pageSize
  return { page, totalPages, visible: cells.slice(firstIndex, firstIndex + pageSize), firstIndex, cellCount }
}
