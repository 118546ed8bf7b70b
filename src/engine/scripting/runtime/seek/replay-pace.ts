/** Long enough that the few milliseconds a timer costs stay a small share, short enough that the page answers. */
const RESPONSIVE_SEEK_TIME_SLICE_MS = 32

/** Lets the page breathe during a long replay, if the run was asked to. */
export class ReplayPace {
  private yields = false
  private sliceEndsAt = 0

  get isResponsive(): boolean {
    return this.yields
  }

  get isYieldDue(): boolean {
    return this.yields && performance.now() >= this.sliceEndsAt
  }

  runStarted(isResponsive: boolean): void {
    this.yields = isResponsive
    this.startTimeSlice()
  }

  startTimeSlice(): void {
    this.sliceEndsAt = performance.now() + RESPONSIVE_SEEK_TIME_SLICE_MS
  }

  reset(): void {
    this.yields = false
  }
}
