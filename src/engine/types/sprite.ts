import type { ColorSource, Container, Filter, Sprite, Texture } from 'pixi.js'
import type { Point, Rect } from '../base/coordinates'
import type { SubSystem } from './engine'
import type { QEVObjectType, QEVSpriteFilterType } from './kinds'
import type { DifferentialPortraitConfig, Live2DPortraitConfig, SpinePortraitConfig } from './portrait'
import type { PortraitDisplay } from './portrait-display'
import type { PortraitRevealEffect } from './portrait-motion'

/** How a picture is fitted into a box; "center" leaves its scale alone. */
type SpriteDisplayType = 'stretch' | 'by_height' | 'by_width' | 'cover' | 'contain' | 'center'

/** What a sprite can show in place of its texture: a portrait, or anything else with a frame, such as particles. */
export type DynamicDisplay = Pick<PortraitDisplay, 'displayObject' | 'bounds'> & Partial<PortraitDisplay>

export interface TextureResidencyController {
  retain(): void
  release(): void
}

export interface SpriteSequenceOptions {
  fps?: number
  /** One for each texture. */
  frameDurationsMs?: readonly number[]
  loop?: boolean
}

export interface SpriteStyleValues {
  alpha: number
  scale: number
  brightness: number
  saturation: number
  contrast: number
  blur: number
}

/** A missing or empty tint means the base tint. */
export type SpriteStyle = Partial<SpriteStyleValues> & { tint?: ColorSource }

export interface SpriteMotionReference {
  alpha: number
  scaleX: number
  scaleY: number
}

/** The presentation before style, pose and motion. `scaleX` carries the sign of a flip. */
export interface SpriteStyleBase extends SpriteMotionReference {
  tint: ColorSource
}

/** The flags name the channels that the motion drives. */
export interface SpriteMotionOptions {
  alpha?: boolean
  scaleX?: boolean
  scaleY?: boolean
  revealEffect?: PortraitRevealEffect
  initialRevealProgress?: number
}

export type SpriteMotionFrame = Partial<SpriteMotionReference> & { revealProgress?: number }

/** `applyScale: false` only stores the factor: the projection writes the scale of a camera-bound character. */
export interface SpriteScaleOptions {
  applyScale?: boolean
}

/** Every write asks the sprite's layer for a new picture. */
export interface SpriteTransform {
  x: number
  y: number
  width: number
  height: number
  rotation: number
  scale: Point
  scaleX: number
  scaleY: number
  skew: Point
  skewX: number
  skewY: number
  alpha: number
  tint: ColorSource
  visible: boolean
  simulate_z: number
  get anchor(): Point
  /** "left_top" is (0, 0), any other text the middle. */
  set anchor(anchor: Point | string | undefined)

  setDisplayType(type: SpriteDisplayType | (string & {}), width: number, height: number): void
  setHeightRatio(ratio: number, viewportHeight: number): void
  setPosition(coordinates: string, width: number, height: number): void
  /** Percentages are of the picture's own size. */
  setSize(coordinates: string): void
  setHorizontalFlip(flipped: boolean): void
  /** Draws the sprite this far from its place, which stays as it is. */
  shake(x: number, y: number): void
  isHorizontallyFlipped(): boolean
}

interface SpritePicture {
  /** The empty texture while a dynamic display is shown. */
  texture: Texture
  /** The still picture inside the display object. */
  readonly picture: Sprite
  readonly isTextureLoaded: boolean
  /** A texture hidden by a seek still counts; without any picture the size is 0. */
  intrinsicBounds(): Rect
  setDeferredTexture(texture: Texture): void
  forceLoadTexture(): void
  setPortraitSequence(textures: readonly Texture[], options: SpriteSequenceOptions): void
  clearPortraitSequence(): void

  setDynamicDisplay(display: DynamicDisplay): void
  clearDynamicDisplay(): void
  isDynamicDisplay(): boolean
  ownsDynamicDisplay(display: DynamicDisplay): boolean
  getDifferentialPortraitState(): DifferentialPortraitConfig | undefined
  canUpdateLive2DPresentation(request: Live2DPortraitConfig): boolean
  updateLive2DPresentation(request: Live2DPortraitConfig): boolean
  canUpdateSpinePresentation(request: SpinePortraitConfig): boolean
  updateSpinePresentation(request: SpinePortraitConfig): boolean

  /** Begin, change the picture and commit. Always cancel at the end, which does nothing after a commit. */
  beginExpressionCrossfade(durationMs: number): boolean
  commitExpressionCrossfade(): boolean
  cancelExpressionCrossfade(): void
  clearExpressionCrossfades(): void
  hasActiveExpressionCrossfade(): boolean
}

export interface SpriteFiltering {
  hasFilter(type: QEVSpriteFilterType): boolean
  getFilter(type: QEVSpriteFilterType): SpriteFilter | undefined
  addFilter(filter: SpriteFilter): void
  removeFilter(type: QEVSpriteFilterType): void
  clearFilters(): void
  /** Shown by the sprite, owned by the caller. */
  setExternalFilter(key: string, filter: Filter): void
  removeExternalFilter(key: string, filter?: Filter): void
  /** Owned by the sprite: destroyed when replaced, removed or disposed. */
  setOwnedPersistentFilter(key: string, filter: Filter): void
  removeOwnedPersistentFilter(key: string, filter?: Filter): void
}

export interface SpriteCharacterPresentation {
  /** Told to leave. A load has no exit in progress, so later requests and the drawing order treat it as gone. */
  isLeaving: boolean
  ensureCharacterStyleBase(seed?: Partial<SpriteStyleBase>): SpriteStyleBase
  /** Runs `layout` on the unstyled sprite and takes the outcome as the new base. */
  updateCharacterBaseLayout(layout: () => void): void
  /** With `since`, of `Mover.now`, it also leaves alone what has been animated since then. */
  applyCharacterStyle(style: SpriteStyle, options?: SpriteScaleOptions & { since?: number }): void
  getCharacterStyleSnapshot(): SpriteStyleValues
  /** Style scale times pose scale. */
  getCharacterStyleScale(): number

  setCharacterPoseScale(scale: number, options?: SpriteScaleOptions): void
  getCharacterPoseScale(): number
  setCharacterPoseAlpha(alpha: number): void
  getCharacterPoseAlpha(): number
  setCharacterPoseRotation(rotation: number): void
  getCharacterPoseRotation(): number
  setCharacterPoseLayer(layer: number): void
  getCharacterPoseLayer(): number
  resetCharacterPose(): void

  /** A picture that reaches over the stage's edges keeps them: fading out there, it would let the page shine through. */
  setDepthBlur(strength: number, keepsEdges?: boolean): void
  getDepthBlur(): number
  setCameraFade(alpha: number): void
  getCameraFade(): number

  beginPortraitMotion(reference: SpriteMotionReference, options: SpriteMotionOptions): void
  applyPortraitMotionFrame(frame: SpriteMotionFrame): void
  endPortraitMotion(commit?: boolean): void
  isPortraitMotionActive(): boolean
}

/** What scenes, characters, particles and curtains put on a render layer. */
export interface StageSprite extends SpriteTransform, SpritePicture, SpriteFiltering, SpriteCharacterPresentation {
  readonly id: string
  readonly spriteType: QEVObjectType
  /** The display object; reading it shows a deferred texture, except during a seek. */
  readonly rawSprite: Container

  isCharacter(): boolean
  isScene(): boolean
  isEffect(): boolean
  isMixVideoEffect(): boolean

  addChild(child: StageSprite): Container
  removeChild(child: StageSprite): Container
  clearChildren(): Container[]

  setSeekMode(on: boolean): void
  setRenderInvalidationCallback(callback: (() => void) | undefined): void
  invalidateRender(): void
  needsContinuousUpdates(): boolean
  /**
   * `delta` counts frames of 1/60 s. Returns whether the layer must draw: true when a sequence, a ghost or a
   * continuous filter ran in this frame, or a dynamic display did not return false.
   */
  onUpdate(delta: number): boolean
  dispose(): void
}

export type SpriteFilterOptions = Record<string, unknown>

export interface SpriteFilter {
  /** The sprite needs every frame while this filter stands. */
  readonly continuous: boolean
  /** Where the effect shows, when that is not the whole sprite. */
  readonly maskConfig: SpriteFilterMaskConfig | undefined
  filterType(): QEVSpriteFilterType
  rawFilter(): Filter
  setResolution(resolution: number): void
  setFilterData(data: SpriteFilterOptions): void
  getFilterData(): Readonly<SpriteFilterOptions>
  /** The options at `progress` (0 to 1) of the way to `target`. */
  onTweenUpdateFilterOptions(progress: number, target: SpriteFilterOptions): SpriteFilterOptions
  onUpdate(sprite: StageSprite, delta: number): void
  /** Called when the filter leaves a sprite. It can still interpolate afterwards. */
  cleanup(): void
}

/** Both are coordinate strings, resolved against the masked picture. */
export interface SpriteFilterMaskConfig {
  rect?: { position?: string; size?: string }
}

export interface SpriteFilterRemoval {
  sprite_type: QEVObjectType | 'all'
  /** Missing or `None` means every filter. */
  filter_type?: QEVSpriteFilterType
}

export interface SpriteFilterRecord extends SpriteFilterRemoval {
  filter_type: QEVSpriteFilterType
  config?: SpriteFilterOptions
  mask_config?: SpriteFilterMaskConfig
}

export interface FilterSystemApi extends SubSystem {
  /** Fetches the code of every type but Adjustment and KawaseBlur. Making such a filter before that throws. */
  loadSpecialFilters(): Promise<void>
  createFilterInstance(
    type: QEVSpriteFilterType,
    sprite: StageSprite,
    options?: SpriteFilterOptions,
  ): SpriteFilter | undefined
  addFilter(targetId: string, record: SpriteFilterRecord, sceneId?: string): void
  removeFilter(targetId: string, record: SpriteFilterRemoval, sceneId?: string): void
}
