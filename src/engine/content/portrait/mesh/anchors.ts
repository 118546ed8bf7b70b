/*
 * Answers, for a point in mesh-local units, which mesh points it follows, with what weights, and
 * how many pixels it lies from the mesh. A grid is answered by arithmetic on the cell; a shape
 * searches its triangles first and falls back to the contour when none holds the point. Both
 * factories do their setup once and return a closure, with width and height giving the mesh
 * rectangle in pixels.
 */
import { clamp, clamp01 } from '@engine/base/numbers'
import type { PortraitMeshLayer, PortraitPoint } from '@engine/types/portrait'
import { type ContourEdge, distanceToEdge, nearestParameter } from './contour'
import { EPSILON, ringPoint, smoothStep, type Triple, weightsInTriangle } from './geometry'
import type { PortraitMeshTopology } from './topology'

/** The mesh points that a picture point follows. */
interface MeshAnchors {
  indices: readonly number[]
  weights: readonly number[]
  /** From the mesh, in pixels; 0 inside it. */
  distance: number
}

/** Takes a point in mesh-local units. */
type AnchorFinder = (point: PortraitPoint) => MeshAnchors

const TRIANGLE_BINS = 16

export function createGridAnchorFinder(
  { columns, rows }: PortraitMeshLayer,
  width: number,
  height: number,
): AnchorFinder {
  return ({ x, y }) => {
    const gridX = clamp01(x) * (columns - 1)
    const gridY = clamp01(y) * (rows - 1)
    // At x = 1 with 5 columns gridX is 4, so the cap gives column 3 and a full step right; column
    // 4 would make corner + 1 spill into the next row.
    const column = Math.min(columns - 2, Math.floor(gridX))
    const row = Math.min(rows - 2, Math.floor(gridY))
    // The ease has no slope at either end, so the motion does not kink at grid lines, and the four
    // weights still add up to 1.
    const right = smoothStep(gridX - column)
    const down = smoothStep(gridY - row)
    const corner = row * columns + column
    const outsideX = Math.max(-x, 0, x - 1) * width
    const outsideY = Math.max(-y, 0, y - 1) * height
    return {
      indices: [corner, corner + 1, corner + columns, corner + columns + 1],
      weights: [(1 - right) * (1 - down), right * (1 - down), (1 - right) * down, right * down],
      distance: Math.sqrt(outsideX * outsideX + outsideY * outsideY),
    }
  }
}

export function createShapeAnchorFinder(
  topology: PortraitMeshTopology,
  contour: readonly ContourEdge[],
  width: number,
  height: number,
): AnchorFinder {
  const bins = triangleLookup(topology)
  const corner = (index: number) => ringPoint(topology.points, index)
  return (point) => {
    // binOf clamps, so without this check a far point would search a border bin in vain.
    const isInRectangle = Math.min(point.x, point.y) >= -EPSILON && Math.max(point.x, point.y) <= 1 + EPSILON
    const candidates = isInRectangle ? bins[binOf(point.y) * TRIANGLE_BINS + binOf(point.x)] : undefined
    for (const indices of candidates ?? []) {
      const weights = weightsInTriangle(point, corner(indices[0]), corner(indices[1]), corner(indices[2]))
      if (weights) return { indices, weights, distance: 0 }
    }
    return boundaryAnchors(contour, point.x * width, point.y * height)
  }
}

function binOf(coordinate: number): number {
  return clamp(Math.floor(TRIANGLE_BINS * coordinate), 0, TRIANGLE_BINS - 1)
}

function triangleLookup({ points, triangles }: PortraitMeshTopology): Triple[][] {
  const bins = Array.from({ length: TRIANGLE_BINS ** 2 }, (): Triple[] => [])
  for (const triangle of triangles) {
    const span = (axis: 'x' | 'y') => {
      const coordinates = triangle.map((index) => ringPoint(points, index)[axis])
      // Widened to match the tolerance of the triangle test: a side at x = 0.5 is also listed in
      // bin 7, where a point just short of 0.5 looks.
      return { first: binOf(Math.min(...coordinates) - EPSILON), last: binOf(Math.max(...coordinates) + EPSILON) }
    }
    const columns = span('x')
    const rows = span('y')
    for (let row = rows.first; row <= rows.last; row++) {
      for (let column = columns.first; column <= columns.last; column++)
        bins[row * TRIANGLE_BINS + column]?.push(triangle)
    }
  }
  return bins
}

/** The two boundary points on either side of the nearest point of the contour. */
function boundaryAnchors(contour: readonly ContourEdge[], x: number, y: number): MeshAnchors {
  let nearest: ContourEdge | undefined
  let distance = Infinity
  for (const edge of contour) {
    const candidate = distanceToEdge(edge, x, y)
    if (candidate >= distance) continue
    nearest = edge
    distance = candidate
  }
  if (!nearest) return { indices: [], weights: [], distance: 0 }
  const position = nearestParameter(nearest, x, y) * (nearest.indices.length - 1)
  // With 5 indices and parameter 0.6 the position is 2.4, so entries 2 and 3 get 0.6 and 0.4; at
  // parameter 1 the cap still leaves a pair, weighted 0 and 1.
  const first = Math.min(nearest.indices.length - 2, Math.floor(position))
  const onward = position - first
  return { indices: nearest.indices.slice(first, first + 2), weights: [1 - onward, onward], distance }
}
