/*
 * Draws one canvas of the stage and decides when that is needed. A change raises a revision number
 * and puts the layer on the shared ticker; a frame then advances tweens and sprites, draws
 * offscreen if the picture may have changed, presents it and answers the waits that the drawn
 * revision covers. The layer leaves the ticker when it is idle, paused, seeking, faulted or
 * without a context. Its surface and frame loop exist only between initLayer and destroyLayer, so
 * most methods do nothing outside that span.
 */
import type { Size } from '@engine/base/coordinates'
import { Listeners } from '@engine/base/listeners'
import { createLogger } from '@engine/base/log'
import type { TweenGroup } from '@engine/base/tweens'
import { resolveEffectQuality, resolveEffectResolution, resolveFrameRate } from '@engine/content/display/graphics'
import type { QEVEngine } from '@engine/types/engine'
import type { EffectQuality } from '@engine/types/engine-config'
import type { RenderCommitResult, RenderLayerApi } from '@engine/types/render'
import type { Container, Texture } from 'pixi.js'
import { CommitWaiters } from './commit-waiters'
import { hasContinuousFilter } from './filter-list'
import { LayerContent } from './layer-content'
import { LayerFault } from './layer-fault'
import { LayerFrameLoop } from './layer-frame-loop'
import { LayerSurface } from './layer-surface'
import { releaseStep } from './release-step'
import { capFrameRate } from './render-ticker'
import { uploadTextures } from './texture-upload'
import { isTweenGroupFrozen } from './tween-group-freezer'

const log = createLogger()

/** One layer of the stage. It is on the ticker only while it has something to draw, and idle without a canvas. */
export class QEVRenderLayer extends LayerContent implements RenderLayerApi {
  /** For logs and the context manager; class names do not survive minification. */
  protected readonly layerName: string = 'QEVRenderLayer'
  /** Advanced in this order on every frame. */
  protected readonly tweenGroups: readonly TweenGroup[] = []
  /**
   * Stops only the drawing, while updates go on; a render pause takes the layer off the ticker
   * altogether.
   */
  protected isInOffscreen = false
  protected isRenderPaused = false
  protected isWebGLContextLost = false
  /** Undone when the surface goes. */
  protected readonly surfaceSubscriptions: (() => void)[] = []

  private surface: LayerSurface | undefined
  private loop: LayerFrameLoop | undefined
  private readonly waiters = new CommitWaiters()
  private readonly fault = new LayerFault()
  private readonly presentedListeners = new Listeners('[渲染层] 出画监听器执行失败:')
  private readonly effectQuality: EffectQuality
  private maxFPS: number
  private isDestroying = false
  private needsRender = true
  /** An animation that ends between two frames still owes its last picture. */
  private wasAnimating = false
  /**
   * Grows with each request for a new picture. Waits are filed under it and answered with the
   * revision last drawn, which the next field holds.
   */
  private renderRevision = 0
  private offscreenRenderedRevision = 0

  constructor(application: QEVEngine) {
    super(application)
    const { graphicsRendering } = application.getConfig()
    this.maxFPS = resolveFrameRate(graphicsRendering)
    this.effectQuality = resolveEffectQuality(graphicsRendering)
  }

  initLayer(canvas: HTMLCanvasElement): void {
    const displaySize = this.application.getRootContainerElement().getBoundingClientRect()
    if (this.surface) {
      log.warn(`⚠️ [渲染层] ${this.layerName} 已经初始化，先销毁旧的画布`)
      this.destroyLayer()
    }
    this.surface = new LayerSurface(canvas, {
      layerName: this.layerName,
      config: this.application.getConfig(),
      displaySize,
      onInvalidated: () => this.requestRender(),
      onContextLost: (event) => this.handleContextLost(event),
      onContextRestored: () => this.handleContextRestored(),
    })
    this.loop = new LayerFrameLoop(this.application.getRenderTicker(), {
      advancesTweens: this.tweenGroups.length > 0,
      update: (delta) => this.runUpdate(delta),
      commit: () => this.runCommit(),
    })
    // The loop is new, so a frame rate set before this call is applied to its ticker only now.
    this.setMaxFPS(this.maxFPS)
    for (const group of this.tweenGroups) {
      // A faulted layer stays off the ticker, where a new tween would never end, so its group is
      // drained instead.
      const wake = () => (this.fault.isRaised ? this.fault.drainSoon(group) : this.requestRender())
      this.surfaceSubscriptions.push(group.onAdd(wake))
    }
    this.onAfterInit()
    // A new layer still owes its first picture, so this puts it on the ticker unless something
    // such as a pause stops it.
    this.syncTickerState()
  }

  /** Afterwards the layer is as constructed and may be initialised again. */
  destroyLayer(): void {
    // Callbacks during the teardown may reach back into the layer. While this is set, redraw
    // requests are ignored and new waits are skipped, so nothing gets back on the ticker.
    this.isDestroying = true
    this.waiters.skipAll()
    releaseStep('解绑统一 ticker', () => this.loop?.detach())
    this.surface?.disconnect()
    // Taking the callbacks out of the array as they run keeps a later teardown from calling them
    // again.
    for (const unsubscribe of this.surfaceSubscriptions.splice(0)) unsubscribe()
    // The content goes while its surface still exists; the surface is destroyed last.
    this.destroyContent()
    this.surface?.destroy()

    this.surface = undefined
    this.loop = undefined
    this.fault.clear()
    this.isInOffscreen = false
    this.isInSeekMode = false
    this.isWebGLContextLost = false
    this.needsRender = true
    this.renderRevision = 0
    this.offscreenRenderedRevision = 0
    this.isDestroying = false
  }

  view(): HTMLCanvasElement | undefined {
    return this.surface?.canvas
  }

  resize(width: number, height: number): void {
    if (!this.surface) return
    log.debug(() => `📐 [渲染层] 调整尺寸: ${width}x${height}`)
    this.surface.resize(width, height)
    this.markRenderDirty()
  }

  getOffscreenContainer(): Container | undefined {
    return this.surface?.content
  }

  getFilterContainer(): Container | undefined {
    return this.surface?.filterContainer
  }

  getRenderResolution(): number | undefined {
    return this.surface?.resolution
  }

  getMaximumTextureSize(): number | undefined {
    return this.surface?.maximumTextureSize
  }

  getEffectResolution(): number {
    return resolveEffectResolution(this.getRenderResolution() ?? 1, this.effectQuality)
  }

  captureScreenshotCanvas(size: Size): HTMLCanvasElement | undefined {
    return this.surface?.capture(size)
  }

  async prepareTextures(textures: readonly (Texture | null | undefined)[]): Promise<void> {
    const { surface } = this
    if (!surface) return
    // The check turns false once the layer has been destroyed or given another surface, which can
    // happen while the upload is under way.
    await uploadTextures(surface.renderer, textures, { name: this.layerName, isAlive: () => this.surface === surface })
  }

  drawUnseen(object: Container): void {
    if (!this.isWebGLContextLost) this.surface?.drawUnseen(object)
  }

  /**
   * The flag says that a picture is owed, the revision says which one. Both are needed, because a
   * request made during a draw must not be settled by that draw.
   */
  markRenderDirty(): void {
    if (this.isDestroying) return
    this.renderRevision += 1
    this.needsRender = true
    this.syncTickerState()
  }

  requestRender(): void {
    this.markRenderDirty()
  }

  waitForRenderCommit(): Promise<RenderCommitResult> {
    // No new picture can be expected soon in these states, so a plain wait gives up at once. The
    // stable variant leaves out this check and sits them out.
    const isInterrupted = this.isWebGLContextLost || this.isRenderPaused || this.isPictureFrozen()
    return isInterrupted ? Promise.resolve('skipped') : this.waitForNextRevision(false)
  }

  waitForStableRenderCommit(): Promise<RenderCommitResult> {
    return this.waitForNextRevision(true)
  }

  onRenderFault(listener: (fault: unknown) => void): () => void {
    return this.fault.subscribe(listener)
  }

  onPresented(listener: () => void): () => void {
    return this.presentedListeners.add(listener)
  }

  /** The ticker is shared, so the value set last holds for all layers. */
  setMaxFPS(fps: number): void {
    this.maxFPS = fps
    if (this.loop) capFrameRate(this.loop.ticker, fps)
  }

  setRenderPaused(paused: boolean): void {
    this.isRenderPaused = paused
    // Stable waits stay open, and needsRender is left alone, so a change made during the pause is
    // drawn when it ends.
    if (paused) this.waiters.skipPlain()
    this.syncTickerState()
  }

  startOffscreenRendering(): void {
    this.isInOffscreen = true
    this.waiters.skipPlain()
  }

  stopOffscreenRendering(): void {
    this.isInOffscreen = false
    // Sprites and tweens went on moving without being drawn, so a new picture is owed even if
    // nobody asked for one.
    this.markRenderDirty()
  }

  onPresentationHoldChanged(held: boolean): void {
    if (held) this.waiters.skipPlain()
    else this.markRenderDirty()
  }

  setSeekMode(on: boolean): void {
    if (this.isInSeekMode === on) return
    log.debug(() => `⏩ [渲染层] ${on ? '进入' : '退出'}定位模式`)
    // Subclasses finish their running animations before the flag is set, while the layer still
    // counts as playing.
    if (on) this.completeActiveAnimationsForSeek()
    this.isInSeekMode = on
    // The flag is already set here, so code that wakes up from a skipped wait cannot file a new
    // one during the seek.
    if (on) this.waiters.skipAll()
    for (const sprite of this.sprites) sprite.setSeekMode(on)
    this.syncTickerState()
    // Sprites are reloaded only on leaving the seek, and only if there is a container to load them
    // into.
    if (!on && this.surface) this.reloadSpritesAfterSeek(this.surface.content)
  }

  protected onAfterInit(): void {
    // Tied to the surface, so a second initialisation does not subscribe twice. A subclass that
    // overrides this hook must call it to keep following the resolution.
    this.surfaceSubscriptions.push(
      this.application.on('resolution_changed', (width, height) => this.resize(width, height)),
    )
  }

  protected onRenderContextLost(): void {}

  protected onRenderContextRestored(): void {}

  protected completeActiveAnimationsForSeek(): void {}

  private waitForNextRevision(stable: boolean): Promise<RenderCommitResult> {
    // Tested before the fault, so a faulted layer that is seeking or has no surface answers with
    // skipped and does not reject.
    if (!this.surface || this.isDestroying || this.isInSeekMode) return Promise.resolve('skipped')
    if (this.fault.isRaised) return Promise.reject(this.fault.error)
    // Raises the revision before the wait is filed. At revision 4 the wait is filed under 5, which
    // only a draw begun from now on can reach.
    this.markRenderDirty()
    return this.waiters.add(this.renderRevision, stable)
  }

  private syncTickerState(): void {
    const isStopped =
      this.isDestroying || this.isWebGLContextLost || this.fault.isRaised || this.isInSeekMode || this.isRenderPaused
    // Any reason to stop outweighs work still to be done. needsRender keeps the layer running for
    // one owed picture, continuous work for as long as it lasts.
    this.loop?.setRunning(!isStopped && (this.needsRender || this.hasContinuousWork()))
  }

  private hasContinuousWork(): boolean {
    // Such sprites keep the layer on the ticker, but their frames are drawn only when an update
    // reports a change.
    return this.isAnimating() || this.sprites.some((sprite) => sprite.needsContinuousUpdates())
  }

  /** Work that does not say whether it changed the picture, and so is drawn on every frame. */
  private isAnimating(): boolean {
    if (this.effects.length > 0 || this.tweenGroups.some((group) => !group.isEmpty)) return true
    const { surface } = this
    return !!surface && (hasContinuousFilter(surface.filterContainer) || hasContinuousFilter(surface.content))
  }

  /** Everything goes on moving, but the canvas keeps its last picture. */
  private isPictureFrozen(): boolean {
    return this.isInOffscreen || this.application.isPresentationHeld()
  }

  private runUpdate(delta: number): boolean {
    try {
      return this.onUpdate(delta)
    } catch (error) {
      this.handleRenderPipelineFailure('更新 RenderTexture', error)
      return false
    }
  }

  /** Returns whether the canvas is to be presented. */
  private onUpdate(delta: number): boolean {
    // Read before the groups advance, because a tween that ends in this very update leaves its
    // group empty and would no longer count.
    const isAnimated = this.wasAnimating || this.isAnimating()
    for (const group of this.tweenGroups) {
      if (!isTweenGroupFrozen(group)) group.update()
    }
    const spritesChanged = this.updateContent(delta)
    // A completion callback may have started a seek or destroyed the layer.
    if (!this.surface || this.surface.isContextLost || this.isInSeekMode) return false
    // Nothing is drawn, so needsRender and the drawn revision stay as they were. An open stable
    // wait lies above that revision and is not answered by the commit.
    if (this.isPictureFrozen()) return true

    const mustDraw = this.needsRender || isAnimated || spritesChanged
    if (mustDraw) this.drawOffscreen(this.surface)
    // In the frame that ends the last tween, isAnimated was still true and the end position was
    // drawn. This now turns false, and the sync below can take the layer off the ticker.
    this.wasAnimating = this.isAnimating()
    this.syncTickerState()
    return mustDraw
  }

  private drawOffscreen(surface: LayerSurface): void {
    this.placeAnchoredEffects(surface.content)
    // Read after the effects are placed and before the draw. If the draw itself raises the
    // revision from 7 to 8, only 7 counts as drawn and needsRender stays true for another frame.
    const revision = this.renderRevision
    surface.draw()
    this.offscreenRenderedRevision = revision
    this.needsRender = this.renderRevision > revision
  }

  private runCommit(): void {
    try {
      this.surface?.present()
      // Waits are answered only after presenting, and with the revision that was drawn, which may
      // be older than the newest request.
      this.waiters.commit(this.offscreenRenderedRevision)
      this.presentedListeners.notify()
    } catch (error) {
      this.handleRenderPipelineFailure('提交 Canvas', error)
    }
  }

  private handleRenderPipelineFailure(stage: string, error: unknown): void {
    // Cleared so that the owed picture does not put the failed layer back on the ticker.
    this.needsRender = false
    // An error on a lost context does not count as a fault of the layer: plain waits are skipped
    // and stable ones stay open for the restore. Any other error rejects all waits and isolates
    // this layer. The surface is asked too, because it may know of the loss before the event
    // arrives.
    if (this.isWebGLContextLost || this.surface?.isContextLost) {
      this.waiters.skipPlain()
    } else {
      this.waiters.rejectAll(error)
      this.fault.raise(error, this.tweenGroups)
      log.error(`❌ [渲染层] ${stage}失败，已隔离当前图层`, { layer: this.layerName, error })
    }
    this.loop?.detach()
  }

  private handleContextLost(event: Event): void {
    // Otherwise the browser never restores the context.
    event.preventDefault()
    // Set before the hook and the sync, so both already find the context lost.
    this.isWebGLContextLost = true
    this.onRenderContextLost()
    this.waiters.skipPlain()
    this.syncTickerState()
    log.error('❌ [渲染层] WebGL 上下文丢失', {
      layer: this.layerName,
      contextId: this.surface?.contextId,
      maximumTextureSize: this.getMaximumTextureSize(),
      defaultPrevented: event.defaultPrevented,
    })
  }

  private handleContextRestored(): void {
    log.warn('♻️ [渲染层] WebGL 上下文已恢复', { layer: this.layerName, contextId: this.surface?.contextId })
    this.isWebGLContextLost = false
    // The loss itself may have been the fault: a context can fail before it says that it is lost.
    this.fault.clear()
    // Comes after the flag and the fault are cleared, since the ticker sync inside would otherwise
    // still count the layer as stopped.
    this.markRenderDirty()
    this.onRenderContextRestored()
  }
}
