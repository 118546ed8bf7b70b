import type { Point } from '@engine/base/coordinates'
import { finiteOr, positiveOr } from '@engine/base/numbers'
import type { CameraState, CameraTarget, PortraitCameraState } from '@engine/types/camera'
import type { StageSnapshot } from '@engine/types/stage'
import { readNumeric } from '../read'
import { isRealCameraActive, MIN_DEPTH, projectRealCameraPoint, resolveRealCameraView } from './real-camera'
import { computeLayerOffset } from './scene-camera'

export interface CharacterCameraTransform {
  distance: number
  /** Added to the base position. */
  offset: Point
  zoom: number
}

/** screen = base × scale + offset, for every point of one character. */
export interface RealCameraCharacterMapping {
  scale: number
  offsetX: number
  offsetY: number
}

export function normalizeCameraDistance(value: unknown): number {
  return Math.max(MIN_DEPTH, readNumeric(value) ?? 1)
}

/** Style scale times pose scale: the part of a sprite's scale that its base leaves out. */
export function getCharacterStyleScale(sprite: { getCharacterStyleScale(): number } | undefined): number {
  return positiveOr(sprite?.getCharacterStyleScale(), 1)
}

function ifTargetingCharacters<Camera extends { targets?: readonly CameraTarget[] }>(camera: Camera | undefined) {
  return camera?.targets?.includes('characters') === false ? undefined : camera
}

/** For places that last longer than a shake does. */
export function withoutShake(camera: CameraState): CameraState {
  return { ...camera, shakeOffsetX: 0, shakeOffsetY: 0 }
}

/** How the two flat cameras move a character. A focus takes it out of the portrait camera's zoom unless it opts in. */
export function resolveCharacterCameraTransform(
  camera: Partial<CameraState> | undefined,
  cameraDistance: unknown,
  focus?: { cameraZoomAffectsScale?: boolean },
  designScale = 1,
  portraitCamera?: Partial<PortraitCameraState>,
): CharacterCameraTransform {
  const stage = ifTargetingCharacters(camera)
  const portrait = ifTargetingCharacters(portraitCamera)
  const distance = normalizeCameraDistance(cameraDistance)
  const scale = positiveOr(designScale, 1)
  const x = finiteOr(stage?.offsetX, 0) + finiteOr(stage?.shakeOffsetX, 0) + finiteOr(portrait?.offsetX, 0)
  const y = finiteOr(stage?.offsetY, 0) + finiteOr(stage?.shakeOffsetY, 0) + finiteOr(portrait?.offsetY, 0)
  const portraitZoom = !focus || focus.cameraZoomAffectsScale === true ? positiveOr(portrait?.zoom, 1) : 1
  return {
    distance,
    offset: computeLayerOffset(x * scale, y * scale, distance),
    zoom: positiveOr(stage?.zoom, 1) * portraitZoom,
  }
}

export function resolveRealCameraCharacterMapping(
  { camera, realCamera }: StageSnapshot,
  cameraDistance: unknown,
  designScale: number,
  width: number,
  height: number,
): RealCameraCharacterMapping | undefined {
  if (!isRealCameraActive(realCamera)) return undefined
  const view = resolveRealCameraView(realCamera, camera, 'characters', width, height, designScale)
  const origin = projectRealCameraPoint(0, 0, normalizeCameraDistance(cameraDistance), view)
  return { scale: origin.scale, offsetX: origin.x, offsetY: origin.y }
}
