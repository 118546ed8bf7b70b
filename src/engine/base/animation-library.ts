// The only importer of the animation library.
import type { Timer } from 'animejs'

export { createTimer, cubicBezier, eases, irregular, linear, steps, type Timer as LibraryAnimation } from 'animejs'

/** What the library puts in the place of an infinite duration. */
const ENDLESS_MS = 1e12

/** With all repetitions; infinite for an animation that never ends. */
export function totalDuration(animation: Timer): number {
  return animation.duration < ENDLESS_MS ? animation.duration : Infinity
}

/** The library has no public getter for it. */
export function startDelay(animation: Timer): number {
  return Number.isFinite(animation._delay) ? Math.max(0, animation._delay) : 0
}
