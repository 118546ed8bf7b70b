import { clamp01 } from '@engine/base/numbers'
import { ringPoint, turnAt } from './geometry'
import type { PortraitMeshTopology } from './topology'

/** A straight run of a mesh's boundary, in pixels of the mesh rectangle. */
export interface ContourEdge {
  x: number
  y: number
  dx: number
  dy: number
  /** The evenly spaced mesh points along it, both ends included. */
  indices: number[]
}

export function prepareContour(
  { points, boundary }: PortraitMeshTopology,
  width: number,
  height: number,
): ContourEdge[] {
  const ring = boundary.map((index) => ringPoint(points, index))
  const corners = [...ring.keys()].filter((position) => Math.abs(turnAt(ring, position)) > 1e-12)
  const twiceRound = [...boundary, ...boundary]
  return corners.map((position, order) => {
    const nextPosition = corners[order + 1] ?? (corners[0] ?? 0) + ring.length
    const start = ringPoint(ring, position)
    const end = ringPoint(ring, nextPosition)
    return {
      x: start.x * width,
      y: start.y * height,
      dx: (end.x - start.x) * width,
      dy: (end.y - start.y) * height,
      indices: twiceRound.slice(position, nextPosition + 1),
    }
  })
}

/** Where on the edge the point is nearest, from 0 at its start to 1 at its end. */
export function nearestParameter(edge: ContourEdge, x: number, y: number): number {
  const lengthSquared = edge.dx * edge.dx + edge.dy * edge.dy
  return lengthSquared > 0 ? clamp01(((x - edge.x) * edge.dx + (y - edge.y) * edge.dy) / lengthSquared) : 0
}

export function distanceToEdge(edge: ContourEdge, x: number, y: number): number {
  const along = nearestParameter(edge, x, y)
  const offsetX = x - edge.x - edge.dx * along
  const offsetY = y - edge.y - edge.dy * along
  return Math.sqrt(offsetX * offsetX + offsetY * offsetY)
}
