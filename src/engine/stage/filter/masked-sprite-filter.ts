/*
 * Limits a filter to a rectangle by leaving the sprite as it is and drawing a filtered, clipped
 * copy over it. The sprite itself carries only a pass-through filter, while the real one is
 * attached to the copy, which sits beside the sprite in the same parent. onUpdate creates the
 * copy, brings it in line with the sprite and keeps it on top, so a new mask config takes effect
 * there. Because the copy is not a child of the sprite, cleanup has to destroy it separately.
 */
import { attachFilter } from '@engine/application/render/filter-list'
import { QEVPoint, QEVSize, type Rect, type Size } from '@engine/base/coordinates'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { QEVSpriteFilterType } from '@engine/types/kinds'
import type { SpriteFilter, SpriteFilterMaskConfig, SpriteFilterOptions, StageSprite } from '@engine/types/sprite'
import { AlphaFilter, Container, type Filter, Sprite, Texture } from 'pixi.js'
import { copyDisplayState } from '../sprite/display-objects'
import { usableResolution } from './sprite-filter'

const log = createLogger()

/** In pixels of the image, from its top left corner. */
function resolveRectangle({ position, size }: NonNullable<SpriteFilterMaskConfig['rect']>, picture: Size): Rect {
  const { width, height } = picture
  // Starts as the whole picture, so a part that is absent or fails to parse keeps its default:
  // with no position the rectangle starts at the top left corner.
  const rectangle = { x: 0, y: 0, width, height }
  if (position) {
    attempt(
      () => Object.assign(rectangle, new QEVPoint(position).transform(width, height)),
      (error) => log.error('Failed to parse position:', position, error),
    )
  }
  if (size) {
    attempt(
      () => Object.assign(rectangle, new QEVSize(size).transform(width, height)),
      (error) => log.error('Failed to parse size:', size, error),
    )
  }
  return rectangle
}

/** A filtered copy of a sprite's picture, cut to a rectangle. */
class MaskedOverlay {
  readonly root = new Container({ label: 'masked-filter' })
  private readonly picture = this.root.addChild(new Sprite())
  /** A container cuts by its outline. A sprite as the mask itself would take a filter pass. */
  private readonly window = this.root.addChild(new Container())
  private readonly area = this.window.addChild(new Sprite(Texture.WHITE))
  /**
   * What the rectangle was last computed from. The config is compared by identity, so changing a
   * field inside the same object goes unnoticed.
   */
  private drawn?: Size & { config: SpriteFilterMaskConfig }

  constructor(filter: Filter) {
    attachFilter(this.picture, filter)
    this.root.mask = this.window
  }

  cover(sprite: StageSprite, config: SpriteFilterMaskConfig): void {
    const { texture, anchor } = sprite.picture
    const { width, height } = texture.orig
    copyDisplayState(sprite.rawSprite, this.root)
    this.picture.texture = texture
    this.picture.anchor.copyFrom(anchor)
    // Moves the origin to the picture's top left corner, from which the rectangle is measured. A
    // 200 by 400 picture with anchor (0.5, 1) puts the window at (-100, -400).
    this.window.position.set(-anchor.x * width, -anchor.y * height)
    if (!config.rect) this.root.visible = false
    else if (this.drawn?.config !== config || this.drawn.width !== width || this.drawn.height !== height) {
      this.drawn = { config, width, height }
      const area = resolveRectangle(config.rect, this.drawn)
      this.area.position.set(area.x, area.y)
      this.area.setSize(area.width, area.height)
    }
  }
}

/** Applies another filter inside a rectangle only. The sprite is drawn unchanged, with an overlay above it. */
export class MaskedSpriteFilter implements SpriteFilter {
  /**
   * Left at its default alpha, it does not change the picture.
   */
  private readonly passThrough = new AlphaFilter()
  private overlay?: MaskedOverlay

  constructor(
    readonly innerFilter: SpriteFilter,
    private readonly sprite: StageSprite,
    public maskConfig: SpriteFilterMaskConfig,
  ) {}

  get continuous(): boolean {
    return this.innerFilter.continuous
  }

  filterType(): QEVSpriteFilterType {
    return this.innerFilter.filterType()
  }

  /**
   * The sprite's filter list must get the pass-through; handing out the inner filter would apply
   * it to the whole sprite.
   */
  rawFilter(): Filter {
    return this.passThrough
  }

  setResolution(resolution: number): void {
    this.passThrough.resolution = usableResolution(resolution)
    this.innerFilter.setResolution(resolution)
  }

  getFilterData(): Readonly<SpriteFilterOptions> {
    return this.innerFilter.getFilterData()
  }

  setFilterData(data: SpriteFilterOptions): void {
    this.innerFilter.setFilterData(data)
  }

  onTweenUpdateFilterOptions(progress: number, target: SpriteFilterOptions): SpriteFilterOptions {
    return this.innerFilter.onTweenUpdateFilterOptions(progress, target)
  }

  updateMaskConfig(config: SpriteFilterMaskConfig): void {
    // The copy has a new identity, so the overlay recomputes its rectangle even if the caller
    // passes the same object again after editing it.
    this.maskConfig = { ...config }
    this.sprite.invalidateRender()
  }

  onUpdate(sprite: StageSprite, delta: number): void {
    // Runs before the parent check, so an inner filter that moves with time advances even while
    // the sprite is off the stage.
    this.innerFilter.onUpdate(sprite, delta)
    const { parent } = sprite.rawSprite
    if (!parent) {
      // The overlay hangs in the former parent and would stay visible there without the sprite.
      this.removeOverlay()
      return
    }
    // The overlay goes down with a transition's group when that is destroyed.
    if (!this.overlay || this.overlay.root.destroyed) this.overlay = new MaskedOverlay(this.innerFilter.rawFilter())
    this.overlay.cover(sprite, this.maskConfig)
    // addChild moves an existing child to the end, which puts the overlay above the sprite. The
    // check avoids reordering the children when it is already last.
    if (parent.children.at(-1) !== this.overlay.root) parent.addChild(this.overlay.root)
  }

  cleanup(): void {
    // The overlay goes first, because its picture still draws with the inner filter.
    this.removeOverlay()
    this.innerFilter.cleanup()
  }

  private removeOverlay(): void {
    this.overlay?.root.destroy({ children: true })
    this.overlay = undefined
  }
}
