import { Mover } from '@engine/base/mover'
import { positiveOr } from '@engine/base/numbers'
import { readStrictNumber } from '@engine/content/read'
import { QEVSpriteFilterType } from '@engine/types/kinds'
import type {
  SpriteCharacterPresentation,
  SpriteMotionFrame,
  SpriteMotionOptions,
  SpriteMotionReference,
  SpriteScaleOptions,
  SpriteStyle,
  SpriteStyleBase,
  SpriteStyleValues,
} from '@engine/types/sprite'
import type { AlphaFilter } from 'pixi.js'
import { PortraitRevealFilter } from '../filter/portrait-reveal-filter'
import { AdjustmentSpriteFilter, KawaseBlurSpriteFilter } from '../filter/sprite-filters'
import { FilteredSprite } from './filtered-sprite'

const CAMERA_FADE_FILTER_KEY = 'real-camera-fade'
/** A fade nobody could see is not worth a filter pass. */
const OPAQUE_CAMERA_FADE = 0.999
const BLUR_QUALITY = 3
const EPSILON = 0.000001
const MOTION_CHANNELS = ['alpha', 'scaleX', 'scaleY'] as const

/** A motion gives absolute values; as factors on its reference they leave style and pose free to change meanwhile. */
interface MotionComposition {
  reference: SpriteMotionReference
  /** Only of the channels that the motion drives. */
  factors: Partial<SpriteMotionReference>
}

function isDivisor(value: number): boolean {
  return Number.isFinite(value) && Math.abs(value) > EPSILON
}

/** The part of `QEVSprite` where style, pose, motion and camera each write a channel of their own over one base. */
export abstract class StyledSprite extends FilteredSprite implements SpriteCharacterPresentation {
  isLeaving = false
  protected cameraFadeFilter?: AlphaFilter
  private base?: SpriteStyleBase
  private readonly style = { alpha: 1, scale: 1, blur: 0 }
  private readonly pose = { alpha: 1, scale: 1, rotation: 0, layer: 0 }
  private motion?: MotionComposition
  /** Whether a style or a pose has used the base. One that only a motion needed goes with it, as a load has none. */
  private isStyled = false
  private depthBlur = 0
  private keepsBlurredEdges = false

  override setHorizontalFlip(flipped: boolean): void {
    this.revealFilter?.setFlippedX(flipped)
    super.setHorizontalFlip(flipped)
  }

  ensureCharacterStyleBase(seed?: Partial<SpriteStyleBase>): SpriteStyleBase {
    if (!this.base) {
      this.base = this.captureBase(seed)
      this.style.alpha = this.base.alpha
    }
    return this.base
  }

  updateCharacterBaseLayout(layout: () => void): void {
    const style = this.base && this.getCharacterStyleSnapshot()
    const shown = this.captureBase()
    if (this.base) this.present(this.base)
    this.scale = { x: 1, y: 1 }
    try {
      layout()
    } catch (error) {
      this.present(shown)
      throw error
    }
    if (!style) return
    this.base = this.captureBase()
    this.composeStyle(style)
  }

  applyCharacterStyle(style: SpriteStyle, options?: SpriteScaleOptions & { since?: number }): void {
    this.isStyled = true
    this.composeStyle(style, options)
  }

  private composeStyle(style: SpriteStyle, { applyScale, since }: SpriteScaleOptions & { since?: number } = {}): void {
    const base = this.ensureCharacterStyleBase()
    this.style.scale = readStrictNumber(style.scale, 1)
    this.style.alpha = readStrictNumber(style.alpha, base.alpha)
    this.style.blur = readStrictNumber(style.blur, 0, 0)
    this.composeAlpha(since)
    if (applyScale !== false) this.composeScale(undefined, since)
    this.tint = style.tint === '' ? base.tint : (style.tint ?? base.tint)

    const colors = {
      brightness: readStrictNumber(style.brightness, 1),
      saturation: readStrictNumber(style.saturation, 1),
      contrast: readStrictNumber(style.contrast, 1),
    }
    const adjustment = this.getFilter(QEVSpriteFilterType.Adjustment)
    if (adjustment) adjustment.setFilterData(colors)
    else this.addFilter(new AdjustmentSpriteFilter(colors))
    this.syncBlurFilter()
  }

  getCharacterStyleSnapshot(): SpriteStyleValues {
    this.ensureCharacterStyleBase()
    const colors = this.getFilter(QEVSpriteFilterType.Adjustment)?.getFilterData()
    return {
      ...this.style,
      brightness: readStrictNumber(colors?.brightness, 1),
      saturation: readStrictNumber(colors?.saturation, 1),
      contrast: readStrictNumber(colors?.contrast, 1),
    }
  }

  getCharacterStyleScale(): number {
    return this.style.scale * this.pose.scale
  }

  getCharacterPoseScale(): number {
    return this.pose.scale
  }

  setCharacterPoseScale(scale: number, options?: SpriteScaleOptions): void {
    this.isStyled = true
    this.ensureCharacterStyleBase()
    this.pose.scale = positiveOr(scale, 1)
    if (options?.applyScale !== false) this.composeScale()
    this.invalidateRender()
  }

  getCharacterPoseAlpha(): number {
    return this.pose.alpha
  }

  setCharacterPoseAlpha(alpha: number): void {
    this.isStyled = true
    this.pose.alpha = readStrictNumber(alpha, 1, 0, 1)
    this.composeAlpha()
  }

  getCharacterPoseRotation(): number {
    return this.pose.rotation
  }

  setCharacterPoseRotation(rotation: number): void {
    this.pose.rotation = readStrictNumber(rotation, 0)
    this.rotation = this.pose.rotation
  }

  getCharacterPoseLayer(): number {
    return this.pose.layer
  }

  setCharacterPoseLayer(layer: number): void {
    this.pose.layer = Math.round(readStrictNumber(layer, 0))
  }

  resetCharacterPose(): void {
    if (this.pose.scale !== 1) this.setCharacterPoseScale(1)
    if (this.pose.alpha !== 1) this.setCharacterPoseAlpha(1)
    if (this.pose.rotation !== 0) this.setCharacterPoseRotation(0)
    this.pose.layer = 0
  }

  getDepthBlur(): number {
    return this.depthBlur
  }

  setDepthBlur(strength: number, keepsEdges = false): void {
    const depthBlur = readStrictNumber(strength, 0, 0)
    if (depthBlur === this.depthBlur && keepsEdges === this.keepsBlurredEdges) return
    this.depthBlur = depthBlur
    this.keepsBlurredEdges = keepsEdges
    this.syncBlurFilter()
  }

  getCameraFade(): number {
    return this.cameraFadeFilter?.alpha ?? 1
  }

  setCameraFade(alpha: number): void {
    const fade = readStrictNumber(alpha, 1, 0, 1)
    if (fade >= OPAQUE_CAMERA_FADE) {
      this.cameraFadeFilter = undefined
      this.removeOwnedPersistentFilter(CAMERA_FADE_FILTER_KEY)
    } else if (!this.cameraFadeFilter) {
      this.cameraFadeFilter = this.createAlphaFilter(fade)
      this.setOwnedPersistentFilter(CAMERA_FADE_FILTER_KEY, this.cameraFadeFilter)
    } else if (this.cameraFadeFilter.alpha !== fade) {
      this.cameraFadeFilter.alpha = fade
      this.invalidateRender()
    }
  }

  beginPortraitMotion({ alpha, scaleX, scaleY }: SpriteMotionReference, options: SpriteMotionOptions): void {
    const styleScale = isDivisor(this.getCharacterStyleScale()) ? this.getCharacterStyleScale() : 1
    this.ensureCharacterStyleBase({ alpha, scaleX: scaleX / styleScale, scaleY: scaleY / styleScale })
    this.motion = { reference: { alpha, scaleX, scaleY }, factors: {} }
    for (const channel of MOTION_CHANNELS) {
      if (options[channel] === true) this.motion.factors[channel] = 1
    }

    this.clearRevealFilter()
    if (!options.revealEffect) return
    this.revealFilter = new PortraitRevealFilter(options.revealEffect, {
      progress: readStrictNumber(options.initialRevealProgress, 1),
      flippedX: this.isHorizontallyFlipped(),
    })
    this.revealFilter.resolution = this.filterResolution
    this.updateFilters()
  }

  applyPortraitMotionFrame(frame: SpriteMotionFrame): void {
    if (!this.motion) return
    const { reference, factors } = this.motion
    for (const channel of MOTION_CHANNELS) {
      const value = frame[channel]
      if (factors[channel] === undefined || value === undefined) continue
      factors[channel] = Number.isFinite(value) && isDivisor(reference[channel]) ? value / reference[channel] : 1
    }
    if (frame.revealProgress !== undefined) {
      this.revealFilter?.setProgress(frame.revealProgress)
      this.invalidateRender()
    }
    if (factors.alpha !== undefined) this.composeAlpha()
    this.composeScale(factors)
  }

  /** Without `commit` the sprite stays as the last frame left it; one that was being wiped away stays hidden. */
  endPortraitMotion(commit = true): void {
    const factors = this.motion?.factors
    const revealProgress = this.revealFilter?.getProgress()
    this.motion = undefined
    if (!commit && revealProgress !== undefined && revealProgress < 1 - EPSILON) this.alpha = 0
    this.clearRevealFilter()
    if (!commit || !factors) return

    if ((factors.alpha ?? revealProgress) !== undefined) this.composeAlpha()
    this.composeScale(factors)
    if (!this.isStyled) this.base = undefined
  }

  isPortraitMotionActive(): boolean {
    return this.motion !== undefined
  }

  protected clearRevealFilter(): void {
    const filter = this.revealFilter
    if (!filter) return
    this.revealFilter = undefined
    this.updateFilters()
    filter.destroy()
  }

  private captureBase(seed: Partial<SpriteStyleBase> = {}): SpriteStyleBase {
    return {
      alpha: readStrictNumber(seed.alpha, this.alpha),
      scaleX: readStrictNumber(seed.scaleX, this.scaleX),
      scaleY: readStrictNumber(seed.scaleY, this.scaleY),
      tint: seed.tint ?? this.tint,
    }
  }

  private present({ alpha, scaleX, scaleY, tint }: SpriteStyleBase): void {
    this.alpha = alpha
    this.tint = tint
    this.scale = { x: scaleX, y: scaleY }
  }

  private composeAlpha(since?: number): void {
    this.ensureCharacterStyleBase()
    if (Mover.isAnimated(this, 'alpha', since)) return
    this.alpha = this.style.alpha * this.pose.alpha * (this.motion?.factors.alpha ?? 1)
  }

  /** With `only`, of the directions that it names. */
  private composeScale(only: Partial<SpriteMotionReference> = { scaleX: 1, scaleY: 1 }, since?: number): void {
    const base = this.ensureCharacterStyleBase()
    const scale = this.getCharacterStyleScale()
    for (const field of ['scaleX', 'scaleY'] as const) {
      if (only[field] === undefined || Mover.isAnimated(this, field, since)) continue
      this[field] = base[field] * scale * (this.motion?.factors[field] ?? 1)
    }
  }

  /** One filter serves both blurs. Clamping is compiled into its program, so a change of that needs a new one. */
  private syncBlurFilter(): void {
    const blur = Math.hypot(this.style.blur, this.depthBlur)
    const clamp = this.style.blur > 0 || this.keepsBlurredEdges
    const padding = this.keepsBlurredEdges ? 0 : undefined
    const filter = this.getFilter(QEVSpriteFilterType.KawaseBlur)
    if (filter && blur > 0 && (filter.getFilterData().clamp === true) === clamp) {
      filter.setFilterData({ blur, quality: BLUR_QUALITY, padding })
    } else {
      this.removeFilter(QEVSpriteFilterType.KawaseBlur)
      filter?.rawFilter().destroy()
      if (blur > 0) this.addFilter(new KawaseBlurSpriteFilter({ blur, quality: BLUR_QUALITY, clamp, padding }))
    }
    this.invalidateRender()
  }
}
