import { createLogger } from '@engine/base/log'
import type { TweenGroup } from '@engine/base/tweens'
import type { QEVEngine } from '@engine/types/engine'
import type { SceneLayerApi } from '@engine/types/render'
import { SceneDisplayRefreshCrossfade } from './crossfade/scene-crossfade'
import { QEVRenderLayer } from './render-layer'
import { ensureTweenGroupFreezer } from './tween-group-freezer'

const log = createLogger('[渲染层]')

/** Draws the backgrounds, and its frames advance the engine's two tween groups for everyone. */
export class QEVSceneLayer extends QEVRenderLayer implements SceneLayerApi {
  protected override readonly layerName = 'QEVSceneLayer'
  protected override readonly tweenGroups: readonly TweenGroup[]
  private readonly distances = new Map<string, number>()
  private readonly crossfades = new Set<SceneDisplayRefreshCrossfade>()
  /** Raised by whatever makes the canvas's picture stale, which calls off a publication that is on its way. */
  private publishGeneration = 0
  private isPerformancePaused: boolean

  constructor(application: QEVEngine) {
    super(application)
    this.tweenGroups = [application.sceneTweenGroup, application.uiTweenGroup]
    const clock = application.getPerformanceAnimationClock()
    // Menus go on animating while a performance is paused, so the UI group is never frozen.
    ensureTweenGroupFreezer(application.sceneTweenGroup, clock)
    this.isPerformancePaused = clock.isPaused()
    clock.subscribe(({ paused }) => this.setScenePerformancePaused(paused))
  }

  setSceneLayerDistance(spriteId: string, distance: number): void {
    this.distances.set(spriteId, distance)
  }

  getSceneLayerDistance(spriteId: string): number {
    return this.distances.get(spriteId) || 1
  }

  removeSceneLayerDistance(spriteId: string): void {
    this.distances.delete(spriteId)
  }

  /**
   * Lays a still of the present picture over the canvas. The caller changes the scene beneath and calls `fadeOut`;
   * when it gets nothing, it changes the scene without a fade.
   */
  createDisplayRefreshCrossfade(): SceneDisplayRefreshCrossfade | undefined {
    const canvas = this.view()
    if (this.isInSeekMode || this.isInOffscreen) return undefined
    if (!canvas?.parentElement || canvas.width < 1 || canvas.height < 1) return undefined
    let snapshot: HTMLCanvasElement | undefined
    try {
      snapshot = this.captureScreenshotCanvas(canvas)
      if (!snapshot) return undefined
      canvas.after(this.styleAsOverlay(snapshot))
      return this.addCrossfade(snapshot)
    } catch (error) {
      snapshot?.remove()
      log.warn('无法创建场景交叉淡化，改为直接绘制', error)
      return undefined
    }
  }

  isDisplayRefreshCrossfadePaused(): boolean {
    return this.isRenderPaused || this.isPerformancePaused
  }

  setScenePerformancePaused(paused: boolean): void {
    this.isPerformancePaused = paused
    this.syncCrossfadePause()
  }

  cancelDisplayRefreshCrossfades(): void {
    for (const crossfade of this.crossfades) crossfade.destroy()
  }

  /** Lets the held crossfades go on, but only over a canvas that has committed a new picture. */
  publishSuppressedCrossfades(): void {
    const suppressed = [...this.crossfades].filter((crossfade) => crossfade.isPresentationSuppressed())
    if (suppressed.length === 0 || this.isInOffscreen) return
    const generation = ++this.publishGeneration
    const isStillValid = () =>
      generation === this.publishGeneration && !this.isInOffscreen && !this.isInSeekMode && !this.isRenderPaused
    const publish = async () => {
      if ((await this.waitForStableRenderCommit()) !== 'committed') return
      await Promise.all(suppressed.map((crossfade) => crossfade.publishAfterRenderCommit(isStillValid)))
    }
    // The wait rejects with the layer's fault, which has been logged and has failed the crossfades already.
    publish().catch(() => {})
  }

  override setRenderPaused(paused: boolean): void {
    if (paused) this.publishGeneration++
    super.setRenderPaused(paused)
    this.syncCrossfadePause()
    if (!paused) this.publishSuppressedCrossfades()
  }

  override startOffscreenRendering(): void {
    this.publishGeneration++
    for (const crossfade of this.crossfades) crossfade.setPresentationSuppressed(true)
    super.startOffscreenRendering()
  }

  override stopOffscreenRendering(): void {
    super.stopOffscreenRendering()
    this.publishSuppressedCrossfades()
  }

  override setSeekMode(on: boolean): void {
    if (on) this.publishGeneration++
    super.setSeekMode(on)
    if (!on) this.publishSuppressedCrossfades()
  }

  override clearAllSprites(): void {
    this.cancelDisplayRefreshCrossfades()
    super.clearAllSprites()
  }

  override destroyLayer(): void {
    this.publishGeneration++
    this.cancelDisplayRefreshCrossfades()
    super.destroyLayer()
  }

  protected override completeActiveAnimationsForSeek(): void {
    for (const crossfade of this.crossfades) crossfade.finishForSeek()
  }

  protected override onRenderContextLost(): void {
    this.publishGeneration++
    for (const crossfade of this.crossfades) crossfade.protectFromUnavailableCanvas()
  }

  protected override onRenderContextRestored(): void {
    this.publishSuppressedCrossfades()
  }

  private styleAsOverlay(snapshot: HTMLCanvasElement): HTMLCanvasElement {
    const { width, height } = this.application.getConfig()
    // The capture for save thumbnails knows the overlay by this attribute.
    snapshot.setAttribute('data-qev-scene-crossfade-overlay', 'true')
    Object.assign(snapshot.style, {
      position: 'absolute',
      left: '0',
      top: '0',
      width: `${width}px`,
      height: `${height}px`,
      pointerEvents: 'none',
      willChange: 'opacity',
    })
    return snapshot
  }

  private addCrossfade(snapshot: HTMLCanvasElement): SceneDisplayRefreshCrossfade {
    const crossfade = new SceneDisplayRefreshCrossfade(snapshot, () => {
      stopWatchingFaults()
      this.crossfades.delete(crossfade)
    })
    this.crossfades.add(crossfade)
    const stopWatchingFaults = this.onRenderFault((fault) => crossfade.fail(fault))
    crossfade.setPaused(this.isDisplayRefreshCrossfadePaused())
    return crossfade
  }

  private syncCrossfadePause(): void {
    for (const crossfade of this.crossfades) crossfade.setPaused(this.isDisplayRefreshCrossfadePaused())
  }
}
