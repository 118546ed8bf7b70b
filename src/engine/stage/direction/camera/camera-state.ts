import { clamp01, lerp } from '@engine/base/numbers'
import { CAMERA_FIELDS, CAMERA_TWEEN_FIELDS, DEFAULT_CAMERA } from '@engine/content/stage/camera'
import type { CameraField, CameraPatch, CameraState } from '@engine/types/camera'
import { applyPatch } from '../patch'

const linear = (progress: number) => progress

/** A cleared field is as in the camera at rest: without a value if it can be, never a number gone missing. */
export function applyCameraPatch(
  camera: CameraState,
  patch: CameraPatch,
  clearFields: readonly CameraField[] = [],
): CameraState {
  const patched = applyPatch(camera, patch, CAMERA_FIELDS)
  for (const field of clearFields) clearField(patched, field)
  return patched
}

function clearField<Field extends CameraField>(camera: CameraState, field: Field): void {
  camera[field] = DEFAULT_CAMERA[field]
}

/**
 * Numbers blend, those of `tweenFields` if it is given; angles too, as plain numbers. All else has its new value from
 * the first frame on, except that a tone or a LUT that is going stays while its intensity falls.
 */
export function interpolateCamera(
  from: CameraState,
  to: CameraState,
  progress: number,
  easing: (progress: number) => number = linear,
  tweenFields?: ReadonlySet<string>,
): CameraState {
  const eased = easing(clamp01(progress))
  const camera = { ...to }
  camera.colorToneMode = to.colorToneMode === 'none' ? from.colorToneMode : to.colorToneMode
  camera.lutPreset = to.lutPreset ?? from.lutPreset
  camera.shakeOffsetX = from.shakeOffsetX
  camera.shakeOffsetY = from.shakeOffsetY
  // Blending all the way can miss the end by a rounding error, and a replay must land on the same camera.
  if (eased === 1) return camera

  for (const field of CAMERA_TWEEN_FIELDS) {
    const start = from[field]
    const end = to[field]
    if (start === end || start === undefined || end === undefined) continue
    if (!tweenFields || tweenFields.has(field)) camera[field] = lerp(start, end, eased)
  }
  return camera
}
