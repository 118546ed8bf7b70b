import './renderer-defaults'
import type { RenderTickerApi } from '@engine/types/render'
import { Ticker, UPDATE_PRIORITY } from 'pixi.js'

/** Whole milliseconds, so that a display frame that comes a little early is not dropped. */
const SHORTEST_FRAME_MS: Record<number, number> = { 15: 66, 30: 33, 60: 16 }

export function capFrameRate(ticker: Ticker, fps: number): void {
  const frameMs = SHORTEST_FRAME_MS[fps]
  ticker.maxFPS = frameMs === undefined ? fps : 1000 / frameMs
}

interface TickerInternals {
  /** When the frame-rate cap last let a frame through; negative before the first start. */
  _lastFrame: number
  _requestIfNeeded(): void
}

/** Left alone, a ticker that wakes up drops frames until one whole cap interval has passed. */
function keepFramePhaseOnRestart(ticker: Ticker): void {
  const internals = ticker as unknown as TickerInternals
  const restart = internals._requestIfNeeded.bind(ticker)
  internals._requestIfNeeded = () => {
    const lastFrame = internals._lastFrame
    restart()
    if (lastFrame >= 0) internals._lastFrame = lastFrame
  }
}

/** Owns an engine's one ticker, which requests animation frames only while something listens. */
export class RenderTickerCoordinator implements RenderTickerApi {
  private readonly ticker = new Ticker()
  private readonly beforeRenderListeners = new Set<{ onFrame(frameTimeMs: number): void }>()
  private destroyed = false

  constructor() {
    this.ticker.autoStart = true
    keepFramePhaseOnRestart(this.ticker)
  }

  getTicker(): Ticker {
    return this.ticker
  }

  addBeforeRenderListener(listener: (frameTimeMs: number) => void): (() => void) | undefined {
    if (this.destroyed) return undefined
    const listeners = this.beforeRenderListeners
    const entry = { onFrame: listener }
    if (listeners.size === 0) this.ticker.add(this.announceFrame, undefined, UPDATE_PRIORITY.HIGH)
    listeners.add(entry)
    return () => {
      if (listeners.delete(entry) && listeners.size === 0) this.ticker.remove(this.announceFrame)
    }
  }

  destroy(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.beforeRenderListeners.clear()
    this.ticker.destroy()
  }

  private readonly announceFrame = (): void => {
    // Read once: a listener that wakes a layer restarts the ticker, which moves `lastTime` to the present.
    const frameTimeMs = this.ticker.lastTime + this.ticker.elapsedMS
    for (const { onFrame } of this.beforeRenderListeners) onFrame(frameTimeMs)
  }
}
