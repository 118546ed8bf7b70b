import { prefersReducedMotion, watchReducedMotion } from '@engine/base/reduced-motion'
import { scheduleLongTimeout } from '@engine/base/timeouts'
import { useLayoutEffect } from 'react'

/** How long after a motion's planned end its `animationend` counts as lost. */
const SAFETY_MARGIN_MS = 80

/**
 * Ends a motion that does not end by itself: shortly after `totalMs`, or as soon as the player asks for reduced motion.
 * `totalMs` is `undefined` while nothing plays. A new `onEnd` starts the wait anew.
 */
export function useMotionDeadline(totalMs: number | undefined, onEnd: () => void, marginMs = SAFETY_MARGIN_MS): void {
  useLayoutEffect(() => {
    if (totalMs === undefined) return
    if (prefersReducedMotion()) return onEnd()
    const cancelTimer = scheduleLongTimeout(onEnd, totalMs + marginMs)
    const stopWatching = watchReducedMotion((reduced) => reduced && onEnd())
    return () => {
      cancelTimer()
      stopWatching()
    }
  }, [totalMs, onEnd, marginMs])
}
