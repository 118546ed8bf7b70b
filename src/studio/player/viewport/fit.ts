import type { Point } from '@engine/base/coordinates'
import { type Box, hasArea } from './geometry'

const MARGIN_PX = 8

/** The shift that brings a span inside a range. Of a span that is too long, the start is shown. */
function fitOffset(start: number, end: number, low: number, high: number): number {
  if (end - start > high - low || start < low) return low - start
  return end > high ? high - end : 0
}

/** Where a field can be seen: the visible area, or its parts around a keyboard that lies over it. */
export function clearRegions(visible: Box, keyboard?: Box): Box[] {
  const margin = Math.min(MARGIN_PX, (visible.right - visible.left) / 4, (visible.bottom - visible.top) / 4)
  const safe = {
    left: visible.left + margin,
    top: visible.top + margin,
    right: visible.right - margin,
    bottom: visible.bottom - margin,
  }
  if (!keyboard) return [safe]
  return [
    { ...safe, bottom: Math.min(safe.bottom, keyboard.top - margin) },
    { ...safe, top: Math.max(safe.top, keyboard.bottom + margin) },
    { ...safe, right: Math.min(safe.right, keyboard.left - margin) },
    { ...safe, left: Math.max(safe.left, keyboard.right + margin) },
  ].filter(hasArea)
}

/** The shortest shift that puts the box into one of the regions, or undefined when it fits into none. */
export function shortestShift(box: Box, regions: readonly Box[]): Point | undefined {
  let best: Point | undefined
  for (const { left, top, right, bottom } of regions) {
    if (box.right - box.left > right - left || box.bottom - box.top > bottom - top) continue
    const x = fitOffset(box.left, box.right, left, right)
    const y = fitOffset(box.top, box.bottom, top, bottom)
    if (!best || Math.hypot(x, y) < Math.hypot(best.x, best.y)) best = { x, y }
  }
  return best
}
