import { deformPortraitMeshVertices } from '@engine/content/portrait/mesh/deform'
import { weightsInTriangle } from '@engine/content/portrait/mesh/geometry'
import type { PortraitSize } from '@engine/content/portrait/size'
import type { PortraitMeshSample, PortraitPoint, PortraitRect } from '@engine/types/portrait'
import { MeshGeometry } from 'pixi.js'

const CELLS = 48
const SIDE = CELLS + 1

/** Row by row, in fractions of the picture. One array for all grids, so that a mesh's pull on it is worked out once. */
const UNIT_VERTICES = Float32Array.from({ length: 2 * SIDE * SIDE }, (_, at) => {
  const vertex = at >> 1
  return (at % 2 === 0 ? vertex % SIDE : Math.floor(vertex / SIDE)) / CELLS
})

const TRIANGLES = Uint32Array.from(
  Array.from({ length: CELLS * CELLS }, (_, cell) => {
    const corner = cell + Math.floor(cell / CELLS)
    return [corner, corner + 1, corner + SIDE, corner + 1, corner + SIDE + 1, corner + SIDE]
  }).flat(),
)

export interface Warp {
  /** Where the part would lie on the canvas without any mesh. */
  rect: PortraitRect
  /** Meshes over the part's own picture, applied first. */
  partSamples: readonly PortraitMeshSample[]
  /** Meshes over the whole canvas. */
  wholeSamples: readonly PortraitMeshSample[]
}

/** The vertices over which a part's picture is stretched. Parts that are warped alike draw from one grid. */
export class WarpGrid {
  private readonly positions = new Float32Array(UNIT_VERTICES.length)
  private readonly onCanvas = new Float32Array(UNIT_VERTICES.length)
  private readonly deformed = new Float32Array(UNIT_VERTICES.length)
  readonly geometry = new MeshGeometry({ positions: this.positions, uvs: UNIT_VERTICES, indices: TRIANGLES })

  constructor(private readonly canvas: PortraitSize) {}

  /** Returns whether a vertex has moved. */
  update({ rect, partSamples, wholeSamples }: Warp): boolean {
    const { positions, onCanvas, deformed, canvas } = this
    deformPortraitMeshVertices(partSamples, UNIT_VERTICES, deformed)
    for (let at = 0; at < deformed.length; at += 2) {
      onCanvas[at] = (rect.x + rect.width * (deformed[at] ?? 0)) / canvas.width
      onCanvas[at + 1] = (rect.y + rect.height * (deformed[at + 1] ?? 0)) / canvas.height
    }
    deformPortraitMeshVertices(wholeSamples, onCanvas, deformed)

    let hasMoved = false
    for (let at = 0; at < deformed.length; at++) {
      const position = Math.fround((deformed[at] ?? 0) * (at % 2 === 0 ? canvas.width : canvas.height))
      hasMoved ||= position !== positions[at]
      positions[at] = position
    }
    if (hasMoved) this.geometry.getBuffer('aPosition').update()
    return hasMoved
  }

  /** The point of the picture, in fractions of it, that is drawn at a point of the canvas. */
  sourceUV(point: PortraitPoint): PortraitPoint | undefined {
    // Where the warp folds over, the later triangle is the one on top.
    for (let first = TRIANGLES.length - 3; first >= 0; first -= 3) {
      const corner = (vertices: Float32Array, order: number) => vertexAt(vertices, TRIANGLES[first + order] ?? 0)
      const { positions } = this
      const weights = weightsInTriangle(point, corner(positions, 0), corner(positions, 1), corner(positions, 2))
      if (!weights) continue
      const blend = (axis: 'x' | 'y') =>
        weights.reduce((sum, weight, order) => sum + weight * corner(UNIT_VERTICES, order)[axis], 0)
      return { x: blend('x'), y: blend('y') }
    }
    return undefined
  }

  destroy(): void {
    this.geometry.destroy(true)
  }
}

function vertexAt(vertices: Float32Array, index: number): PortraitPoint {
  return { x: vertices[2 * index] ?? 0, y: vertices[2 * index + 1] ?? 0 }
}
