import { lerp } from '@engine/base/numbers'
import { REST_REAL_CAMERA_POSE } from '@engine/content/stage/real-camera'
import type { RealCameraPose } from '@engine/types/camera'

/** Design units, for positions and pans. */
export const POSITION_EPSILON = 0.001
/** For dolly, zoom, focus and aperture. */
export const VALUE_EPSILON = 0.00001

type DepthOfField = Pick<RealCameraPose, 'focus' | 'aperture'>

const isNear = (a: number, b: number, tolerance: number) => Math.abs(a - b) <= tolerance

function isSameButForFocus(a: RealCameraPose, b: RealCameraPose): boolean {
  return (
    isNear(a.x, b.x, POSITION_EPSILON) &&
    isNear(a.y, b.y, POSITION_EPSILON) &&
    isNear(a.panX, b.panX, POSITION_EPSILON) &&
    isNear(a.panY, b.panY, POSITION_EPSILON) &&
    isNear(a.z, b.z, VALUE_EPSILON) &&
    isNear(a.zoom, b.zoom, VALUE_EPSILON) &&
    isNear(a.aperture, b.aperture, VALUE_EPSILON)
  )
}

export function isSamePose(a: RealCameraPose, b: RealCameraPose): boolean {
  if (!isSameButForFocus(a, b)) return false
  return a.focus === undefined || b.focus === undefined ? a.focus === b.focus : isNear(a.focus, b.focus, VALUE_EPSILON)
}

export function isRestPose(pose: RealCameraPose): boolean {
  return isSameButForFocus(pose, REST_REAL_CAMERA_POSE)
}

/** The depth of field has a progress of its own, because the focus is pulled sooner than the framing arrives. */
export function interpolatePose(
  from: RealCameraPose,
  to: RealCameraPose,
  progress: { framing: number; focus: number },
): RealCameraPose {
  const { framing } = progress
  return {
    x: lerp(from.x, to.x, framing),
    y: lerp(from.y, to.y, framing),
    panX: lerp(from.panX, to.panX, framing),
    panY: lerp(from.panY, to.panY, framing),
    z: lerp(from.z, to.z, framing),
    zoom: Math.exp(lerp(Math.log(from.zoom), Math.log(to.zoom), framing)),
    ...interpolateDepthOfField(from, to, progress.focus),
  }
}

/** Each focus weighs as much as its aperture, so a blur that fades in is in focus on its subject from the start. */
function interpolateDepthOfField(from: DepthOfField, to: DepthOfField, progress: number): DepthOfField {
  const aperture = lerp(from.aperture, to.aperture, progress)
  const fromFocus = from.focus ?? to.focus
  if (fromFocus === undefined) return { aperture }
  const toFocus = to.focus ?? fromFocus
  if (aperture > VALUE_EPSILON) {
    return { aperture, focus: lerp(from.aperture * fromFocus, to.aperture * toFocus, progress) / aperture }
  }
  return to.focus === undefined ? { aperture } : { aperture, focus: lerp(fromFocus, toFocus, progress) }
}
