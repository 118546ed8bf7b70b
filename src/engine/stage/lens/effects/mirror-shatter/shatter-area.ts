import { finiteOr } from '@engine/base/numbers'
import { Bounds, type Container, Matrix, Sprite, Texture } from 'pixi.js'

const PADDING_MARGIN_PIXELS = 8
const SMALLEST_DETERMINANT = 1e-10

/** Where the picture of a stage object lies, and how much room its shards need. */
export class ShatterArea {
  /** In the space of `transform`. */
  readonly bounds = new Bounds()
  private transform = Matrix.IDENTITY
  private measuredOnce?: Bounds
  private readonly onStage = new Bounds()
  private readonly stage = new Bounds()

  constructor(private readonly target: Container) {}

  /** The longer side of the picture on the stage, in design pixels. */
  extent(): number {
    if (!this.measure()) return 0
    return Math.max(this.onStage.width, this.onStage.height)
  }

  /** Room for shards that fly this many extents, but no more than takes them off the stage. */
  padding(flightInExtents: number): number {
    const flight = this.extent() * flightInExtents
    if (flight === 0) return 0
    return finiteOr(Math.ceil(Math.min(flight, this.distanceToStageEdge()) + PADDING_MARGIN_PIXELS), 0)
  }

  /** Sets the matrix to map 0 to 1 over the picture to the stage. Returns false if the picture has no area there. */
  mapToStage(matrix: Matrix): boolean {
    if (!this.measure()) return false
    const { a, b, c, d } = this.transform
    if (!(Math.abs(a * d - b * c) > SMALLEST_DETERMINANT)) return false
    const { minX, minY, width, height } = this.bounds
    matrix.set(width, 0, 0, height, minX, minY).prepend(this.transform)
    return true
  }

  private measure(): boolean {
    if (this.target.destroyed) return false
    // A stage sprite is a container whose first child is the picture.
    const picture = this.target instanceof Sprite ? this.target : this.target.children[0]
    const isPicture = picture instanceof Sprite && picture.texture !== Texture.EMPTY
    const { minX, minY, maxX, maxY } = isPicture ? picture.bounds : this.measureOnce()
    this.transform = (isPicture ? picture : this.target).worldTransform
    this.bounds.set(minX, minY, maxX, maxY)
    this.onStage.clear().addFrame(minX, minY, maxX, maxY, this.transform)
    return this.bounds.isPositive
  }

  /** The bounds of an animated figure change on every frame, and the cracks would swim with them. */
  private measureOnce(): Bounds {
    if (!this.measuredOnce?.isPositive) this.measuredOnce = this.target.getLocalBounds().clone()
    return this.measuredOnce
  }

  /** The widest gap between a side of the picture and the same side of the nearest filter area around it. */
  private distanceToStageEdge(): number {
    let holder = this.target.parent
    while (holder && !holder.filterArea) holder = holder.parent
    if (!holder?.filterArea) return Infinity
    const { onStage, stage } = this
    stage.clear().addRect(holder.filterArea, holder.worldTransform)
    return Math.max(
      0,
      onStage.minX - stage.minX,
      onStage.minY - stage.minY,
      stage.maxX - onStage.maxX,
      stage.maxY - onStage.maxY,
    )
  }
}
