import type { PerformanceClock } from './performance-clock'

/** A platform timer given more than this fires at once. */
export const MAX_NATIVE_TIMEOUT_MS = 2 ** 31 - 1

function normalizeDelay(ms: number): number {
  return Number.isNaN(ms) ? 0 : Math.max(ms, 0)
}

/** A timeout of any length; an infinite one never fires. Returns the cancel function. */
export function scheduleLongTimeout(callback: () => void, delayMs: number): () => void {
  let timer: ReturnType<typeof setTimeout>
  const arm = (remainingMs: number) => {
    timer =
      remainingMs <= MAX_NATIVE_TIMEOUT_MS
        ? setTimeout(() => callback(), Math.ceil(remainingMs))
        : setTimeout(() => arm(remainingMs - MAX_NATIVE_TIMEOUT_MS), MAX_NATIVE_TIMEOUT_MS)
  }
  arm(normalizeDelay(delayMs))
  return () => clearTimeout(timer)
}

/** A timeout in clock time: it stands still while the clock does, and never fires in the turn that set it. */
export function schedulePerformanceTimeout(clock: PerformanceClock, callback: () => void, delayMs: number): () => void {
  const deadline = clock.now() + normalizeDelay(delayMs)
  let cancelTimer: (() => void) | undefined
  let isOver = false

  const cancel = () => {
    isOver = true
    unsubscribe()
    cancelTimer?.()
  }
  const arm = () => {
    cancelTimer?.()
    // A clock walks a copy of its listeners, so a notification can still arrive after the cancel.
    if (isOver || clock.isPaused()) return
    cancelTimer = scheduleLongTimeout(fire, deadline - clock.now())
  }
  const fire = () => {
    if (clock.isPaused() || clock.now() < deadline) return arm()
    cancel()
    callback()
  }

  const unsubscribe = clock.subscribe(arm)
  arm()
  return cancel
}
