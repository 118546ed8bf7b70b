import type { Size } from '@engine/base/coordinates'
import { createLogger } from '@engine/base/log'
import { isPositive } from '@engine/base/numbers'
import { clampRenderScaleToTextureSize, resolveRenderScale } from '@engine/content/display/graphics'
import type { EngineConfig } from '@engine/types/engine-config'
import { Container, Rectangle, RenderTexture, Sprite, type WebGLRenderer } from 'pixi.js'
import { filtersOf } from './filter-list'
import { releaseStep } from './release-step'
import { registerRenderInvalidation, unregisterRenderInvalidation } from './render-invalidation'
import { registerScreenshotCanvasProvider } from './screenshot-providers'
import { markSoftwareDrawing } from './software-drawing'
import { createSyncRenderer, extractCanvas } from './sync-renderer'
import { type LayerCanvas, WebGLContextManager } from './webgl-context-manager'

const log = createLogger('[渲染层]')

interface LayerSurfaceOptions {
  layerName: string
  config: EngineConfig
  /** The size at which the game is shown on the page. */
  displaySize: Size
  onInvalidated(): void
  onContextLost(event: Event): void
  onContextRestored(): void
}

/**
 * One layer's canvas with all that belongs to its WebGL context. The content is drawn into a texture and that
 * texture onto the canvas, so a picture can be held, shown again and captured without drawing the content.
 */
export class LayerSurface {
  readonly renderer: WebGLRenderer
  readonly maximumTextureSize: number | undefined
  /** Canvas pixels per design pixel. */
  readonly resolution: number
  /** A filter area moves with its container, so the one that carries it stays put and the camera moves `content`. */
  readonly filterContainer = new Container()
  readonly content = new Container()
  private readonly renderTexture: RenderTexture
  private readonly finalSprite: Sprite
  private readonly stage = new Container()
  private readonly releaseScreenshotProvider: () => void
  private size: Size
  private isTextureBlank = true
  private isCanvasBlank = true

  constructor(
    readonly canvas: LayerCanvas,
    private readonly options: LayerSurfaceOptions,
  ) {
    const { width, height, graphicsRendering } = options.config
    this.size = { width, height }
    this.renderer = createSyncRenderer({
      canvas,
      width: 1,
      height: 1,
      resolution: 1,
      backgroundAlpha: 0,
      antialias: graphicsRendering?.antialias ?? true,
      autoDensity: true,
      powerPreference: 'high-performance',
    })
    // The browser would blend a blank canvas over the stage in every frame.
    canvas.style.visibility = 'hidden'
    canvas.addEventListener('webglcontextlost', options.onContextLost)
    canvas.addEventListener('webglcontextrestored', options.onContextRestored)

    const { gl } = this.renderer
    markSoftwareDrawing(gl)
    const limit: unknown = gl.getParameter(gl.MAX_TEXTURE_SIZE)
    this.maximumTextureSize = isPositive(limit) ? limit : undefined
    this.resolution = chooseRenderScale(options, this.maximumTextureSize)
    if (this.contextId !== undefined) {
      WebGLContextManager.getInstance().registerContext(this.contextId, gl, options.layerName)
    }

    // Without `dynamic` the final sprite would keep its old size after a resize.
    this.renderTexture = RenderTexture.create({ ...this.size, resolution: this.resolution, dynamic: true })
    this.finalSprite = this.stage.addChild(new Sprite(this.renderTexture))
    this.filterContainer.filterArea = new Rectangle(0, 0, width, height)
    this.filterContainer.addChild(this.content)
    registerRenderInvalidation(this.filterContainer, options.onInvalidated)
    this.releaseScreenshotProvider = registerScreenshotCanvasProvider(canvas, (size) => this.capture(size))
  }

  /** True some time before the event arrives. */
  get isContextLost(): boolean {
    return this.renderer.gl.isContextLost()
  }

  get contextId(): number | undefined {
    return this.canvas.__webglContextId
  }

  draw(): void {
    const isBlank = this.hasNothingToDraw()
    if (isBlank && this.isTextureBlank) return
    // Not sooner, since many layers are never drawn on, and the page waits while the buffers of a canvas are made.
    if (this.isTextureBlank) this.fitCanvas()
    this.renderer.render({ container: this.filterContainer, target: this.renderTexture, clear: true })
    this.isTextureBlank = isBlank
  }

  drawUnseen(object: Container): void {
    const target = RenderTexture.create({ width: 1, height: 1, resolution: 1 })
    try {
      this.renderer.render({ container: object, target })
    } finally {
      target.destroy(true)
    }
  }

  present(): void {
    if (this.isTextureBlank && this.isCanvasBlank) return
    this.renderer.render({ container: this.stage })
    this.isCanvasBlank = this.isTextureBlank
    this.canvas.style.visibility = this.isCanvasBlank ? 'hidden' : ''
  }

  resize(width: number, height: number): void {
    this.size = { width, height }
    if (!this.isTextureBlank) this.fitCanvas()
    this.renderTexture.resize(width, height)
    this.filterContainer.filterArea = new Rectangle(0, 0, width, height)
  }

  /** The picture last drawn, stretched to the size. */
  capture(size: Size): HTMLCanvasElement | undefined {
    const width = wholePixels(size.width)
    const height = wholePixels(size.height)
    const target = RenderTexture.create({ width, height, resolution: 1 })
    const sprite = new Sprite({ texture: this.renderTexture, width, height })
    try {
      this.renderer.render({ container: sprite, target, clear: true })
      return extractCanvas(this.renderer, target)
    } finally {
      sprite.destroy()
      target.destroy(true)
    }
  }

  private fitCanvas(): void {
    this.renderer.resize(this.size.width, this.size.height, this.resolution)
  }

  /** A filter may paint where there is no sprite. */
  private hasNothingToDraw(): boolean {
    const { content, filterContainer } = this
    return content.children.length === 0 && filtersOf(content).length === 0 && filtersOf(filterContainer).length === 0
  }

  /** Stops everything that could call back into the layer. */
  disconnect(): void {
    releaseStep('注销截图画布', this.releaseScreenshotProvider)
    this.canvas.removeEventListener('webglcontextlost', this.options.onContextLost)
    this.canvas.removeEventListener('webglcontextrestored', this.options.onContextRestored)
    unregisterRenderInvalidation(this.filterContainer)
  }

  /** The textures that sprites showed are the assets server's and survive. */
  destroy(): void {
    releaseStep('销毁离屏容器', () => this.filterContainer.destroy({ children: true }))
    releaseStep('销毁最终画布精灵', () => this.finalSprite.destroy())
    releaseStep('销毁渲染纹理', () => this.renderTexture.destroy(true))
    releaseStep('清空 stage', () => this.stage.destroy({ children: true }))
    releaseStep('销毁渲染器', () => this.renderer.destroy({ removeView: true }))
    releaseStep('销毁 WebGL 上下文', () => {
      if (this.contextId !== undefined) WebGLContextManager.getInstance().destroyContext(this.contextId)
    })
  }
}

function wholePixels(length: number): number {
  return Number.isFinite(length) ? Math.max(1, Math.round(length)) : 1
}

function chooseRenderScale({ config, displaySize }: LayerSurfaceOptions, maximumTextureSize?: number): number {
  const ratio = (shown: number, designed: number) => (shown > 0 ? shown / designed : 1)
  const displayScale = Math.min(ratio(displaySize.width, config.width), ratio(displaySize.height, config.height))
  const { minimum: min, maximum: max } = config.renderScaleLimits ?? {}
  const wanted = resolveRenderScale(config.graphicsRendering, window.devicePixelRatio, displayScale, min, max)
  const allowFraction = min !== undefined && min > 0 && min < 1
  const scale = clampRenderScaleToTextureSize(wanted, config.width, config.height, maximumTextureSize, allowFraction)
  if (scale < wanted) log.warn(`设备最大纹理尺寸不足，渲染倍率由 ${wanted}× 降为 ${scale}×`)
  return scale
}
