import { lerp } from '@engine/base/numbers'
import type { StageAnimationKeyframe, StageAnimationTrack } from '@engine/types/stage-clip'
import { applyCameraEasing } from '../easing'

const RADIANS_PER_DEGREE = Math.PI / 180

/**
 * The track's value at a time of its clip. The track became live at `startTime`, when its field
 * held `baseValue`; from there it glides to the first keyframe, and after the last it holds.
 */
export function sampleStageAnimationTrack(
  track: Pick<StageAnimationTrack, 'keyframes'>,
  time: number,
  baseValue: number,
  startTime = 0,
): number {
  const now = Math.max(0, time)
  let fromTime = Math.max(0, startTime)
  let fromValue = baseValue
  for (const keyframe of track.keyframes) {
    if (now <= keyframe.time) return glide(fromTime, fromValue, keyframe, now)
    fromTime = keyframe.time
    fromValue = keyframe.value
  }
  return fromValue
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
