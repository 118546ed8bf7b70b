import { DisplayRefreshOpacityTransition } from '@engine/application/render/crossfade/opacity-transition'
import type { Size } from '@engine/base/coordinates'
import type { PreviewAnimationHandle } from '@engine/types/render'
import { type GlideHost, GlidingValue } from './gliding-value'

/** A scaled page rounds the element's edges, which would otherwise let a line of the stage through. */
const FULL_SCREEN_COMPOSITOR_EDGE_OVERSCAN = 4

/**
 * The opacity of the full-screen curtain. While a page element (the compositor) is attached the browser fades that,
 * and the canvas stays empty; without one the layer draws the cover at `canvasOpacity`.
 */
export class FullScreenCover {
  private readonly onCanvas: GlidingValue
  private readonly pauseSources = new Set<string>()
  private compositor?: DisplayRefreshOpacityTransition
  private look?: { cssColor: string; size: Size }
  private suppressed = false

  constructor(private readonly host: GlideHost) {
    this.onCanvas = new GlidingValue(host)
  }

  get opacity(): number {
    return this.compositor?.getOpacity() ?? this.onCanvas.value
  }

  get canvasOpacity(): number {
    return this.onCanvas.value
  }

  get hasCompositor(): boolean {
    return this.compositor !== undefined
  }

  get isSuppressed(): boolean {
    return this.suppressed
  }

  attach(element: HTMLElement): void {
    if (this.compositor?.getElement() === element) return
    const { opacity } = this
    this.compositor?.destroy()
    this.compositor = new DisplayRefreshOpacityTransition(element, opacity)
    this.paint()
    for (const source of this.pauseSources) this.compositor.setPauseSource(source, true)
    this.compositor.setPresentationSuppressed(this.suppressed)
    this.onCanvas.set(0)
  }

  /** Without an element, lets go of whichever is attached. */
  detach(element = this.compositor?.getElement()): void {
    if (!this.compositor || this.compositor.getElement() !== element) return
    const { opacity } = this
    this.compositor.destroy()
    this.compositor = undefined
    this.onCanvas.set(opacity)
  }

  setLook(cssColor: string, size: Size): void {
    this.look = { cssColor, size }
    if (!this.suppressed) this.paint()
  }

  set(opacity: number): void {
    if (this.compositor) this.compositor.setImmediate(opacity)
    else this.onCanvas.set(opacity)
  }

  /** Resolves on arrival or when another fade takes over, and rejects with a fault of the layer. */
  async fadeTo(opacity: number, durationMs: number): Promise<void> {
    const { compositor } = this
    if (!compositor) return this.onCanvas.moveTo(opacity, durationMs)
    const fade = compositor.transitionTo(opacity, durationMs)
    const stopWatchingFaults = this.host.onRenderFault((fault) => this.fail(fault))
    return fade.finally(stopWatchingFaults)
  }

  finish(): void {
    this.onCanvas.finish()
    this.compositor?.finishActive()
  }

  fail(error: unknown): void {
    this.compositor?.rejectActive(error)
  }

  setPauseSource(source: string, on: boolean): void {
    if (on) this.pauseSources.add(source)
    else this.pauseSources.delete(source)
    this.compositor?.setPauseSource(source, on)
  }

  /** While suppressed the element keeps the colour and opacity it last showed. */
  setSuppressed(suppressed: boolean): void {
    this.suppressed = suppressed
    if (!suppressed) this.paint()
    this.compositor?.setPresentationSuppressed(suppressed)
  }

  getPreviewAnimation(): PreviewAnimationHandle | undefined {
    return this.compositor?.getPreviewAnimation()
  }

  async waitForPresentation(): Promise<void> {
    await this.compositor?.waitForPresentation()
  }

  private paint(): void {
    if (!this.compositor || !this.look) return
    const { style } = this.compositor.getElement()
    const { cssColor, size } = this.look
    const overscan = FULL_SCREEN_COMPOSITOR_EDGE_OVERSCAN
    style.left = style.top = `${-overscan}px`
    style.width = `${size.width + 2 * overscan}px`
    style.height = `${size.height + 2 * overscan}px`
    // The page ignores a text that is no colour, and the cover is then black like the bands.
    style.backgroundColor = '#000000'
    style.backgroundColor = cssColor
  }
}
