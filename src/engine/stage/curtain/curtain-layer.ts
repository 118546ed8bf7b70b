import {
  DISPLAY_REFRESH_PERFORMANCE_PAUSE_SOURCE,
  DISPLAY_REFRESH_RENDER_PAUSE_SOURCE,
} from '@engine/application/render/crossfade/opacity-transition'
import { registerPerformancePreviewAnimationSource } from '@engine/application/render/preview-animations'
import { QEVRenderLayer } from '@engine/application/render/render-layer'
import { ensureTweenGroupFreezer } from '@engine/application/render/tween-group-freezer'
import { unlessFailing } from '@engine/base/errors'
import { clamp01, nonNegativeNumberOr } from '@engine/base/numbers'
import { keysOf, ownValue } from '@engine/base/records'
import { TweenGroup } from '@engine/base/tweens'
import { DEFAULT_CURTAIN_SIZE } from '@engine/content/stage/curtain'
import {
  type CurtainColor,
  type CurtainEdge,
  type CurtainInspectionSnapshot,
  type CurtainLayerApi,
  CurtainMode,
} from '@engine/types/effects'
import type { QEVEngine } from '@engine/types/engine'
import { Color, Sprite, Texture } from 'pixi.js'
import { FullScreenCover } from './full-screen-cover'
import { type GlideHost, GlidingValue } from './gliding-value'

/** Every part reaches this many pixels beyond the screen, and a band as many beyond its size. */
const CURTAIN_EDGE_OVERSCAN = 1

const BANDS_OF_MODE: Readonly<Record<string, readonly CurtainEdge[]>> = {
  [CurtainMode.Letterbox]: ['top', 'bottom'],
  [CurtainMode.Pillarbox]: ['left', 'right'],
  [CurtainMode.Windowbox]: ['top', 'bottom', 'left', 'right'],
}

const RGB_MASK = 0xffffff

type CurtainPart = CurtainEdge | 'full'

/**
 * The topmost canvas. Its tweens have a group of their own, so a curtain moves without the scene being redrawn.
 * The curtain is five numbers and a colour; its sprites are one white pixel, tinted and stretched to match them.
 */
export class QEVCurtainLayer extends QEVRenderLayer implements CurtainLayerApi {
  protected override readonly layerName = 'QEVCurtainLayer'
  readonly curtainTweenGroup = new TweenGroup()
  protected override readonly tweenGroups = [this.curtainTweenGroup]

  private readonly glideHost: GlideHost = {
    tweenGroup: this.curtainTweenGroup,
    onRenderFault: (listener) => this.onRenderFault(listener),
    onChange: () => this.placeSprites(),
  }
  /** How far each band reaches into the screen, in pixels. */
  private readonly depths: Record<CurtainEdge, GlidingValue> = {
    top: new GlidingValue(this.glideHost),
    bottom: new GlidingValue(this.glideHost),
    left: new GlidingValue(this.glideHost),
    right: new GlidingValue(this.glideHost),
  }
  private readonly cover = new FullScreenCover(this.glideHost)
  /** They live as long as the surface, which destroys them. */
  private curtainSprites?: Record<CurtainPart, Sprite>
  private currentColor: CurtainColor = 0
  private currentMode: CurtainMode = CurtainMode.FullScreen
  /** Raised by whatever makes the canvas's picture stale, which calls off a publication that is on its way. */
  private publishGeneration = 0

  constructor(application: QEVEngine) {
    super(application)
    const clock = application.getPerformanceAnimationClock()
    const followClock = () => this.cover.setPauseSource(DISPLAY_REFRESH_PERFORMANCE_PAUSE_SOURCE, clock.isPaused())
    ensureTweenGroupFreezer(this.curtainTweenGroup, clock)
    clock.subscribe(followClock)
    followClock()
    registerPerformancePreviewAnimationSource(clock, {
      listPreviewAnimations: () => [this.cover.getPreviewAnimation()],
    })
  }

  async startCurtain(
    color: CurtainColor,
    duration: number | undefined,
    mode: CurtainMode,
    size = DEFAULT_CURTAIN_SIZE,
  ): Promise<void> {
    this.currentColor = color
    this.currentMode = mode
    this.applyLook()
    if (mode !== CurtainMode.FullScreen) this.cover.set(0)
    const bands = ownValue(BANDS_OF_MODE, mode)
    if (bands) await this.moveBands(bands, nonNegativeNumberOr(size, 0) + CURTAIN_EDGE_OVERSCAN, duration)
    else await this.cover.fadeTo(1, this.playableDuration(duration))
    await this.waitUnlessAnimated(duration, mode)
  }

  async closeCurtain(duration: number, mode: CurtainMode): Promise<void> {
    if (mode === CurtainMode.FullScreen) await this.cover.fadeTo(0, this.playableDuration(duration))
    else await this.moveBands(ownValue(BANDS_OF_MODE, mode) ?? [], 0, duration)
    await this.waitUnlessAnimated(duration, mode)
  }

  attachFullScreenCompositor(element: HTMLElement): void {
    this.cover.attach(element)
  }

  detachFullScreenCompositor(element: HTMLElement): void {
    this.cover.detach(element)
  }

  getCurtainColor(): CurtainColor {
    return this.currentColor
  }

  getCurtainMode(): CurtainMode {
    return this.currentMode
  }

  getInspectionSnapshot(): CurtainInspectionSnapshot {
    const { width, height } = this.application.getConfig()
    const { top, bottom, left, right } = this.depths
    const edges = {
      top: clamp01(top.value / height),
      bottom: clamp01(bottom.value / height),
      left: clamp01(left.value / width),
      right: clamp01(right.value / width),
    }
    const fullOpacity = this.cover.opacity
    const windowShare = clamp01(1 - edges.top - edges.bottom) * clamp01(1 - edges.left - edges.right)
    const coverage = 1 - (1 - fullOpacity) * windowShare
    const color = curtainColorToCss(this.currentColor)
    return { mode: this.currentMode, color, fullOpacity, edges, coverage, opened: coverage === 0 }
  }

  override resize(width: number, height: number): void {
    super.resize(width, height)
    this.applyLook()
  }

  override setRenderPaused(paused: boolean): void {
    super.setRenderPaused(paused)
    this.cover.setPauseSource(DISPLAY_REFRESH_RENDER_PAUSE_SOURCE, paused)
    if (!paused) this.publishCover()
  }

  override startOffscreenRendering(): void {
    this.publishGeneration++
    this.cover.setSuppressed(true)
    super.startOffscreenRendering()
  }

  override stopOffscreenRendering(): void {
    super.stopOffscreenRendering()
    this.publishCover()
  }

  /** A layer in seek mode commits nothing, so a publication that was asked for meanwhile is asked for again. */
  override setSeekMode(on: boolean): void {
    super.setSeekMode(on)
    if (!on) this.publishCover()
  }

  override clearAllSprites(): void {
    this.currentColor = 0
    this.open()
    super.clearAllSprites()
  }

  override destroyLayer(): void {
    this.publishGeneration++
    this.curtainSprites = undefined
    this.cover.detach()
    this.cover.setSuppressed(false)
    this.open()
    super.destroyLayer()
  }

  protected override onAfterInit(): void {
    super.onAfterInit()
    const create = (part: CurtainPart) => new Sprite({ texture: Texture.WHITE, label: `${part}-curtain` })
    this.curtainSprites = {
      top: create('top'),
      bottom: create('bottom'),
      left: create('left'),
      right: create('right'),
      full: create('full'),
    }
    this.getOffscreenContainer()?.addChild(...Object.values(this.curtainSprites))
    this.applyLook()
  }

  protected override completeActiveAnimationsForSeek(): void {
    for (const depth of Object.values(this.depths)) depth.finish()
    this.cover.finish()
  }

  private open(): void {
    for (const depth of Object.values(this.depths)) depth.set(0)
    this.cover.set(0)
  }

  private async moveBands(bands: readonly CurtainEdge[], depth: number, duration: number | undefined): Promise<void> {
    await Promise.all(bands.map((edge) => this.depths[edge].moveTo(depth, this.playableDuration(duration))))
  }

  /** Nobody sees a move during a seek or without a canvas, and no frames might come to end it. */
  private playableDuration(duration: number | undefined): number {
    return this.isInSeekMode || this.isInOffscreen || !this.view() ? 0 : nonNegativeNumberOr(duration, 0)
  }

  /** What follows a cut must not reach the screen before the curtain does. */
  private async waitUnlessAnimated(duration: number | undefined, mode: CurtainMode): Promise<void> {
    if (duration === undefined || duration > 0 || this.isInSeekMode || this.isInOffscreen) return
    if (mode === CurtainMode.FullScreen && this.cover.hasCompositor) await this.cover.waitForPresentation()
    else await this.waitForRenderCommit()
  }

  /** After a seek the page element changes in the same frame as the canvases: when this one has committed. */
  private publishCover(): void {
    if (!this.cover.isSuppressed || this.isInOffscreen) return
    const generation = ++this.publishGeneration
    this.waitForStableRenderCommit().then(
      (result) => {
        if (result === 'committed' && generation === this.publishGeneration) this.cover.setSuppressed(false)
      },
      (fault: unknown) => this.cover.fail(fault),
    )
  }

  private applyLook(): void {
    const { width, height } = this.application.getConfig()
    this.cover.setLook(curtainColorToCss(this.currentColor), { width, height })
    const tint = curtainTint(this.currentColor)
    for (const sprite of Object.values(this.curtainSprites ?? {})) sprite.tint = tint
    this.placeSprites()
  }

  private placeSprites(): void {
    const sprites = this.curtainSprites
    if (!sprites) return
    const { width, height } = this.application.getConfig()
    const { top, bottom, left, right } = this.depths
    const start = -CURTAIN_EDGE_OVERSCAN
    const [endX, endY] = [width + CURTAIN_EDGE_OVERSCAN, height + CURTAIN_EDGE_OVERSCAN]
    stretch(sprites.top, start, start, endX, top.value)
    stretch(sprites.bottom, start, height - bottom.value, endX, endY)
    stretch(sprites.left, start, start, left.value, endY)
    stretch(sprites.right, width - right.value, start, endX, endY)
    stretch(sprites.full, start, start, endX, endY)
    for (const edge of keysOf(this.depths)) sprites[edge].visible = this.depths[edge].value > 0
    sprites.full.alpha = this.cover.canvasOpacity
    sprites.full.visible = sprites.full.alpha > 0
    this.markRenderDirty()
  }
}

function stretch(sprite: Sprite, left: number, top: number, right: number, bottom: number): void {
  sprite.position.set(left, top)
  sprite.setSize(right - left, bottom - top)
}

function curtainColorToCss(color: CurtainColor): string {
  return typeof color === 'string' ? color : `#${curtainTint(color).toString(16).padStart(6, '0')}`
}

/** The colour without its alpha; black when the renderer cannot read it. */
function curtainTint(color: CurtainColor): number {
  if (typeof color === 'number') return color & RGB_MASK
  return unlessFailing(() => new Color(color).toNumber()) ?? 0
}
