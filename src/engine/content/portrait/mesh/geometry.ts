import type { PortraitPoint } from '@engine/types/portrait'

/** Tolerance of the polygon and triangle tests, in mesh-local units. */
export const EPSILON = 1e-9

export const ORIGIN: Readonly<PortraitPoint> = Object.freeze({ x: 0, y: 0 })

export type Triple = [number, number, number]

export function smoothStep(t: number): number {
  return t * t * t * (t * (6 * t - 15) + 10)
}

export function cross(a: PortraitPoint, b: PortraitPoint, c: PortraitPoint): number {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x)
}

/** The point at an index that may run over either end of the ring. */
export function ringPoint(ring: readonly PortraitPoint[], index: number): PortraitPoint {
  return ring.at(index % ring.length) ?? ORIGIN
}

/** How sharply a ring turns at a point; 0 where it runs straight on. */
export function turnAt(ring: readonly PortraitPoint[], index: number): number {
  return cross(ringPoint(ring, index - 1), ringPoint(ring, index), ringPoint(ring, index + 1))
}

/** The weights of a, b and c that give the point; undefined when it lies outside or the triangle is flat. */
export function weightsInTriangle(
  point: PortraitPoint,
  a: PortraitPoint,
  b: PortraitPoint,
  c: PortraitPoint,
): Triple | undefined {
  const doubleArea = cross(a, b, c)
  if (Math.abs(doubleArea) <= EPSILON) return undefined
  const u = cross(a, point, c) / doubleArea
  const v = cross(a, b, point) / doubleArea
  return Math.min(1 - u - v, u, v) >= -EPSILON ? [1 - u - v, u, v] : undefined
}

/** Into 0..360, leaving an angle that is already there untouched by rounding. */
export function wrapDegrees(angle: number): number {
  return angle >= 0 && angle < 360 ? angle : ((angle % 360) + 360) % 360
}
