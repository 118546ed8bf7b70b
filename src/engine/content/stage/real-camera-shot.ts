/*
 * Turns an unknown value into a camera shot with five bounded numbers and up to three optional
 * members. The defaults and the limits share their field names, so one helper serves all five
 * numbers.
 */
import { deepFreeze } from '@engine/base/records'
import type { RealCameraShot } from '@engine/types/camera'
import { readRecord, readStrictNumber, readTrimmed } from '../read'

export const DEFAULT_REAL_CAMERA_SHOT: Readonly<RealCameraShot> = Object.freeze({
  size: 1.6,
  framing: 0,
  headroom: 0,
  approach: 0.5,
  aperture: 0,
})

const REAL_CAMERA_SHOT_LIMITS = deepFreeze({
  size: { min: 0.1, max: 100 },
  framing: { min: -2, max: 2 },
  headroom: { min: -2, max: 2 },
  approach: { min: 0, max: 1 },
  aperture: { min: 0, max: 50 },
} as const)

export function normalizeRealCameraShot(raw: unknown): RealCameraShot {
  const record = readRecord(raw)
  // A number outside its limits is moved to the nearer one, but numeric text gives the default:
  // headroom -5 becomes -2, framing '1' becomes 0.
  const number = (field: keyof typeof REAL_CAMERA_SHOT_LIMITS) => {
    const { min, max } = REAL_CAMERA_SHOT_LIMITS[field]
    return readStrictNumber(record[field], DEFAULT_REAL_CAMERA_SHOT[field], min, max)
  }
  const shot: RealCameraShot = {
    size: number('size'),
    framing: number('framing'),
    headroom: number('headroom'),
    approach: number('approach'),
    aperture: number('aperture'),
  }
  const subjectId = readTrimmed(record.subjectId)
  const focusId = readTrimmed(record.focusId)
  // Set only when not blank, so that an unset id is a missing key and an empty record strictly
  // equals the defaults.
  if (subjectId) shot.subjectId = subjectId
  if (focusId) shot.focusId = focusId
  if (record.framingMode === 'screen') shot.framingMode = 'screen'
  return shot
}
