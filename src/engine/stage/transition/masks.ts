/*
 * Draws the area through which the incoming scene is seen at a given progress. The drawing
 * functions only add shapes to the pen and keep nothing between calls, so the caller clears the
 * pen before and fills it afterwards. The checkerboard and both dissolves share one grid walker
 * and decide per cell what to draw, while the others compute a few shapes from the stage size.
 */
import type { Point, Size } from '@engine/base/coordinates'
import { clamp01 } from '@engine/base/numbers'
import type { ResolvedTransitionOptions } from './options'

/** The part of a vector graphic that masks draw with. */
interface MaskPen {
  rect(x: number, y: number, width: number, height: number): void
  circle(x: number, y: number, radius: number): void
  poly(points: Point[]): void
}

/** Draws what is uncovered at that progress. */
export type DrawMask = (pen: MaskPen, size: Size, progress: number, options: ResolvedTransitionOptions) => void

/** Neighbouring shapes overlap by this much, or hairlines of the old scene would stay between them. */
const SEAM_PX = 0.5
const CHECKERBOARD_COLUMNS = 14
/**
 * Even squares start at 0 and odd ones at 0.42. Growth takes the remaining 0.58 for both, so the
 * odd squares are full exactly at progress 1.
 */
const ODD_SQUARE_DELAY = 0.42
const DISSOLVE_COLUMNS = 32

/**
 * Holds each rank from 0 to 63 once, arranged so that consecutive ranks lie far apart. Cells
 * therefore appear evenly spread instead of in clumps.
 */
const BAYER_8 = [
  [0, 48, 12, 60, 3, 51, 15, 63],
  [32, 16, 44, 28, 35, 19, 47, 31],
  [8, 56, 4, 52, 11, 59, 7, 55],
  [40, 24, 36, 20, 43, 27, 39, 23],
  [2, 50, 14, 62, 1, 49, 13, 61],
  [34, 18, 46, 30, 33, 17, 45, 29],
  [10, 58, 6, 54, 9, 57, 5, 53],
  [42, 26, 38, 22, 41, 25, 37, 21],
]

export const drawWipeMask: DrawMask = (pen, { width, height }, progress, { direction }) => {
  if (direction === 'top-to-bottom') pen.rect(0, 0, width, height * progress)
  else if (direction === 'bottom-to-top') pen.rect(0, height * (1 - progress), width, height * progress)
  else pen.rect(direction === 'right-to-left' ? width * (1 - progress) : 0, 0, width * progress, height)
}

export const drawBlindsMask: DrawMask = (pen, { width, height }, progress, { direction, strips }) => {
  // Horizontal strips are stacked and open downwards, the others stand side by side and open to
  // the right. With 12 strips on a width of 1200 the pitch is 100, and at progress 0.5 each
  // opening is 50.5 wide.
  const pitch = (direction === 'horizontal' ? height : width) / strips
  const opening = pitch * progress + SEAM_PX
  for (let strip = 0; strip < strips; strip++) {
    if (direction === 'horizontal') pen.rect(0, strip * pitch, width, opening)
    else pen.rect(strip * pitch, 0, opening, height)
  }
}

export const drawIrisMask: DrawMask = (pen, { width, height }, progress, options) => {
  const x = width * options.center_x
  const y = height * options.center_y
  // Measured to the farthest corner so that the circle covers the whole stage at progress 1 even
  // when off centre. A centred iris on 800 by 600 ends with a radius of 500.
  const farthestCorner = Math.hypot(Math.max(x, width - x), Math.max(y, height - y))
  pen.circle(x, y, farthestCorner * progress)
}

export const drawBarnDoorMask: DrawMask = (pen, { width, height }, progress, options) => {
  // Offset and size change together, so both edges leave the centre line at once and reach the
  // borders at once. With a width of 1000, center_x 0.25 and progress 0.5, the opening runs from
  // 125 to 625.
  if (options.direction === 'vertical')
    pen.rect(0, height * options.center_y * (1 - progress), width, height * progress)
  else pen.rect(width * options.center_x * (1 - progress), 0, width * progress, height)
}

export const drawDiagonalWipeMask: DrawMask = (pen, { width, height }, progress, { direction }) => {
  if (progress <= 0) return
  if (progress >= 1) return pen.rect(0, 0, width, height)
  const startsRight = direction === 'top-right-to-bottom-left' || direction === 'bottom-right-to-top-left'
  const startsBelow = direction === 'bottom-left-to-top-right' || direction === 'bottom-right-to-top-left'
  // Maps unit coordinates counted from the starting corner to stage pixels, so the same polygons
  // serve all four directions.
  const at = (x: number, y: number) => ({ x: width * (startsRight ? 1 - x : x), y: height * (startsBelow ? 1 - y : y) })
  // The moving edge is the line where x + y equals reach. Up to 1 it cuts off a triangle; beyond
  // that it has passed two corners. At progress 0.75 reach is 1.5, and the edge runs from (1, 0.5)
  // to (0.5, 1).
  const reach = 2 * progress
  if (reach <= 1) pen.poly([at(0, 0), at(reach, 0), at(0, reach)])
  else pen.poly([at(0, 0), at(1, 0), at(1, reach - 1), at(reach - 1, 1), at(0, 1)])
}

export const drawCheckerboardMask: DrawMask = (pen, size, progress) => {
  forEachCell(size, CHECKERBOARD_COLUMNS, (column, row, width, height) => {
    const delay = (column + row) % 2 === 0 ? 0 : ODD_SQUARE_DELAY
    // At progress 0.71 an odd square gives 0.29 / 0.58 = 0.5 and is drawn at half size with an
    // inset of 0.25, while an even one is already clamped to 1.
    const grown = clamp01((progress - delay) / (1 - ODD_SQUARE_DELAY))
    if (grown <= 0) return
    const inset = (1 - grown) / 2
    pen.rect((column + inset) * width, (row + inset) * height, width * grown + SEAM_PX, height * grown + SEAM_PX)
  })
}

/**
 * The added half keeps thresholds between 1/128 and 127/128, so no cell shows at progress 0 and
 * all of them do at 1.
 */
export const drawOrderedDissolveMask = dissolveMask((column, row) => ((BAYER_8[row % 8]?.[column % 8] ?? 0) + 0.5) / 64)

export const drawRandomDissolveMask = dissolveMask(stableCellRandom)

function dissolveMask(thresholdOf: (column: number, row: number) => number): DrawMask {
  return (pen, size, progress) =>
    forEachCell(size, DISSOLVE_COLUMNS, (column, row, width, height) => {
      if (progress < thresholdOf(column, row)) return
      pen.rect(column * width, row * height, width + SEAM_PX, height + SEAM_PX)
    })
}

/** From 0 to 1, and the same on every run. */
function stableCellRandom(column: number, row: number): number {
  // Depends on the cell alone: a value that changed between steps would make cells flicker. Adding
  // 1 keeps column 0 and row 0 from multiplying to zero.
  let hash = Math.imul(column + 1, 73244475) ^ Math.imul(row + 1, 668265261)
  hash = Math.imul(hash ^ (hash >>> 16), 73244475)
  return ((hash ^ (hash >>> 16)) >>> 0) / 0xffffffff
}

function forEachCell(
  { width, height }: Size,
  columns: number,
  visit: (column: number, row: number, cellWidth: number, cellHeight: number) => void,
): void {
  // Picks the row count that makes cells nearly square: 32 columns on 1600 by 900 give 18 rows.
  // The inner maximum prevents division by zero, the outer one keeps at least two rows.
  const rows = Math.max(2, Math.round((columns * height) / Math.max(1, width)))
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) visit(column, row, width / columns, height / rows)
  }
}
