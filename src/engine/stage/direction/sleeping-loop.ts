import { clamp } from '@engine/base/numbers'

/** A longer gap between two frames, as after a hidden tab, counts as this much. */
const MAX_FRAME_SECONDS = 0.25

interface SleepingLoopOptions {
  /** Calls back on every frame with the clock's time, until the answered function is called. */
  attach(onFrame: (nowMs: number) => void): (() => void) | undefined
  /** Returns whether another frame is needed. `dtSeconds` is 0 on the first frame after a sleep. */
  step(nowMs: number, dtSeconds: number): boolean
  /** A step that fails is left out and the loop goes on; a failure on every frame would flood the log. */
  onFirstError(error: unknown): void
}

/** A frame loop that asks for frames only from `wake` until its step has nothing more to do. */
export class SleepingLoop {
  private detach?: () => void
  private lastMs?: number
  private hasFailed = false

  constructor(private readonly options: SleepingLoopOptions) {}

  wake(): void {
    this.detach ??= this.options.attach(this.onFrame)
  }

  sleep(): void {
    this.detach?.()
    this.detach = undefined
    this.lastMs = undefined
  }

  private readonly onFrame = (nowMs: number): void => {
    const dtSeconds = clamp((nowMs - (this.lastMs ?? nowMs)) / 1000, 0, MAX_FRAME_SECONDS)
    this.lastMs = nowMs
    try {
      if (!this.options.step(nowMs, dtSeconds)) this.sleep()
    } catch (error) {
      if (!this.hasFailed) this.options.onFirstError(error)
      this.hasFailed = true
    }
  }
}
