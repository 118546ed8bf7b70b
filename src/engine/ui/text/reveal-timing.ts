import { attempt } from '@engine/base/errors'
import { PerformanceClock } from '@engine/base/performance-clock'
import { schedulePerformanceTimeout } from '@engine/base/timeouts'

/** The frames, the wait timer and the glyph fades of one reveal, all of which stand still while its clock does. */
export class RevealTiming {
  /** Stands in when the owner gives no clock; nobody can pause it. */
  private readonly ownClock = new PerformanceClock()
  private clock = this.ownClock
  private unsubscribe: (() => void) | undefined
  /** Outlives a pause, so that a resume asks for a frame only if one was wanted. */
  private wantedFrame: ((nowMs: number) => void) | null = null
  private cancelPlatformFrame: (() => void) | null = null
  private cancelTimer: (() => void) | undefined
  private suspendedFades: Animation[] = []

  constructor(private readonly runningFades: () => Animation[]) {}

  bindClock(clock = this.ownClock): void {
    if (clock === this.clock) return
    this.unsubscribe?.()
    this.clock = clock
    this.unsubscribe = clock.subscribe(() => this.followClock())
    this.followClock()
  }

  requestFrame(callback: (nowMs: number) => void): void {
    this.wantedFrame = callback
    if (this.cancelPlatformFrame || this.clock.isPaused()) return
    this.cancelPlatformFrame = this.clock.requestFrame((nowMs) => {
      this.cancelPlatformFrame = null
      const wanted = this.wantedFrame
      this.wantedFrame = null
      wanted?.(nowMs)
    })
  }

  setTimer(callback: () => void, delayMs: number): void {
    this.cancelTimer = schedulePerformanceTimeout(this.clock, callback, delayMs)
  }

  /** Cancels the frame and the timer. */
  cancel(): void {
    this.wantedFrame = null
    this.dropPlatformFrame()
    this.cancelTimer?.()
  }

  /** Fades that the clock holds at this moment stay held. */
  dispose(): void {
    this.cancel()
    this.unsubscribe?.()
    this.suspendedFades = []
  }

  private followClock(): void {
    if (this.clock.isPaused()) {
      this.dropPlatformFrame()
      this.suspendedFades.push(...pauseFades(this.runningFades()))
      return
    }
    for (const fade of this.suspendedFades.splice(0)) {
      if (fade.playState === 'paused') attempt(() => fade.play())
    }
    if (this.wantedFrame) this.requestFrame(this.wantedFrame)
  }

  private dropPlatformFrame(): void {
    this.cancelPlatformFrame?.()
    this.cancelPlatformFrame = null
  }
}

export function pauseFades(fades: Animation[]): Animation[] {
  for (const fade of fades) attempt(() => fade.pause())
  return fades
}
