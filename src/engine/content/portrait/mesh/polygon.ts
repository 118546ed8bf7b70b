/*
 * Decides whether an outline can serve as a mesh polygon and cuts outlines into triangles.
 * Validation goes from cheap to costly: the number of points, their coordinates, the area, then
 * each corner and each pair of edges. Triangulation returns triples of indices into the given
 * points, and both parts share the signed area and the tolerance of the geometry helpers.
 */
import { isFiniteNumber } from '@engine/base/numbers'
import type { PortraitPoint } from '@engine/types/portrait'
import { readRecord } from '../../read'
import { cross, EPSILON, ringPoint, type Triple, weightsInTriangle } from './geometry'

const MAX_POLYGON_POINTS = 64
const MIN_POLYGON_AREA = 1e-6

/** True for a simple outline inside the unit square: one that neither touches nor crosses itself. */
export function validatePortraitMeshPolygon(points: unknown): points is PortraitPoint[] {
  if (!Array.isArray(points) || points.length < 3 || points.length > MAX_POLYGON_POINTS) return false
  if (!points.every(isUnitPoint) || Math.abs(signedArea(points)) < MIN_POLYGON_AREA) return false
  return points.every((_, index) => isProperCorner(points, index) && !meetsLaterEdge(points, index))
}

function isUnitPoint(value: unknown): value is PortraitPoint {
  const { x, y } = readRecord(value)
  return [x, y].every((coordinate) => isFiniteNumber(coordinate) && coordinate >= 0 && coordinate <= 1)
}

/**
 * Positive when the ring runs (0, 0), (1, 0), (1, 1), (0, 1), negative the other way round.
 */
function signedArea(ring: readonly PortraitPoint[]): number {
  const doubleArea = ring.reduce((sum, point, index) => {
    const next = ringPoint(ring, index + 1)
    return sum + point.x * next.y - next.x * point.y
  }, 0)
  return doubleArea / 2
}

function isProperCorner(ring: readonly PortraitPoint[], index: number): boolean {
  const before = ringPoint(ring, index - 1)
  const point = ringPoint(ring, index)
  const after = ringPoint(ring, index + 1)
  if (Math.hypot(after.x - point.x, after.y - point.y) < EPSILON) return false
  // A positive dot product means the edges leave the point less than 90 degrees apart. With no
  // turn either, the outline runs back over itself; a point on a straight run has a negative
  // product and passes.
  const doublesBack = (before.x - point.x) * (after.x - point.x) + (before.y - point.y) * (after.y - point.y) > 0
  return !doublesBack || Math.abs(cross(before, point, after)) > EPSILON
}

function meetsLaterEdge(ring: readonly PortraitPoint[], index: number): boolean {
  // Adjacent edges share a point and would always meet, so they are left to isProperCorner. Edge 0
  // also adjoins the last edge: in a ring of 5 it is compared with edges 2 and 3 only.
  const firstNeighbour = index === 0 ? ring.length - 1 : ring.length
  const start = ringPoint(ring, index)
  const end = ringPoint(ring, index + 1)
  for (let other = index + 2; other < firstNeighbour; other++) {
    if (segmentsMeet(start, end, ringPoint(ring, other), ringPoint(ring, other + 1))) return true
  }
  return false
}

function segmentsMeet(a: PortraitPoint, b: PortraitPoint, c: PortraitPoint, d: PortraitPoint): boolean {
  const crosses = cross(a, b, c) * cross(a, b, d) < -(EPSILON ** 2) && cross(c, d, a) * cross(c, d, b) < -(EPSILON ** 2)
  return crosses || liesOn(c, a, b) || liesOn(d, a, b) || liesOn(a, c, d) || liesOn(b, c, d)
}

function liesOn(point: PortraitPoint, a: PortraitPoint, b: PortraitPoint): boolean {
  const isBetween = (axis: 'x' | 'y') =>
    point[axis] >= Math.min(a[axis], b[axis]) - EPSILON && point[axis] <= Math.max(a[axis], b[axis]) + EPSILON
  return Math.abs(cross(a, b, point)) <= EPSILON && isBetween('x') && isBetween('y')
}

/** Ear clipping; no triangles when it gets stuck. Authored offsets depend on the order of the result. */
export function triangulate(points: readonly PortraitPoint[]): Triple[] {
  const ring = [...points.keys()]
  // The ear test takes a positive cross product as convex, which holds only for a ring of positive
  // area.
  if (signedArea(points) < 0) ring.reverse()
  const cornerAt = (position: number): Triple => [
    ring.at(position - 1) ?? 0,
    ring[position] ?? 0,
    ring[(position + 1) % ring.length] ?? 0,
  ]
  const isEar = (corner: Triple) => {
    const [a, b, c] = [ringPoint(points, corner[0]), ringPoint(points, corner[1]), ringPoint(points, corner[2])]
    if (cross(a, b, c) <= EPSILON) return false
    return ring.every((index) => corner.includes(index) || !weightsInTriangle(ringPoint(points, index), a, b, c))
  }

  const triangles: Triple[] = []
  while (ring.length > 3) {
    // The first ear is taken each time, which fixes the order of the triangles; another choice
    // would change the result.
    const ear = ring.findIndex((_, position) => isEar(cornerAt(position)))
    if (ear < 0) return []
    // The corner is read before the splice, which shifts the ring's positions.
    triangles.push(cornerAt(ear))
    ring.splice(ear, 1)
  }
  // The three indices left, in ring order. A unit square of positive area gives [3, 0, 1] and then
  // [1, 2, 3].
  return [...triangles, cornerAt(1)]
}
