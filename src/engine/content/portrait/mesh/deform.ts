import type { PortraitMeshLayer, PortraitMeshSample, PortraitPoint } from '@engine/types/portrait'
import { ORIGIN } from './geometry'
import { MAX_PULLING_POINTS, meshPullAt } from './pull'

/** Pairs of x and y in fractions of the picture. */
type PortraitVertices = Float32Array | Float64Array

/** The pull of one mesh on each vertex of one list, kept from frame to frame. */
interface VertexPulls {
  /** Where each vertex was when its pull was worked out. */
  positions: Float64Array
  counts: Uint8Array
  indices: Uint16Array
  weights: Float64Array
}

const pullsOfVertices = new WeakMap<PortraitVertices, WeakMap<PortraitMeshLayer, VertexPulls>>()

function deformPortraitMeshPoint(
  layer: PortraitMeshLayer,
  offsets: readonly PortraitPoint[],
  x: number,
  y: number,
): PortraitPoint {
  const { indices, weights } = meshPullAt(layer, x, y)
  const moved = { x, y }
  for (const [order, index] of indices.entries()) {
    const offset = offsets[index] ?? ORIGIN
    moved.x += offset.x * (weights[order] ?? 0)
    moved.y += offset.y * (weights[order] ?? 0)
  }
  return moved
}

/** Stacked meshes do not chain: each one displaces the point as given, and the displacements add. */
export function deformPortraitMeshLayers(samples: readonly PortraitMeshSample[], x: number, y: number): PortraitPoint {
  const moved = { x, y }
  for (const { config, points } of samples) {
    const byOne = deformPortraitMeshPoint(config, points, x, y)
    moved.x += byOne.x - x
    moved.y += byOne.y - y
  }
  return moved
}

/**
 * `deformPortraitMeshLayers` for a whole grid on every frame. Pass the same `vertices` array each time: the search
 * for what pulls a vertex is repeated only when that vertex has moved. `target` is another array of the same length.
 */
export function deformPortraitMeshVertices(
  samples: readonly PortraitMeshSample[],
  vertices: PortraitVertices,
  target: PortraitVertices,
): void {
  target.set(vertices)
  for (const { config, points } of samples) {
    const { counts, indices, weights } = updateVertexPulls(config, vertices)
    for (let vertex = 0; vertex < counts.length; vertex++) {
      const first = vertex * MAX_PULLING_POINTS
      const end = first + (counts[vertex] ?? 0)
      let x = target[2 * vertex] ?? 0
      let y = target[2 * vertex + 1] ?? 0
      for (let entry = first; entry < end; entry++) {
        const offset = points[indices[entry] ?? 0] ?? ORIGIN
        const weight = weights[entry] ?? 0
        x += offset.x * weight
        y += offset.y * weight
      }
      target[2 * vertex] = x
      target[2 * vertex + 1] = y
    }
  }
}

function updateVertexPulls(layer: PortraitMeshLayer, vertices: PortraitVertices): VertexPulls {
  const byLayer = pullsOfVertices.get(vertices) ?? new WeakMap<PortraitMeshLayer, VertexPulls>()
  const pulls = byLayer.get(layer) ?? createVertexPulls(vertices.length / 2)
  pullsOfVertices.set(vertices, byLayer.set(layer, pulls))

  const { positions, counts } = pulls
  for (let vertex = 0; vertex < counts.length; vertex++) {
    const x = vertices[2 * vertex] ?? 0
    const y = vertices[2 * vertex + 1] ?? 0
    if (positions[2 * vertex] === x && positions[2 * vertex + 1] === y) continue
    const { indices, weights } = meshPullAt(layer, x, y)
    positions[2 * vertex] = x
    positions[2 * vertex + 1] = y
    counts[vertex] = indices.length
    pulls.indices.set(indices, vertex * MAX_PULLING_POINTS)
    pulls.weights.set(weights, vertex * MAX_PULLING_POINTS)
  }
  return pulls
}

function createVertexPulls(vertexCount: number): VertexPulls {
  return {
    positions: new Float64Array(vertexCount * 2).fill(Number.NaN),
    counts: new Uint8Array(vertexCount),
    indices: new Uint16Array(vertexCount * MAX_PULLING_POINTS),
    weights: new Float64Array(vertexCount * MAX_PULLING_POINTS),
  }
}
