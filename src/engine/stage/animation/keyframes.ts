import { lerp } from '@engine/base/numbers'
import type { EasingFunction } from '@engine/types/easing'

export const ANIMATED_FIELDS = ['x', 'y', 'width', 'height', 'alpha', 'scaleX', 'scaleY', 'rotation'] as const
export type AnimatedField = (typeof ANIMATED_FIELDS)[number]
export type FieldValues = Partial<Record<AnimatedField, number>>

export interface Keyframe {
  duration: number
  /** Extra rounds of this step alone, before the next one begins. */
  loop: number
  to: FieldValues
  easingOf(field: AnimatedField): EasingFunction
}

export function keyframeLength({ duration, loop }: Keyframe): number {
  return duration > 0 ? duration * (loop + 1) : 0
}

/** The values at a time, for steps that follow one another. Each step starts where the ones before it ended. */
export function sampleKeyframes(initial: FieldValues, keyframes: readonly Keyframe[], timeMs: number): FieldValues {
  const values = { ...initial }
  let startMs = 0
  for (const keyframe of keyframes) {
    const endMs = startMs + keyframeLength(keyframe)
    if (timeMs < endMs) return blend(values, keyframe, ((timeMs - startMs) % keyframe.duration) / keyframe.duration)
    // A pan's easing does not end at 1: a far layer stops short of its target.
    blend(values, keyframe, 1)
    startMs = endMs
  }
  return values
}

function blend(values: FieldValues, { to, easingOf }: Keyframe, progress: number): FieldValues {
  for (const field of ANIMATED_FIELDS) {
    const end = to[field]
    if (end === undefined) continue
    const eased = easingOf(field)(progress)
    values[field] = eased === 1 ? end : lerp(values[field] ?? end, end, eased)
  }
  return values
}
