import type { RenderTickerApi } from '@engine/types/render'
import { Ticker, UPDATE_PRIORITY } from 'pixi.js'
import { vi } from 'vitest'

const FRAME_MS = 16

/** A ticker that makes a frame only when the test asks for one. */
export class ManualTicker implements RenderTickerApi {
  private readonly ticker = new Ticker()
  private frameTimeMs = 0

  constructor() {
    this.ticker.autoStart = false
    this.ticker.lastTime = 0
  }

  /** One frame, `ms` after the last. Fake timers, if they are on, move along. */
  step(ms = FRAME_MS): void {
    if (vi.isFakeTimers()) vi.advanceTimersByTime(ms)
    this.frameTimeMs += ms
    this.ticker.update(this.frameTimeMs)
  }

  getTicker(): Ticker {
    return this.ticker
  }

  addBeforeRenderListener(listener: (frameTimeMs: number) => void): () => void {
    const callback = () => listener(this.frameTimeMs)
    this.ticker.add(callback, undefined, UPDATE_PRIORITY.HIGH)
    return () => void this.ticker.remove(callback)
  }

  destroy(): void {
    this.ticker.stop()
  }
}
