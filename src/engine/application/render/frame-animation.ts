import { createLogger } from '@engine/base/log'
import { finiteOr } from '@engine/base/numbers'
import type { PerformanceClock } from '@engine/base/performance-clock'
import type { PreviewAnimationHandle } from '@engine/types/render'

const log = createLogger('[FrameAnimation]')

export type FrameClock = Pick<PerformanceClock, 'now' | 'isPaused' | 'subscribe' | 'requestFrame'>

interface FrameAnimationSteps {
  /** Writes the frame for that time and returns whether the end is reached. */
  step(elapsedMs: number): boolean
  /** Writes the end state of an animation that is cut short. */
  settle(): void
}

/**
 * One animation stepped on animation frames, from the next one on. It asks for no frames while its clock is paused,
 * and is its own preview handle.
 */
export class FrameAnimation implements PreviewAnimationHandle {
  readonly key: unknown = this
  /** Resolves at the end, on `cancel` and on `settle`. Never rejects. */
  readonly finished: Promise<void>
  private resolveFinished?: () => void
  private startMs: number
  private cancelFrame?: () => void
  private readonly stopWatchingClock: () => void

  constructor(
    private readonly clock: FrameClock,
    private readonly steps: FrameAnimationSteps,
  ) {
    this.finished = new Promise((resolve) => {
      this.resolveFinished = resolve
    })
    this.startMs = clock.now()
    this.stopWatchingClock = clock.subscribe(() => this.requestFrame())
    this.requestFrame()
  }

  isAlive(): boolean {
    return this.resolveFinished !== undefined
  }

  /** Stops where it is. */
  cancel(): void {
    this.cancelFrame?.()
    this.cancelFrame = undefined
    this.stopWatchingClock()
    this.resolveFinished?.()
    this.resolveFinished = undefined
  }

  /** Jumps to the end. */
  settle(): void {
    if (!this.isAlive()) return
    this.cancel()
    this.steps.settle()
  }

  /** Shows that moment, paused or not, and goes on from there. */
  seek(elapsedMs: number): void {
    if (!this.isAlive()) return
    const target = Math.max(0, finiteOr(elapsedMs, 0))
    this.startMs = this.clock.now() - target
    this.step(target)
  }

  private requestFrame(): void {
    if (this.cancelFrame || !this.isAlive() || this.clock.isPaused()) return
    this.cancelFrame = this.clock.requestFrame(this.onFrame)
  }

  private readonly onFrame = (nowMs: number): void => {
    this.cancelFrame = undefined
    if (this.clock.isPaused()) return
    this.step(nowMs - this.startMs)
    this.requestFrame()
  }

  private step(elapsedMs: number): void {
    try {
      if (this.steps.step(elapsedMs)) this.cancel()
    } catch (error) {
      // The script may be waiting for this animation.
      log.error('动画帧执行失败，已结束该动画', error)
      this.cancel()
    }
  }
}
