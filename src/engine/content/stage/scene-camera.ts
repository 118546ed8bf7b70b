import type { Point } from '@engine/base/coordinates'
import { positiveOr } from '@engine/base/numbers'
import type { CameraState, PortraitCameraState } from '@engine/types/camera'

interface SceneCameraTransform {
  /** The global camera targets the scene. */
  globalActive: boolean
  /** The global camera or the portrait camera targets the scene. */
  transformActive: boolean
  offset: Point
  zoom: number
}

/** The stage moves against the camera, and the less the farther away it is. */
export function computeLayerOffset(x: number, y: number, distance: number): Point {
  const divisor = distance > 0 ? distance : 1
  // Subtracted rather than negated, so that a camera at rest gives 0 and never -0.
  return { x: 0 - x / divisor, y: 0 - y / divisor }
}

export function resolveSceneCameraTransform(
  camera: CameraState,
  portraitCamera: PortraitCameraState,
  distance: number,
  designScale = 1,
): SceneCameraTransform {
  const globalActive = camera.targets.includes('scene')
  const portraitActive = portraitCamera.targets.includes('scene')
  const scale = positiveOr(designScale, 1)
  const x = (globalActive ? camera.offsetX + camera.shakeOffsetX : 0) + (portraitActive ? portraitCamera.offsetX : 0)
  const y = (globalActive ? camera.offsetY + camera.shakeOffsetY : 0) + (portraitActive ? portraitCamera.offsetY : 0)
  return {
    globalActive,
    transformActive: globalActive || portraitActive,
    offset: computeLayerOffset(x * scale, y * scale, distance),
    zoom: (globalActive ? camera.zoom : 1) * (portraitActive ? portraitCamera.zoom : 1),
  }
}
