import { hasContinuousFilter } from '@engine/application/render/filter-list'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { QEVObjectType } from '@engine/types/kinds'
import type { DifferentialPortraitConfig, Live2DPortraitConfig, SpinePortraitConfig } from '@engine/types/portrait'
import type { DynamicDisplay, SpriteSequenceOptions, StageSprite } from '@engine/types/sprite'
import { type Container, type Sprite, Texture } from 'pixi.js'
import { replaceDisplayObject } from './display-objects'
import { ExpressionCrossfades } from './expression-crossfades'
import type { SpriteImageSampling } from './image-sampling'
import { StyledSprite } from './styled-sprite'

const log = createLogger('[QEVSprite]')

const FRAMES_PER_SECOND = 60

/** Makes a runner of steps whose failure is logged by name and stops none of the later ones. */
function guardedSteps(describeFailure: (name: string) => string) {
  return (name: string, step: () => void) => attempt(step, (error) => log.warn(describeFailure(name), error))
}

const dynamicStep = guardedSteps((name) => `动态显示接管后${name}失败（继续保留新显示）`)
const staticStep = guardedSteps((name) => `静态显示接管后${name}失败（继续保留静态显示）`)
const disposalStep = guardedSteps((name) => `${name}失败（继续释放其余资源）`)

/**
 * The one drawable object of the stage. It shows a still picture or a dynamic display, and callers need not know
 * which. Its base classes add placement, filters and character style; here is what it shows and how long it lives.
 */
export class QEVSprite extends StyledSprite implements StageSprite {
  private readonly crossfades = new ExpressionCrossfades(this.still, () => this.createAlphaFilter(1))
  private isInSeekMode = false

  constructor(
    readonly id: string,
    readonly spriteType: QEVObjectType = QEVObjectType.Normal,
    texture?: Texture,
    imageSampling: SpriteImageSampling = 'auto',
    filterResolution = 1,
  ) {
    super(imageSampling, filterResolution)
    this.still.root.label = id
    if (texture) this.still.show(texture)
  }

  get rawSprite(): Container {
    if (!this.isInSeekMode) this.forceLoadTexture()
    return this.activeDisplayObject
  }

  get picture(): Sprite {
    return this.still.sprite
  }

  get isTextureLoaded(): boolean {
    return this.still.isLoaded
  }

  get texture(): Texture {
    return this.still.sprite.texture
  }

  set texture(texture: Texture) {
    this.still.show(texture)
    this.clearDynamicDisplay()
    this.invalidateRender()
  }

  isCharacter(): boolean {
    return this.spriteType === QEVObjectType.Character
  }

  isScene(): boolean {
    return this.spriteType === QEVObjectType.SceneLayer
  }

  isEffect(): boolean {
    return this.spriteType === QEVObjectType.Effect
  }

  isMixVideoEffect(): boolean {
    return this.spriteType === QEVObjectType.MixVideoEffect
  }

  setDeferredTexture(texture: Texture): void {
    this.still.defer(texture)
  }

  forceLoadTexture(): void {
    if (this.still.loadDeferred()) this.invalidateRender()
  }

  setPortraitSequence(textures: readonly Texture[], options: SpriteSequenceOptions): void {
    if (this.still.play(textures, options)) this.clearDynamicDisplay()
    else this.still.clearSequence()
    this.invalidateRender()
  }

  clearPortraitSequence(): void {
    this.still.clearSequence()
    this.invalidateRender()
  }

  /** The sprite owns the display from here on, unless this throws. */
  setDynamicDisplay(display: DynamicDisplay): void {
    if (this.ownsDynamicDisplay(display)) return
    const { alpha, tint, dynamicAlphaFilter } = this
    const retired = this.switchTo(display, dynamicStep)
    dynamicStep('创建透明度滤镜', () => {
      if (display.compositeAlpha) this.dynamicAlphaFilter = this.createAlphaFilter(alpha)
    })
    dynamicStep('同步透明度', () => {
      this.alpha = alpha
    })
    dynamicStep('清理序列帧', () => this.still.clearSequence())
    dynamicStep('释放静态纹理', () => this.still.show(Texture.EMPTY))
    dynamicStep('同步锚点', () => this.applyAnchor())
    dynamicStep('同步色调', () => {
      this.tint = tint
    })
    dynamicStep('同步滤镜', () => this.updateFilters())
    dynamicStep('销毁旧透明度滤镜', () => dynamicAlphaFilter?.destroy())
    dynamicStep('销毁旧 Runtime', () => retired?.destroy?.())
    this.invalidateRender()
  }

  clearDynamicDisplay(): void {
    if (!this.dynamicDisplay) return
    const { alpha, dynamicAlphaFilter } = this
    const retired = this.switchTo(undefined, staticStep)
    this.still.root.alpha = alpha
    staticStep('同步锚点', () => this.applyAnchor())
    staticStep('同步滤镜', () => this.updateFilters())
    staticStep('销毁透明度滤镜', () => dynamicAlphaFilter?.destroy())
    staticStep('销毁旧 Runtime', () => retired?.destroy?.())
    this.invalidateRender()
  }

  isDynamicDisplay(): boolean {
    return this.dynamicDisplay !== undefined
  }

  ownsDynamicDisplay(display: DynamicDisplay): boolean {
    return this.dynamicDisplay === display
  }

  getDifferentialPortraitState(): DifferentialPortraitConfig | undefined {
    return this.dynamicDisplay?.getDifferentialState?.()
  }

  canUpdateLive2DPresentation(request: Live2DPortraitConfig): boolean {
    return this.dynamicDisplay?.canUpdateLive2DPresentation?.(request) === true
  }

  updateLive2DPresentation(request: Live2DPortraitConfig): boolean {
    if (this.dynamicDisplay?.updateLive2DPresentation?.(request) !== true) return false
    this.invalidateRender()
    return true
  }

  canUpdateSpinePresentation(request: SpinePortraitConfig): boolean {
    return this.dynamicDisplay?.canUpdateSpinePresentation?.(request) === true
  }

  updateSpinePresentation(request: SpinePortraitConfig): boolean {
    if (this.dynamicDisplay?.updateSpinePresentation?.(request) !== true) return false
    // Another skin or animation has other bounds.
    this.applyAnchor()
    this.invalidateRender()
    return true
  }

  beginExpressionCrossfade(durationMs: number): boolean {
    this.crossfades.cancel()
    return !this.isInSeekMode && this.crossfades.begin(durationMs, this.dynamicDisplay)
  }

  commitExpressionCrossfade(): boolean {
    if (this.isInSeekMode) this.crossfades.cancel()
    if (!this.crossfades.commit(this.activeDisplayObject)) return false
    this.invalidateRender()
    return true
  }

  cancelExpressionCrossfade(): void {
    this.crossfades.cancel()
  }

  clearExpressionCrossfades(): void {
    if (this.crossfades.clear()) this.invalidateRender()
  }

  hasActiveExpressionCrossfade(): boolean {
    return this.crossfades.isActive
  }

  addChild(child: StageSprite): Container {
    const object = this.activeDisplayObject.addChild(child.rawSprite)
    this.invalidateRender()
    return object
  }

  removeChild(child: StageSprite): Container {
    const object = this.activeDisplayObject.removeChild(child.rawSprite)
    this.invalidateRender()
    return object
  }

  clearChildren(): Container[] {
    this.crossfades.clear()
    const children = this.activeDisplayObject.children.filter((child) => child !== this.picture)
    for (const child of children) child.removeFromParent()
    this.invalidateRender()
    return children
  }

  setSeekMode(on: boolean): void {
    this.isInSeekMode = on
    if (on) {
      this.clearExpressionCrossfades()
      this.still.hide()
    } else this.forceLoadTexture()
  }

  needsContinuousUpdates(): boolean {
    return (
      this.dynamicDisplay?.update !== undefined ||
      this.still.isAnimating ||
      this.crossfades.isActive ||
      this.hasRunningFilter()
    )
  }

  onUpdate(delta: number): boolean {
    const frames = Math.max(0, delta)
    const ms = (frames * 1000) / FRAMES_PER_SECOND
    const display = this.dynamicDisplay
    const displayChanged = display?.update !== undefined && display.update(frames / FRAMES_PER_SECOND) !== false
    const ghostsFaded = this.crossfades.advance(ms)
    const sequenceRan = this.still.advance(ms) || this.still.isAnimating
    for (const filter of this.filters) filter.onUpdate(this, frames)
    return displayChanged || ghostsFaded || sequenceRan || this.hasRunningFilter()
  }

  /** Sprite filters and external filters are not the sprite's to destroy, nor is its container. */
  dispose(): void {
    this.setRenderInvalidationCallback(undefined)
    this.crossfades.cancel()
    this.crossfades.clear()
    const { dynamicDisplay, dynamicAlphaFilter } = this
    this.dynamicDisplay = undefined
    this.dynamicAlphaFilter = undefined
    disposalStep('销毁动态透明度滤镜', () => dynamicAlphaFilter?.destroy())
    disposalStep('销毁动态 Runtime', () => dynamicDisplay?.destroy?.())
    disposalStep('销毁 Reveal 滤镜', () => this.clearRevealFilter())
    disposalStep('清理序列帧', () => this.still.clearSequence())
    disposalStep('摘除精灵滤镜', () => this.clearFilters())

    this.cameraFadeFilter = undefined
    const ownedFilters = this.takeOwnedFilters()
    disposalStep('摘除持久材质滤镜', () => this.updateFilters())
    for (const filter of ownedFilters) disposalStep('销毁持久材质滤镜', () => filter.destroy())
    disposalStep('归还纹理驻留', () => this.still.show(Texture.EMPTY))
  }

  private hasRunningFilter(): boolean {
    return this.filters.some((filter) => filter.continuous) || hasContinuousFilter(this.activeDisplayObject)
  }

  /** Returns the previous display when it is the caller's to destroy, that is when no crossfade wants it. */
  private switchTo(display: DynamicDisplay | undefined, step: typeof dynamicStep): DynamicDisplay | undefined {
    const previous = this.dynamicDisplay
    replaceDisplayObject(this.activeDisplayObject, display?.displayObject ?? this.still.root)
    this.dynamicDisplay = display
    this.dynamicAlphaFilter = undefined
    const isAdopted = previous !== undefined && this.crossfades.adopt(previous)
    step('迁移换表情残影', () => this.crossfades.moveGhostsTo(this.activeDisplayObject))
    return isAdopted ? undefined : previous
  }
}
