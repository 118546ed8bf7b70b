/*
 * Reads a block's raw props into a camera patch and the options of a shake. Whatever the block
 * does not set is left out or undefined, and the converters choose what to emit by that absence.
 * Ordinary camera blocks, dialogue tags and blocks aimed at objects all depend on these readers.
 */
import { clamp01, isPositive } from '@engine/base/numbers'
import { presentMembers } from '@engine/content/members'
import { optionalText } from '@engine/content/optional-fields'
import { readOneOf } from '@engine/content/read'
import { CAMERA_TWEEN_FIELDS } from '@engine/content/stage/camera'
import { normalizeCameraPatch, normalizeCameraTargets } from '@engine/content/stage/camera-patch'
import type { CameraPatch, CameraShakeOptions, CameraTarget } from '@engine/types/camera'
import type { BlockProps } from '@engine/types/chapter'
import { finiteNumberOrUndefined, readCommaList, readTextFlag } from '../read-props'

/** Every camera field that the block sets. */
export function readCameraPatch(props: BlockProps): CameraPatch {
  const patch = presentMembers<CameraPatch>({
    ...normalizeCameraPatch(props),
    targets: readTargets(props.targets),
    uiEffects: readTextFlag(props.uiEffects),
  })
  // Runs after the general normalising, so a zoom of "2" ends up as the number 2. A field that
  // gives no finite number keeps what normalizeCameraPatch put there.
  for (const field of CAMERA_TWEEN_FIELDS) {
    const value = finiteNumberOrUndefined(props[field])
    if (value !== undefined) patch[field] = value
  }
  return patch
}

/** Targets and the lens choices, such as a colour tone, do not change the camera by themselves. */
export function changesCamera(patch: CameraPatch): boolean {
  // Tests for the key and not the value, so uiEffects: false or a zoom of 0 counts as a change.
  return 'godrayParallel' in patch || 'uiEffects' in patch || CAMERA_TWEEN_FIELDS.some((field) => field in patch)
}

/** A shake lasts as long as the block's move, if it has one. */
export function readCameraShake(props: BlockProps): Omit<CameraShakeOptions, 'targets'> | undefined {
  const amplitude = finiteNumberOrUndefined(props.shakeAmplitude)
  const frequency = finiteNumberOrUndefined(props.shakeFrequency)
  // With a duration of 500 and a shakeDuration of 300 the shake lasts 500; a duration of 0 is not
  // positive and lets the 300 through.
  const duration = [props.duration, props.shakeDuration].map(finiteNumberOrUndefined).find(isPositive)
  if (amplitude === undefined || frequency === undefined || duration === undefined) return undefined
  return presentMembers({
    amplitude,
    frequency,
    duration,
    amplitudeRandomness: readPercent(props.shakeAmplitudeRandomness),
    frequencyRandomness: readPercent(props.shakeFrequencyRandomness),
    falloff: readOneOf(props.shakeFalloff, ['expo', 'linear'], undefined),
    axis: readOneOf(props.shakeAxis, ['x', 'y', 'both'], undefined),
  })
}

/**
 * Undefined means that no targets were named. A lone comma does name a list, an empty one, and the
 * patch keeps it.
 */
function readTargets(value: unknown): CameraTarget[] | undefined {
  const list = optionalText(value)
  return list === undefined ? undefined : normalizeCameraTargets(readCommaList(list))
}

/**
 * 25 becomes 0.25 and 150 is capped at 1.
 */
function readPercent(value: unknown): number | undefined {
  const percent = finiteNumberOrUndefined(value)
  return percent === undefined ? undefined : clamp01(percent / 100)
}
