import { nonNegativeNumberOr } from '@engine/base/numbers'
import { resolveEasing } from '@engine/content/easing'
import type { FloatingTextAnimation } from '@engine/types/effects'

export type FloatingTextPhase = 'entering' | 'staying' | 'exiting' | 'done'

export type FloatingTextTimeline = Required<
  Pick<FloatingTextAnimation, 'inDuration' | 'duration' | 'outDuration' | 'infinite'>
>

export interface TimelinePoint {
  phase: FloatingTextPhase
  /** Within the phase, 0 to 1. */
  progress: number
  /** Milliseconds left of the phase; infinite for an infinite stay. */
  remaining: number
}

/** The curve of the page's "ease-in-out", so that a previewed moment looks like the live one. */
const CSS_EASE_IN_OUT = 'cubicBezier(0.42, 0, 0.58, 1)'

export function floatingTextTimelineAt(timeline: FloatingTextTimeline, elapsedMs: number): TimelinePoint {
  const time = nonNegativeNumberOr(elapsedMs, 0)
  const inEnd = nonNegativeNumberOr(timeline.inDuration, 0)
  if (time < inEnd) return { phase: 'entering', progress: time / inEnd, remaining: inEnd - time }
  const stayEnd = timeline.infinite ? Number.POSITIVE_INFINITY : inEnd + nonNegativeNumberOr(timeline.duration, 0)
  if (time < stayEnd) return { phase: 'staying', progress: 1, remaining: stayEnd - time }
  const outMs = nonNegativeNumberOr(timeline.outDuration, 0)
  const exitedMs = time - stayEnd
  if (exitedMs < outMs) return { phase: 'exiting', progress: exitedMs / outMs, remaining: outMs - exitedMs }
  return { phase: 'done', progress: 1, remaining: 0 }
}

/** How strongly the entering or exiting effects act: 0 is the plain text. */
export function floatingTextEffectAmount({ phase, progress }: TimelinePoint): number {
  if (phase === 'staying') return 0
  const eased = resolveEasing(CSS_EASE_IN_OUT)(progress)
  return phase === 'entering' ? 1 - eased : eased
}
