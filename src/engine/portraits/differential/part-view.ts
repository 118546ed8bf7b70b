import type { PortraitSize } from '@engine/content/portrait/size'
import type { DifferentialPortraitLayer, PortraitPoint, PortraitRect } from '@engine/types/portrait'
import { Container, Mesh, Sprite, Texture } from 'pixi.js'
import { type Warp, WarpGrid } from './warp-grid'

function sameRect(a: PortraitRect, b: PortraitRect): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height
}

/** One layer on screen: a sprite, or a mesh while it is warped. Each change returns whether the picture differs. */
export class PartView {
  readonly object = new Container({ visible: false })
  private readonly sprite = this.object.addChild(new Sprite(Texture.EMPTY))
  private rect: PortraitRect = { x: 0, y: 0, width: 0, height: 0 }
  private mesh: Mesh | undefined
  private ownGrid: WarpGrid | undefined
  /** Its own or another part's; absent while the sprite is drawn. */
  private grid: WarpGrid | undefined

  constructor(
    readonly layer: DifferentialPortraitLayer,
    private readonly canvas: PortraitSize,
  ) {}

  get texture(): Texture {
    return this.sprite.texture
  }

  hide(): boolean {
    const wasVisible = this.object.visible
    this.object.visible = false
    return wasVisible
  }

  show(texture: Texture, rect: PortraitRect, alpha: number): boolean {
    const { object, sprite } = this
    if (object.visible && object.alpha === alpha && sprite.texture === texture && sameRect(rect, this.rect))
      return false
    this.rect = rect
    object.visible = true
    object.alpha = alpha
    sprite.texture = texture
    sprite.position.set(rect.x, rect.y)
    sprite.setSize(rect.width, rect.height)
    if (this.mesh) this.mesh.texture = texture
    return true
  }

  warp(warp: Warp): boolean {
    this.ownGrid ??= new WarpGrid(this.canvas)
    const hasMoved = this.ownGrid.update(warp)
    return this.drawFrom(this.ownGrid) || hasMoved
  }

  /** Borrows the grid of a part that was warped in this frame, and that reports any change of it. */
  warpLike(other: PartView): boolean {
    return this.drawFrom(other.grid)
  }

  straighten(): boolean {
    return this.drawFrom(undefined)
  }

  liesIn(rect: PortraitRect): boolean {
    return sameRect(rect, this.rect)
  }

  /** The point of the part's picture, in fractions of it, that lies at a point of the canvas. */
  sourceUV(point: PortraitPoint): PortraitPoint | undefined {
    if (this.grid) return this.grid.sourceUV(point)
    const x = (point.x - this.rect.x) / this.rect.width
    const y = (point.y - this.rect.y) / this.rect.height
    return x >= 0 && x < 1 && y >= 0 && y < 1 ? { x, y } : undefined
  }

  destroy(): void {
    this.object.destroy({ children: true })
    this.ownGrid?.destroy()
  }

  private drawFrom(grid: WarpGrid | undefined): boolean {
    if (grid === this.grid) return false
    this.grid = grid
    this.sprite.visible = !grid
    if (grid) {
      this.mesh ??= this.object.addChild(new Mesh({ geometry: grid.geometry, texture: this.texture }))
      this.mesh.geometry = grid.geometry
    }
    if (this.mesh) this.mesh.visible = !!grid
    return true
  }
}
