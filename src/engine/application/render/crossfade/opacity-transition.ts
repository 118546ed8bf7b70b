import { unlessFailing } from '@engine/base/errors'
import { clamp, clamp01, finiteOr, lerp } from '@engine/base/numbers'
import { waitForPaint } from '@engine/base/paint'
import type { PreviewAnimationHandle } from '@engine/types/render'

export const DISPLAY_REFRESH_RENDER_PAUSE_SOURCE = 'render'
export const DISPLAY_REFRESH_PERFORMANCE_PAUSE_SOURCE = 'performance'

const SAME_OPACITY_TOLERANCE = 0.000001

interface Fade {
  readonly from: number
  readonly target: number
  readonly durationMs: number
  readonly resolve: () => void
  readonly reject: (error: unknown) => void
  isStarted: boolean
  /** Counted only while there is no `animation`, which keeps its own time. */
  elapsedMs: number
  animation?: Animation
  frame?: number
  lastFrameMs?: number
}

/**
 * Fades an element on the page's own frames, so the fade stays smooth under a low frame-rate cap and leaves the render
 * ticker asleep. It stands still while it is paused or suppressed; while suppressed it also writes nothing.
 */
export class DisplayRefreshOpacityTransition {
  private readonly pauseSources = new Set<string>()
  private active?: Fade
  private currentOpacity = 0
  private isSuppressed = false
  private isDestroyed = false

  constructor(
    private readonly element: HTMLElement,
    opacity = 0,
  ) {
    this.write(opacity)
  }

  getElement(): HTMLElement {
    return this.element
  }

  getOpacity(): number {
    const fade = this.active
    if (!fade?.animation) return this.currentOpacity
    const computed = Number.parseFloat(getComputedStyle(this.element).opacity)
    if (Number.isFinite(computed)) return computed
    // An element outside the page has no computed style.
    const progress = fade.animation.effect?.getComputedTiming().progress
    return typeof progress === 'number' ? lerp(fade.from, fade.target, progress) : this.currentOpacity
  }

  setImmediate(opacity: number): void {
    this.cancelActive()
    this.write(opacity)
  }

  /** Resolves when the fade ends or is cancelled, and rejects when it fails. */
  transitionTo(opacity: number, duration: number): Promise<void> {
    if (this.isDestroyed) return Promise.resolve()
    this.cancelActive()
    const from = this.currentOpacity
    const target = clampOpacity(opacity)
    const durationMs = finiteOr(duration, 0)
    if (durationMs <= 0 || Math.abs(target - from) < SAME_OPACITY_TOLERANCE) {
      this.write(target)
      return Promise.resolve()
    }
    return new Promise((resolve, reject) => {
      const fade: Fade = { from, target, durationMs, resolve, reject, isStarted: false, elapsedMs: 0 }
      this.active = fade
      if (!this.isSuppressed) this.start(fade)
    })
  }

  setPaused(paused: boolean): void {
    this.setPauseSource(DISPLAY_REFRESH_RENDER_PAUSE_SOURCE, paused)
  }

  setPauseSource(name: string, on: boolean): void {
    const wasPaused = this.isPaused()
    if (on) this.pauseSources.add(name)
    else this.pauseSources.delete(name)
    if (this.isPaused() !== wasPaused) this.runOrFreeze()
  }

  isPaused(): boolean {
    return this.pauseSources.size > 0
  }

  setPresentationSuppressed(suppressed: boolean): void {
    if (this.isSuppressed === suppressed) return
    this.isSuppressed = suppressed
    this.write(this.currentOpacity)
    this.runOrFreeze()
  }

  isPresentationSuppressed(): boolean {
    return this.isSuppressed
  }

  finishActive(): void {
    if (this.active) this.endActive(this.active.target)?.resolve()
  }

  cancelActive(useRendered = true): void {
    this.endActive(useRendered ? this.getOpacity() : this.currentOpacity)?.resolve()
  }

  rejectActive(error: unknown): void {
    this.endActive(this.getOpacity())?.reject(error)
  }

  getPreviewAnimation(): PreviewAnimationHandle | undefined {
    const fade = this.active
    if (!fade) return undefined
    const isAlive = () => this.active === fade
    return {
      key: fade,
      isAlive,
      seek: (elapsedMs) => {
        if (isAlive()) this.seek(fade, clamp(finiteOr(elapsedMs, 0), 0, fade.durationMs))
      },
      settle: () => {
        if (isAlive()) this.finishActive()
      },
    }
  }

  /** Resolves once the page has had a chance to paint the opacity last written. */
  async waitForPresentation(): Promise<void> {
    if (!this.isDestroyed && !this.isFrozen()) await waitForPaint(this.element)
  }

  destroy(): void {
    this.isDestroyed = true
    this.cancelActive()
  }

  private isFrozen(): boolean {
    return this.isSuppressed || this.isPaused()
  }

  private write(opacity: number): void {
    this.currentOpacity = clampOpacity(opacity)
    if (!this.isSuppressed) this.element.style.opacity = String(this.currentOpacity)
  }

  private start(fade: Fade): void {
    fade.isStarted = true
    const keyframes = [{ opacity: fade.from }, { opacity: fade.target }]
    const timing = { duration: fade.durationMs, easing: 'linear', fill: 'both' } as const
    const animation = unlessFailing(() => this.element.animate(keyframes, timing))
    fade.animation = animation
    if (animation) {
      if (fade.elapsedMs > 0) animation.currentTime = fade.elapsedMs
      animation.finished.then(
        () => this.active === fade && this.finishActive(),
        (error: unknown) => this.active === fade && this.rejectActive(error),
      )
    }
    this.runOrFreeze()
  }

  private runOrFreeze(): void {
    const fade = this.active
    if (!fade) return
    if (this.isFrozen()) {
      fade.animation?.pause()
      dropFrame(fade)
    } else if (!fade.isStarted) this.start(fade)
    else if (!fade.animation) this.requestFrame(fade)
    // `play` would rewind an animation that was paused on its very end.
    else if (Number(fade.animation.currentTime) >= fade.durationMs) this.finishActive()
    else fade.animation.play()
  }

  private requestFrame(fade: Fade): void {
    if (typeof requestAnimationFrame === 'undefined') {
      this.finishActive()
      return
    }
    fade.frame ??= requestAnimationFrame((nowMs) => {
      const stepMs = Math.max(0, nowMs - (fade.lastFrameMs ?? nowMs))
      fade.frame = undefined
      this.seek(fade, fade.elapsedMs + stepMs)
      fade.lastFrameMs = nowMs
      if (this.active === fade) this.requestFrame(fade)
    })
  }

  private seek(fade: Fade, elapsedMs: number): void {
    if (elapsedMs >= fade.durationMs) this.finishActive()
    else if (fade.animation) fade.animation.currentTime = elapsedMs
    else {
      fade.elapsedMs = elapsedMs
      fade.lastFrameMs = undefined
      this.write(lerp(fade.from, fade.target, elapsedMs / fade.durationMs))
    }
  }

  /** Returns the fade that ran, whose promise is the caller's to settle. */
  private endActive(opacity: number): Fade | undefined {
    const fade = this.active
    if (!fade) return undefined
    this.active = undefined
    dropFrame(fade)
    fade.animation?.cancel()
    this.write(opacity)
    return fade
  }
}

function clampOpacity(opacity: number): number {
  return clamp01(finiteOr(opacity, 0))
}

function dropFrame(fade: Fade): void {
  if (fade.frame !== undefined) cancelAnimationFrame(fade.frame)
  fade.frame = undefined
  fade.lastFrameMs = undefined
}
