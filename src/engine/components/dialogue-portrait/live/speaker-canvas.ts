/*
 * Draws the live portrait of a dialogue box on a canvas of its own and fades out the portraits it
 * replaces. `present` and `clearUnlessOf` change what is shown and then pass through `setActive`,
 * which draws once and decides whether the ticker runs. While it runs, `advance` moves the model
 * and the fades forward. A replaced portrait stays on the stage in `fades` until its time is up,
 * the box is hidden or it is presented again.
 */
import { attachFilter, detachFilter } from '@engine/application/render/filter-list'
import { registerScreenshotCanvasProvider } from '@engine/application/render/screenshot-providers'
import { createSyncRenderer } from '@engine/application/render/sync-renderer'
import { WebGLContextManager } from '@engine/application/render/webgl-context-manager'
import type { Size } from '@engine/base/coordinates'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { AlphaFilter, Container, Ticker, type WebGLRenderer } from 'pixi.js'
import { fitPortraitDisplay, type PortraitFit } from './fit-display'

interface ShownPortrait {
  display: PortraitDisplay
  characterId: string | undefined
  fit: PortraitFit
}

const log = createLogger('[对白头像]')

const MAX_RESOLUTION = 2
const CONTEXT_NAME = 'DialoguePortrait'

/** A display that was replaced. A filter fades it as one picture, so that its parts do not show through each other. */
interface Fade {
  filter: AlphaFilter
  remainingMs: number
  durationMs: number
}

/** A small WebGL canvas that fills its host element and shows one live portrait. It owns none of the displays. */
export class SpeakerCanvas {
  private readonly canvas: HTMLCanvasElement
  private readonly contextId: number
  private readonly renderer: WebGLRenderer
  private readonly stage = new Container()
  /** Its own, so that a hidden box costs nothing whatever the stage does. */
  private readonly ticker = new Ticker()
  private readonly sizeObserver = new ResizeObserver(() => this.redraw())
  private readonly releaseScreenshotProvider: () => void
  /**
   * Keyed by root object, so that a portrait that returns during its fade can be found.
   */
  private readonly fades = new Map<Container, Fade>()
  private shown: ShownPortrait | undefined
  private active = false

  /** Throws when the page cannot have another WebGL context. */
  constructor(
    private readonly host: HTMLElement,
    maxFPS: number,
  ) {
    const contexts = WebGLContextManager.getInstance()
    const { canvas, id } = contexts.createOffscreenCanvas(host, CONTEXT_NAME)
    this.canvas = canvas
    this.contextId = id
    try {
      const resolution = Math.min(window.devicePixelRatio || 1, MAX_RESOLUTION)
      const look = { backgroundAlpha: 0, antialias: true, powerPreference: 'high-performance' } as const
      // The size of 1 by 1 is provisional; `redraw` takes the real one from the host.
      this.renderer = createSyncRenderer({ canvas, width: 1, height: 1, resolution, ...look })
      contexts.registerContext(id, this.renderer.gl)
    } catch (error) {
      // The canvas may already hold a context although the renderer failed. Losing it frees it
      // early, and `attempt` keeps an error here from hiding the first one or skipping the release
      // below.
      attempt(() =>
        (canvas.getContext('webgl2') ?? canvas.getContext('webgl'))?.getExtension('WEBGL_lose_context')?.loseContext(),
      )
      contexts.destroyContext(id)
      throw error
    }
    Object.assign(canvas.style, { width: '100%', height: '100%', opacity: '0' })
    Object.assign(canvas.dataset, { testid: 'dialogue-dynamic-speaker-portrait', ready: 'false' })
    canvas.setAttribute('aria-hidden', 'true')
    // A restored context starts empty, so the picture is drawn again, and the ticker restarts if a
    // failed frame had stopped it.
    canvas.addEventListener('webglcontextrestored', () => this.setActive(this.active))
    this.releaseScreenshotProvider = registerScreenshotCanvasProvider(canvas, (size) => this.capture(size))
    this.ticker.maxFPS = maxFPS
    this.ticker.add(({ deltaMS }) => this.advance(deltaMS))
    this.sizeObserver.observe(host)
  }

  get isActive(): boolean {
    return this.active
  }

  /** The display shown before fades out above the new one. */
  present(shown: ShownPortrait, crossfadeMs: number): void {
    const next = shown.display.displayObject
    if (next !== this.shown?.display.displayObject) {
      // If this portrait is itself fading out, its filter has to come off before it is shown anew.
      this.endFade(next)
      this.takeOff(crossfadeMs)
      this.stage.addChildAt(next, 0)
    }
    this.shown = shown
    this.canvas.style.opacity = '1'
    this.canvas.dataset.ready = 'true'
    this.setActive(this.active)
  }

  /** Takes off the face of any other character. Returns whether there was one. */
  clearUnlessOf(characterId: string | undefined, fadeMs: number): boolean {
    if (!this.shown || this.shown.characterId === characterId) return false
    this.takeOff(fadeMs)
    this.canvas.dataset.ready = 'false'
    this.setActive(this.active)
    return true
  }

  setActive(isActive: boolean): void {
    this.active = isActive
    // Fades cannot go on without the ticker, so they end at once when the box is hidden.
    if (!isActive) for (const object of this.fades.keys()) this.endFade(object)
    this.redraw()
    if (isActive && (this.shown || this.fades.size > 0)) this.ticker.start()
    else this.ticker.stop()
  }

  destroy(): void {
    this.ticker.destroy()
    this.sizeObserver.disconnect()
    this.releaseScreenshotProvider()
    for (const object of this.fades.keys()) this.endFade(object)
    this.shown = undefined
    // Detached first, so that destroying the stage leaves the display to its owner.
    this.stage.removeChildren()
    this.stage.destroy()
    this.renderer.destroy()
    WebGLContextManager.getInstance().destroyContext(this.contextId)
  }

  private redraw(): void {
    const { clientWidth: width, clientHeight: height } = this.host
    // A host without a size, such as a hidden one, keeps the last picture.
    if (width <= 0 || height <= 0) return
    const { screen } = this.renderer
    if (screen.width !== width || screen.height !== height) this.renderer.resize(width, height)
    if (this.shown) fitPortraitDisplay(this.shown.display, { width, height }, this.shown.fit)
    this.renderer.render(this.stage)
  }

  private advance(elapsedMs: number): void {
    try {
      // The model is updated even during a fade, as `update` comes first in the condition. Only a
      // result of false counts as unchanged, so with no portrait shown this is true.
      const hasChanged = this.shown?.display.update(elapsedMs / 1000) !== false || this.fades.size > 0
      for (const [object, fade] of this.fades) {
        fade.remainingMs -= elapsedMs
        // With 300 of 400 ms left the alpha is 0.75.
        fade.filter.alpha = fade.remainingMs / fade.durationMs
        // An owner may destroy a display during its fade, and a destroyed object must not be
        // drawn.
        if (fade.remainingMs <= 0 || object.destroyed) this.endFade(object)
      }
      // Follows the loop, so the frame in which a fade ends is drawn without the old portrait.
      if (hasChanged) this.renderer.render(this.stage)
      if (!this.shown && this.fades.size === 0) this.ticker.stop()
    } catch (error) {
      // The picture stands until the next portrait, instead of failing at every frame.
      this.ticker.stop()
      log.warn('动态模型绘制失败', error)
    }
  }

  private takeOff(fadeMs: number): void {
    const object = this.shown?.display.displayObject
    this.shown = undefined
    // An inactive box has no running ticker, so the portrait goes at once.
    if (object && this.active && fadeMs > 0) this.beginFade(object, fadeMs)
    else object?.removeFromParent()
  }

  private beginFade(object: Container, durationMs: number): void {
    // Both are inherited so that the portrait keeps its sharpness when the fade starts.
    const filter = new AlphaFilter({ alpha: 1, resolution: 'inherit', antialias: 'inherit' })
    attachFilter(object, filter)
    this.fades.set(object, { filter, remainingMs: durationMs, durationMs })
  }

  private endFade(object: Container): void {
    const fade = this.fades.get(object)
    // Does nothing for an object that is not fading, so callers need not check.
    if (!fade) return
    this.fades.delete(object)
    detachFilter(object, fade.filter)
    fade.filter.destroy()
    object.removeFromParent()
  }

  /** The canvas can be read only in the task that drew it. */
  private capture({ width, height }: Size): HTMLCanvasElement {
    const copy = Object.assign(document.createElement('canvas'), {
      width: Math.max(1, width),
      height: Math.max(1, height),
    })
    this.renderer.render(this.stage)
    copy.getContext('2d')?.drawImage(this.canvas, 0, 0, copy.width, copy.height)
    return copy
  }
}
