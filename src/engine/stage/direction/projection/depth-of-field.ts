import type { CameraState, PortraitCameraState, RealCameraState } from '@engine/types/camera'
import type { StageSprite } from '@engine/types/sprite'

const MAX_BLUR_PX = 12
/** Pixels of blur per unit of distance and of strength. */
const BLUR_SCALE = 6
const MIN_VISIBLE_BLUR_PX = 0.5

interface DepthOfField {
  focalDistance: number
  strength: number
}

function depthOfField(focalDistance: number | undefined, strength = 0): DepthOfField | undefined {
  return focalDistance !== undefined && strength > 0 ? { focalDistance, strength } : undefined
}

/** While the global camera has a depth of field no other counts, not even on what that camera does not target. */
function preferCamera(camera: CameraState, isTargeted: boolean, other: DepthOfField | undefined) {
  const own = depthOfField(camera.focalDistance, camera.blurStrength)
  if (!own) return other
  return isTargeted ? own : undefined
}

export function resolveDepthOfField(
  camera: CameraState,
  portrait: PortraitCameraState,
  isTargeted: boolean,
  allowsPortrait: boolean,
): DepthOfField | undefined {
  const other = allowsPortrait ? depthOfField(portrait.focalDistance, portrait.depthBlurStrength) : undefined
  return preferCamera(camera, isTargeted, other)
}

export function resolveRealCameraDepthOfField(
  camera: CameraState,
  realCamera: RealCameraState,
  isTargeted: boolean,
): DepthOfField | undefined {
  return preferCamera(camera, isTargeted, depthOfField(realCamera.focus, realCamera.aperture))
}

export function applyDepthOfField(
  sprite: StageSprite,
  field: DepthOfField | undefined,
  depth: number,
  keepsEdges?: boolean,
): void {
  sprite.setDepthBlur(field ? computeLayerBlur(depth, field) : 0, keepsEdges)
}

function computeLayerBlur(depth: number, { focalDistance, strength }: DepthOfField): number {
  const blur = Math.abs(depth - focalDistance) * strength * BLUR_SCALE
  return blur >= MIN_VISIBLE_BLUR_PX ? Math.min(blur, MAX_BLUR_PX) : 0
}
