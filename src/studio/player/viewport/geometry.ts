/*
 * Box arithmetic shared by the viewport code, which returns new boxes and leaves its arguments as
 * they are.
 */
import type { Point, Size } from '@engine/base/coordinates'

/** In page pixels. A `DOMRect` is one. */
export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

export function boxAt({ x, y }: Point, { width, height }: Size): Box {
  return { left: x, top: y, right: x + width, bottom: y + height }
}

export function hasArea({ left, top, right, bottom }: Box): boolean {
  return right > left && bottom > top
}

/**
 * Sharing an edge is not enough: a box that ends at 400 does not meet one that starts there.
 */
export function intersects(a: Box, b: Box): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom
}

/**
 * Needs at least one box, since the minimum of nothing is Infinity and the maximum is -Infinity.
 */
export function enclosing(boxes: readonly Box[]): Box {
  return {
    left: Math.min(...boxes.map(({ left }) => left)),
    top: Math.min(...boxes.map(({ top }) => top)),
    right: Math.max(...boxes.map(({ right }) => right)),
    bottom: Math.max(...boxes.map(({ bottom }) => bottom)),
  }
}

export function shifted({ left, top, right, bottom }: Box, x: number, y: number): Box {
  return { left: left + x, top: top + y, right: right + x, bottom: bottom + y }
}
