import { isFiniteNumber, isPositive } from '@engine/base/numbers'
import type { PortraitCrop, PortraitRect } from '@engine/types/portrait'
import { readRecord, readStrictNumber } from '../read'

export const MAX_PORTRAIT_CANVAS_SIDE = 16384

export type PortraitSize = Pick<PortraitRect, 'width' | 'height'>

export function readPortraitSize(
  raw: { width?: unknown; height?: unknown },
  maxSide = MAX_PORTRAIT_CANVAS_SIDE,
): PortraitSize {
  return {
    width: readStrictNumber(raw.width, 1024, 1, maxSide),
    height: readStrictNumber(raw.height, 1536, 1, maxSide),
  }
}

/** Returns undefined for a crop that lacks a number or has no area, so that the whole picture shows. */
export function readPortraitCrop(value: unknown): PortraitCrop | undefined {
  const { x, y, w, h } = readRecord(value)
  return isFiniteNumber(x) && isFiniteNumber(y) && isPositive(w) && isPositive(h) ? { x, y, w, h } : undefined
}

/** What the rectangle leaves out is taken from the whole picture. */
export function readPortraitRect(value: unknown, picture: PortraitSize): PortraitRect {
  const raw = readRecord(value)
  return {
    x: readStrictNumber(raw.x, 0),
    y: readStrictNumber(raw.y, 0),
    width: readStrictNumber(raw.width, picture.width, 1),
    height: readStrictNumber(raw.height, picture.height, 1),
  }
}
