import { lerp } from '@engine/base/numbers'
import type { StageAnimationKeyframe, StageAnimationTrack } from '@engine/types/stage-clip'
import { applyCameraEasing } from '../easing'

const RADIANS_PER_DEGREE = Math.PI / 180

/**
 * The index of the first keyframe at or after `time`, or the count when all lie before it. The search starts at `near`,
 * so a player that passes its last result finds the next in a step or two.
 */
export function findNextKeyframe(keyframes: readonly StageAnimationKeyframe[], time: number, near = 0): number {
  let index = Math.min(near, keyframes.length)
  while (index > 0 && (keyframes[index - 1]?.time ?? 0) >= time) index--
  while (index < keyframes.length && (keyframes[index]?.time ?? 0) < time) index++
  return index
}

/**
 * The track's value at a time of its clip. The track became live at `startTime`, when its field
 * held `baseValue`; from there it glides to the first keyframe, and after the last it holds.
 */
export function sampleStageAnimationTrack(
  { keyframes }: Pick<StageAnimationTrack, 'keyframes'>,
  time: number,
  baseValue: number,
  startTime = 0,
  nextIndex = findNextKeyframe(keyframes, time),
): number {
  const previous = nextIndex > 0 ? keyframes[nextIndex - 1] : undefined
  const next = keyframes[nextIndex]
  const fromValue = previous?.value ?? baseValue
  return next ? glide(previous?.time ?? Math.max(0, startTime), fromValue, next, Math.max(0, time)) : fromValue
}

function glide(fromTime: number, fromValue: number, to: StageAnimationKeyframe, now: number): number {
  if (to.time <= fromTime) return to.value
  return lerp(fromValue, to.value, applyCameraEasing((now - fromTime) / (to.time - fromTime), to.easing))
}

/** Clips turn in degrees, sprites in radians. */
export function stageAnimationTrackValueToSprite(property: string, value: number): number {
  return property === 'rotation' ? value * RADIANS_PER_DEGREE : value
}

export function stageAnimationTrackValueFromSprite(property: string, value: number): number {
  return property === 'rotation' ? value / RADIANS_PER_DEGREE : value
}
