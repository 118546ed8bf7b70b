/*
 * Keeps the position, scale, anchor and tint of a sprite that shows either a still picture or a
 * dynamic display. Geometry is read from and written to the active display object, so it has no
 * second copy here, apart from the unflipped anchor and the shake offset, which the display cannot
 * give back. Widths and heights are worked out from the unscaled size of the picture times the
 * scale. Setters end by asking for a new render through an optional callback.
 */
import { type Point, QEVPoint, QEVSize, type Rect, type Size } from '@engine/base/coordinates'
import { clamp } from '@engine/base/numbers'
import type { DynamicDisplay } from '@engine/types/sprite'
import { Color, type ColorSource, type Container } from 'pixi.js'
import type { SpriteImageSampling } from './image-sampling'
import { StillPicture } from './still-picture'

/** At this simulated distance a sprite has its own size. */
const NEUTRAL_Z = 100

/**
 * Takes the ratios of box to picture. A picture of 100 by 50 in a box of 200 by 200 gives 2 across
 * and 4 down: 'cover' scales by 4 and overflows sideways, 'contain' scales by 2 and leaves space
 * above or below. An unknown type gives undefined, and the caller then keeps the present scale.
 */
function fittedScale(type: string, across: number, down: number): Point | undefined {
  const uniform = (scale: number) => ({ x: scale, y: scale })
  switch (type) {
    case 'stretch':
      return { x: across, y: down }
    case 'by_height':
      return uniform(down)
    case 'by_width':
      return uniform(across)
    case 'cover':
      return uniform(Math.max(across, down))
    case 'contain':
      return uniform(Math.min(across, down))
    default:
      return undefined
  }
}

/** The ground floor of `QEVSprite`: place, size and tint, written to whichever display is shown. */
export abstract class PlacedSprite {
  protected readonly still: StillPicture
  protected dynamicDisplay?: DynamicDisplay
  private dynamicTint = 0xffffff
  /** As it was set, before the flip. */
  private logicalAnchor: Point = { x: 0, y: 0 }
  private isFlipped = false
  private simulatedZ = 0
  /** How far it is drawn from its own place. */
  private readonly shaken: Point = { x: 0, y: 0 }
  private renderInvalidationCallback?: () => void

  constructor(imageSampling: SpriteImageSampling) {
    this.still = new StillPicture(imageSampling)
  }

  setRenderInvalidationCallback(callback: (() => void) | undefined): void {
    this.renderInvalidationCallback = callback
  }

  invalidateRender(): void {
    this.renderInvalidationCallback?.()
  }

  /**
   * A dynamic display may start away from its origin, while a still picture is taken to start at
   * (0, 0). Scale and position are not included.
   */
  intrinsicBounds(): Rect {
    const { x, y } = this.dynamicDisplay?.bounds ?? { x: 0, y: 0 }
    return { x, y, width: this.intrinsicSize.width, height: this.intrinsicSize.height }
  }

  setDisplayType(type: string, width: number, height: number): void {
    if (!this.hasSize) return
    const scale = fittedScale(type, width / this.intrinsicSize.width, height / this.intrinsicSize.height)
    if (scale) this.scale = scale
  }

  setHeightRatio(ratio: number, viewportHeight: number): void {
    const height = viewportHeight * ratio
    // The width of 0 does no harm, since 'by_height' uses only the vertical ratio. A ratio of 0.5
    // in a viewport 720 high scales a picture 1440 high by 0.25.
    if (ratio > 0 && viewportHeight > 0 && Number.isFinite(height)) this.setDisplayType('by_height', 0, height)
  }

  setPosition(coordinates: string, width: number, height: number): void {
    // Assigning through the x and y setters keeps a running shake on top of the new place.
    const { x, y } = new QEVPoint(coordinates).transform(width, height)
    this.x = x
    this.y = y
  }

  setSize(coordinates: string): void {
    if (!this.hasSize) return
    // The picture's own unscaled size is the reference, so repeated calls do not build on each
    // other.
    const { width, height } = new QEVSize(coordinates).transform(this.intrinsicSize.width, this.intrinsicSize.height)
    this.width = width
    this.height = height
  }

  /** The anchor mirrors with the scale, so the sprite goes on covering the same box. */
  setHorizontalFlip(flipped: boolean): void {
    this.isFlipped = flipped
    this.applyAnchor()
    // The absolute value makes the call repeatable: flipping twice to the same side leaves the
    // sign as it is.
    this.scaleX = Math.abs(this.scaleX) * (flipped ? -1 : 1)
  }

  isHorizontallyFlipped(): boolean {
    return this.isFlipped
  }

  /**
   * Gives the anchor as applied. One set to 0.25 across reads 0.75 while the sprite is flipped.
   */
  get anchor(): Point {
    return this.still.sprite.anchor
  }

  set anchor(anchor: Point | string | undefined) {
    // Any string other than 'left_top' means the centre, and undefined means the top left corner.
    const both = typeof anchor === 'string' && anchor !== 'left_top' ? 0.5 : 0
    this.logicalAnchor = anchor && typeof anchor === 'object' ? { x: anchor.x, y: anchor.y } : { x: both, y: both }
    this.applyAnchor()
    this.invalidateRender()
  }

  get tint(): number {
    return this.dynamicDisplay ? this.dynamicTint : this.still.sprite.tint
  }

  set tint(tint: ColorSource) {
    if (this.dynamicDisplay) {
      // Stored as a number because the display is only written to, and may have no setTint at all.
      // The getter reads this copy.
      this.dynamicTint = Color.shared.setValue(tint).toNumber()
      this.dynamicDisplay.setTint?.(this.dynamicTint)
    } else this.still.sprite.tint = tint
    this.invalidateRender()
  }

  get width(): number {
    return Math.abs(this.scaleX) * this.intrinsicSize.width
  }

  set width(width: number) {
    // Keeps the sign, and with it the flip: at scale -2 and a picture 40 wide, a width of 100
    // gives -2.5. A scale of 0 has no sign and counts as positive.
    if (this.hasSize) this.scaleX = ((Math.sign(this.scaleX) || 1) * width) / this.intrinsicSize.width
  }

  get height(): number {
    return Math.abs(this.scaleY) * this.intrinsicSize.height
  }

  set height(height: number) {
    if (this.hasSize) this.scaleY = ((Math.sign(this.scaleY) || 1) * height) / this.intrinsicSize.height
  }

  get simulate_z(): number {
    return this.simulatedZ
  }

  set simulate_z(z: number) {
    // Twice the neutral distance halves the size and half of it doubles it. The limits hold from
    // there: 20 would give 5 and becomes 3.
    const scale = clamp(NEUTRAL_Z / z, 0.1, 3)
    this.simulatedZ = z
    this.scale = { x: scale, y: scale }
  }

  shake(x: number, y: number): void {
    const { shaken } = this
    if (x === shaken.x && y === shaken.y) return
    // The own place must be read before the offset changes. At x 40, a shake of 5 draws at 45 and
    // x still reads 40; read afterwards, it would come out as 35 and the sprite would drift.
    const { x: ownX, y: ownY } = this
    shaken.x = x
    shaken.y = y
    this.x = ownX
    this.y = ownY
  }

  get x(): number {
    return this.activeDisplayObject.x - this.shaken.x
  }

  set x(x: number) {
    this.activeDisplayObject.x = x + this.shaken.x
    this.invalidateRender()
  }

  get y(): number {
    return this.activeDisplayObject.y - this.shaken.y
  }

  set y(y: number) {
    this.activeDisplayObject.y = y + this.shaken.y
    this.invalidateRender()
  }

  get rotation(): number {
    return this.activeDisplayObject.rotation
  }

  set rotation(rotation: number) {
    this.activeDisplayObject.rotation = rotation
    this.invalidateRender()
  }

  get visible(): boolean {
    return this.activeDisplayObject.visible
  }

  set visible(visible: boolean) {
    this.activeDisplayObject.visible = visible
    this.invalidateRender()
  }

  /**
   * This is the display's live point. Changing its members directly moves the picture without
   * asking for a render, which the setters do.
   */
  get scale(): Point {
    return this.activeDisplayObject.scale
  }

  set scale(scale: Point) {
    this.activeDisplayObject.scale.copyFrom(scale)
    this.invalidateRender()
  }

  get scaleX(): number {
    return this.activeDisplayObject.scale.x
  }

  set scaleX(scaleX: number) {
    this.activeDisplayObject.scale.x = scaleX
    this.invalidateRender()
  }

  get scaleY(): number {
    return this.activeDisplayObject.scale.y
  }

  set scaleY(scaleY: number) {
    this.activeDisplayObject.scale.y = scaleY
    this.invalidateRender()
  }

  get skew(): Point {
    return this.activeDisplayObject.skew
  }

  set skew(skew: Point) {
    this.activeDisplayObject.skew.copyFrom(skew)
    this.invalidateRender()
  }

  get skewX(): number {
    return this.activeDisplayObject.skew.x
  }

  set skewX(skewX: number) {
    this.activeDisplayObject.skew.x = skewX
    this.invalidateRender()
  }

  get skewY(): number {
    return this.activeDisplayObject.skew.y
  }

  set skewY(skewY: number) {
    this.activeDisplayObject.skew.y = skewY
    this.invalidateRender()
  }

  /**
   * Once a dynamic display is set, the accessors above work on it alone, and nothing here carries
   * values over from the still picture.
   */
  protected get activeDisplayObject(): Container {
    return this.dynamicDisplay?.displayObject ?? this.still.root
  }

  protected applyAnchor(): void {
    const x = this.isFlipped ? 1 - this.logicalAnchor.x : this.logicalAnchor.x
    const { y } = this.logicalAnchor
    this.still.sprite.anchor.set(x, y)
    if (!this.dynamicDisplay) return
    const { displayObject, bounds } = this.dynamicDisplay
    // A container has no anchor, so the fraction becomes a pivot in its own pixels: bounds from 10
    // with a width of 40 and an anchor of 0.5 give 30.
    displayObject.pivot.set(bounds.x + bounds.width * x, bounds.y + bounds.height * y)
  }

  /** Never measured from the display object, whose bounds grow with ghosts and children. */
  private get intrinsicSize(): Readonly<Size> {
    return this.dynamicDisplay?.bounds ?? this.still.size
  }

  /**
   * Guards the divisions by the picture's size. While either side is 0, requests for a size are
   * dropped without being remembered.
   */
  private get hasSize(): boolean {
    return this.intrinsicSize.width !== 0 && this.intrinsicSize.height !== 0
  }
}
