/*
 * Builds the points, triangles, edges and boundary of a portrait mesh from its outline. Without a
 * shape the mesh is a regular grid; otherwise the shape is cut into coarse triangles, each of
 * which is subdivided by `detail`. Results are shared between meshes with the same key, so callers
 * receive the same object and must not modify it.
 */
import type { PortraitMeshLayer, PortraitMeshShape, PortraitPoint } from '@engine/types/portrait'
import { distinctBy } from '../../members'
import { ringPoint, type Triple } from './geometry'
import { triangulate } from './polygon'

/** Keyframes store their offsets in the order of `points`, so that order must never change. */
export interface PortraitMeshTopology {
  /** In mesh-local units. */
  points: PortraitPoint[]
  triangles: Triple[]
  /**
   * Pairs of point indices with the smaller first. A grid leaves out the diagonals of its cells,
   * while a shaped mesh lists every triangle side.
   */
  edges: [number, number][]
  /** The ring of points around the mesh. */
  boundary: number[]
}

type MeshOutline = Pick<PortraitMeshLayer, 'shape' | 'columns' | 'rows' | 'rect' | 'width' | 'height'>

const MAX_SHARED_TOPOLOGIES = 96
const CENTRE: PortraitPoint = { x: 0.5, y: 0.5 }
/** Points that agree to ten decimals are one point. */
const POINT_KEY_SCALE = 1e10

const sharedTopologies = new Map<string, PortraitMeshTopology>()

export function portraitMeshTopology({ shape, columns, rows, rect, width, height }: MeshOutline): PortraitMeshTopology {
  // Grid points are fractions of the rectangle, so its position and size do not belong in the key.
  if (!shape) return shareTopology(`rect:${columns}:${rows}`, () => rectangularTopology(columns, rows))
  const radii = shape.type === 'circle' ? circleRadii(rect.width * width, rect.height * height) : { x: 0.5, y: 0.5 }
  return shareTopology(JSON.stringify([shape, radii]), () => shapedTopology(shape, shapeBoundary(shape, radii)))
}

function shareTopology(key: string, build: () => PortraitMeshTopology): PortraitMeshTopology {
  const known = sharedTopologies.get(key)
  if (known) return known
  // A map lists its keys in insertion order and a hit does not move an entry, so the topology
  // built first is dropped first, however often it is used.
  const [oldest] = sharedTopologies.keys()
  if (oldest && sharedTopologies.size >= MAX_SHARED_TOPOLOGIES) sharedTopologies.delete(oldest)
  const topology = build()
  sharedTopologies.set(key, topology)
  return topology
}

function rectangularTopology(columns: number, rows: number): PortraitMeshTopology {
  const topology: PortraitMeshTopology = { points: [], triangles: [], edges: [], boundary: [] }
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const index = row * columns + column
      const below = index + columns
      const hasRight = column < columns - 1
      const hasBelow = row < rows - 1
      // Needs at least two columns and two rows, as the record reader ensures; a single one would
      // divide by zero.
      topology.points.push({ x: column / (columns - 1), y: row / (rows - 1) })
      if (hasRight) topology.edges.push([index, index + 1])
      if (hasBelow) topology.edges.push([index, below])
      // Each cell is split from its top left to its bottom right corner. With 4 columns, the cell
      // at index 6 gives [6, 7, 11] and [6, 11, 10].
      if (hasRight && hasBelow) topology.triangles.push([index, index + 1, below + 1], [index, below + 1, below])
    }
  }
  // The four loops walk clockwise from the top left and take each corner once: a 3 by 3 grid gives
  // 0, 1, 2, 5, 8, 7, 6, 3.
  for (let column = 0; column < columns; column++) topology.boundary.push(column)
  for (let row = 1; row < rows; row++) topology.boundary.push(row * columns + columns - 1)
  for (let column = columns - 2; column >= 0; column--) topology.boundary.push((rows - 1) * columns + column)
  for (let row = rows - 2; row >= 1; row--) topology.boundary.push(row * columns)
  return topology
}

/** A circle is round in pixels and touches the rectangle's nearer sides. */
function circleRadii(pixelWidth: number, pixelHeight: number): PortraitPoint {
  // In a rectangle of 300 by 200 pixels the diameter is 200, which gives radii of 0.33 across and
  // 0.5 down in mesh-local units.
  const diameter = Math.min(pixelWidth, pixelHeight)
  return { x: diameter / pixelWidth / 2, y: diameter / pixelHeight / 2 }
}

function shapeBoundary(shape: PortraitMeshShape, radii: PortraitPoint): PortraitPoint[] {
  if (shape.type === 'custom') return shape.points
  const count = shape.type === 'polygon' ? shape.sides : 12 + 4 * shape.detail
  return Array.from({ length: count }, (_, index) => {
    const angle = -Math.PI / 2 + (2 * Math.PI * index) / count
    return { x: 0.5 + Math.cos(angle) * radii.x, y: 0.5 + Math.sin(angle) * radii.y }
  })
}

function coarseTriangles(shape: PortraitMeshShape, outline: PortraitPoint[]) {
  const corner = (index: number) => ringPoint(outline, index)
  // A custom outline may be hollow, so that lines from the centre would leave it; it is
  // triangulated instead. Other shapes are a fan around the centre.
  return shape.type === 'custom'
    ? triangulate(outline).map(([a, b, c]) => [corner(a), corner(b), corner(c)] as const)
    : outline.map((point, index) => [CENTRE, point, corner(index + 1)] as const)
}

function shapedTopology(shape: PortraitMeshShape, outline: PortraitPoint[]): PortraitMeshTopology {
  const { detail } = shape
  const points: PortraitPoint[] = []
  const indexByKey = new Map<string, number>()
  const register = (x: number, y: number): number => {
    // Neighbouring triangles reach a shared point by different sums that may differ in the last
    // digits. Rounding gives both the same key, so the mesh does not split along the seam.
    const key = `${Math.round(x * POINT_KEY_SCALE)}:${Math.round(y * POINT_KEY_SCALE)}`
    const index = indexByKey.get(key) ?? points.push({ x, y }) - 1
    indexByKey.set(key, index)
    return index
  }

  // The boundary is registered before the triangles, so its points get the lowest indices.
  // Swapping the two steps would renumber points and attach stored offsets to the wrong ones. Each
  // side omits its end, which is the start of the next side.
  const boundary = outline.flatMap((from, index) => {
    const to = ringPoint(outline, index + 1)
    return Array.from({ length: detail }, (_, step) =>
      register(from.x + ((to.x - from.x) * step) / detail, from.y + ((to.y - from.y) * step) / detail),
    )
  })

  const triangles: Triple[] = []
  for (const [a, b, c] of coarseTriangles(shape, outline)) {
    const at = (towardB: number, towardC: number) =>
      register(
        a.x + ((b.x - a.x) * towardB) / detail + ((c.x - a.x) * towardC) / detail,
        a.y + ((b.y - a.y) * towardB) / detail + ((c.y - a.y) * towardC) / detail,
      )
    for (let i = 0; i < detail; i++) {
      for (let j = 0; i + j < detail; j++) {
        triangles.push([at(i, j), at(i + 1, j), at(i, j + 1)])
        // The inverted triangle between upright ones exists where it still fits. At detail 2 there
        // are three upright and one inverted, four in all.
        if (i + j + 1 < detail) triangles.push([at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)])
      }
    }
  }
  return { points, triangles, edges: topologyEdges(triangles), boundary }
}

function topologyEdges(triangles: readonly Triple[]): [number, number][] {
  // Two triangles may run along a shared side in opposite directions; ordering the ends makes both
  // pairs equal, so one is kept.
  const edge = (from: number, to: number): [number, number] => [Math.min(from, to), Math.max(from, to)]
  return distinctBy(
    triangles.flatMap(([a, b, c]) => [edge(a, b), edge(b, c), edge(c, a)]),
    String,
  )
}
