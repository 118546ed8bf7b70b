import { clamp01, finiteOr, positiveOr, smoothstep } from '@engine/base/numbers'
import type { CameraState, CameraTarget, RealCameraPose, RealCameraState, RealCameraView } from '@engine/types/camera'

/** No plane stands nearer than this. */
export const MIN_DEPTH = 0.1

/** These three are distances between the camera and a plane, in fractions of the plane's depth. */
export const NEAR_CLIP_RATIO = 0.05
const FADE_HIDDEN_RATIO = 0.1
const FADE_VISIBLE_RATIO = 0.32

const BACKGROUND_BEHIND_RATIO = 1.3

export const REST_REAL_CAMERA_POSE: Readonly<RealCameraPose> = Object.freeze({
  x: 0,
  y: 0,
  panX: 0,
  panY: 0,
  z: 0,
  zoom: 1,
  aperture: 0,
})

export interface RealCameraProjection {
  x: number
  y: number
  scale: number
  fade: number
}

export function isRealCameraActive(realCamera: RealCameraState | undefined): boolean {
  return realCamera?.active === true
}

export function normalizeDepth(depth: number | undefined): number {
  return Math.max(MIN_DEPTH, positiveOr(depth, 1))
}

/** The real camera, with the ordinary one stacked on it where that one targets the same kind. */
export function resolveRealCameraView(
  realCamera: RealCameraState,
  camera: CameraState,
  target: CameraTarget,
  width: number,
  height: number,
  designScale: number,
): RealCameraView {
  const stacked = camera.targets.includes(target) ? camera : undefined
  const scale = positiveOr(designScale, 1)
  return {
    centerX: finiteOr(width, 0) / 2,
    centerY: finiteOr(height, 0) / 2,
    cameraX: (finiteOr(realCamera.x, 0) + finiteOr(stacked?.offsetX, 0) + finiteOr(stacked?.shakeOffsetX, 0)) * scale,
    cameraY: (finiteOr(realCamera.y, 0) + finiteOr(stacked?.offsetY, 0) + finiteOr(stacked?.shakeOffsetY, 0)) * scale,
    panX: finiteOr(realCamera.panX, 0) * scale,
    panY: finiteOr(realCamera.panY, 0) * scale,
    z: Math.max(0, finiteOr(realCamera.z, 0)),
    zoom: positiveOr(realCamera.zoom, 1) * positiveOr(stacked?.zoom, 1),
  }
}

/** Where a stage point on the plane at `depth` appears. A caller that projects on every frame passes `out`. */
export function projectRealCameraPoint(
  x: number,
  y: number,
  depth: number,
  view: RealCameraView,
  out: RealCameraProjection = { x: 0, y: 0, scale: 1, fade: 1 },
): RealCameraProjection {
  const plane = normalizeDepth(depth)
  const gap = Math.max(plane - view.z, plane * NEAR_CLIP_RATIO)
  const parallax = view.zoom / gap
  out.scale = (view.zoom * plane) / gap
  out.x = view.centerX + (x - view.centerX) * out.scale - view.cameraX * parallax + view.panX
  out.y = view.centerY + (y - view.centerY) * out.scale - view.cameraY * parallax + view.panY
  out.fade = computeRealCameraFade(plane, view.z)
  return out
}

/** A plane fades out as the camera closes in on it, so that the camera never cuts through a figure. */
export function computeRealCameraFade(depth: number, z: number): number {
  const plane = normalizeDepth(depth)
  const remaining = (plane - finiteOr(z, 0)) / plane
  return smoothstep(clamp01((remaining - FADE_HIDDEN_RATIO) / (FADE_VISIBLE_RATIO - FADE_HIDDEN_RATIO)))
}

export function resolveRealCameraLayerDepth(distance: number, backgroundDepth: number, floor = 0): number {
  return Math.max(normalizeDepth(distance) * positiveOr(backgroundDepth, 1), finiteOr(floor, 0))
}

/** The nearest depth at which scene layers are still behind everybody. */
export function computeRealCameraBackgroundFloor(
  characters: readonly { cameraBound?: boolean; cameraDistance?: number }[],
  stageDepth?: number,
): number {
  let farthest = positiveOr(stageDepth, 0) > 0 ? normalizeDepth(stageDepth) : 0
  for (const { cameraBound, cameraDistance } of characters) {
    if (cameraBound) farthest = Math.max(farthest, normalizeDepth(cameraDistance))
  }
  return farthest * BACKGROUND_BEHIND_RATIO
}
