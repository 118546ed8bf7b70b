/*
 * Works out how the scene's camera moves what is drawn along with it: particle layers and a video.
 * The cameras and the pointer are first resolved into one frame, which is then projected for a
 * layer by its distance. A frame has two forms: without an active real camera it carries a ready
 * offset and zoom, and with one those stay neutral and `real` carries the view and depths. The
 * projection therefore branches on `real`. The video is treated as a layer at distance 1.
 */
import { finiteOr, positiveOr } from '@engine/base/numbers'
import type { VideoCameraTransform } from '@engine/types/effects'
import type { SceneMouseParallax } from '@engine/types/scene'
import type { ParticleCameraFrame, StageSnapshot } from '@engine/types/stage'
import { readStrictNumber } from '../read'
import type { StageMetrics } from './design-scale'
import {
  computeRealCameraBackgroundFloor,
  isRealCameraActive,
  projectRealCameraPoint,
  resolveRealCameraLayerDepth,
  resolveRealCameraView,
} from './real-camera'
import { computeLayerOffset, resolveSceneCameraTransform } from './scene-camera'

/** All that moves the scene, for whatever has to move with it. */
export interface FollowCameraInput
  extends StageMetrics,
    Pick<StageSnapshot, 'camera' | 'portraitCamera' | 'realCamera' | 'characters'> {
  mouseParallax?: SceneMouseParallax
  /** From -1 at the left edge to 1 at the right one; `pointerY` likewise from the top. */
  pointerX: number
  pointerY: number
}

export interface ParticleLayerProjection {
  offsetX: number
  offsetY: number
  scale: number
}

export const IDENTITY_PARTICLE_CAMERA_FRAME: Readonly<ParticleCameraFrame> = Object.freeze({
  centerX: 0,
  centerY: 0,
  offsetX: 0,
  offsetY: 0,
  zoom: 1,
})

export const IDENTITY_VIDEO_CAMERA_TRANSFORM: Readonly<VideoCameraTransform> = Object.freeze({ x: 0, y: 0, scale: 1 })

const VIDEO_CAMERA_DISTANCE = 1

/** The scene camera at distance 1, mouse parallax included. */
export function resolveParticleCameraFrame(input: FollowCameraInput): ParticleCameraFrame {
  const { camera, realCamera, screenWidth, screenHeight, designScale } = input
  const scene = resolveSceneCameraTransform(camera, input.portraitCamera, 1, designScale)
  // While the scene camera is not globally active the mouse has no effect: the amplitude falls to
  // 0 and the scale to 1.
  const parallax = scene.globalActive ? input.mouseParallax : undefined
  const amplitude = parallax?.amplitudePercent ?? 0
  const mouseScale = parallax?.scale ?? 1
  // The amplitude is a percentage of the stage's size: with `pointerX` 1, amplitude 4 and a width
  // of 1920, the value handed over is 76.8 pixels.
  const pointer = computeLayerOffset(
    (input.pointerX * amplitude * screenWidth) / 100,
    (input.pointerY * amplitude * screenHeight) / 100,
    1,
  )
  const centerX = screenWidth / 2
  const centerY = screenHeight / 2
  if (!isRealCameraActive(realCamera)) {
    const offsetX = scene.offset.x + pointer.x
    const offsetY = scene.offset.y + pointer.y
    return { centerX, centerY, offsetX, offsetY, zoom: scene.zoom * mouseScale }
  }
  const real = {
    view: resolveRealCameraView(realCamera, camera, 'scene', screenWidth, screenHeight, designScale),
    backgroundDepth: realCamera.backgroundDepth,
    backgroundFloor: computeRealCameraBackgroundFloor(input.characters, realCamera.stageDepth),
    pointerX: pointer.x,
    pointerY: pointer.y,
    mouseScale,
  }
  // The plain offset and zoom are neutral here, because the projection takes the movement from
  // `real` and would not read them.
  return { centerX, centerY, offsetX: 0, offsetY: 0, zoom: 1, real }
}

export function resolveParticleCameraDepthPercent(value: unknown, fallback: number): number {
  return readStrictNumber(value, fallback, 0)
}

export function resolveParticleLayerDepth({ real }: ParticleCameraFrame, layerDistance: number): number {
  const distance = positiveOr(layerDistance, 1)
  return real ? resolveRealCameraLayerDepth(distance, real.backgroundDepth, real.backgroundFloor) : distance
}

/** How the camera moves the middle of a layer. A `depthFactor` above 1 is for what floats in front of the layer. */
export function projectParticleCamera(
  frame: ParticleCameraFrame,
  layerDistance: number,
  depthFactor = 1,
): ParticleLayerProjection {
  const factor = positiveOr(depthFactor, 1)
  // Nearer layers move further: at distance 4 the offset is a quarter of that at distance 1, and a
  // `depthFactor` of 2 makes it a half.
  const parallax = factor / positiveOr(layerDistance, 1)
  const { real, centerX, centerY } = frame
  if (!real) return { offsetX: frame.offsetX * parallax, offsetY: frame.offsetY * parallax, scale: frame.zoom }

  const { panX, panY } = real.view
  const center = projectRealCameraPoint(centerX, centerY, resolveParticleLayerDepth(frame, layerDistance), real.view)
  // The pan is taken out before the factor is applied and added back afterwards, so the factor
  // enlarges just the rest of the shift. With a shift of 30, a pan of 10 and a factor of 2 this
  // gives (30 - 10) * 2 + 10 = 50, before the pointer's part.
  return {
    offsetX: (center.x - centerX - panX) * factor + panX + real.pointerX * parallax,
    offsetY: (center.y - centerY - panY) * factor + panY + real.pointerY * parallax,
    scale: center.scale * real.mouseScale,
  }
}

export function resolveVideoCameraTransform(input: FollowCameraInput): VideoCameraTransform {
  const { offsetX, offsetY, scale } = projectParticleCamera(resolveParticleCameraFrame(input), VIDEO_CAMERA_DISTANCE)
  return { x: offsetX, y: offsetY, scale }
}

/**
 * The comparison is exact, without a tolerance. A NaN is unequal to itself, so a transform that
 * holds one counts as changed.
 */
export function sameVideoCameraTransform(a: VideoCameraTransform, b: VideoCameraTransform): boolean {
  return a.x === b.x && a.y === b.y && a.scale === b.scale
}

/** The CSS transform; empty at rest. */
export function formatVideoCameraTransform(transform: VideoCameraTransform): string {
  const x = finiteOr(transform.x, 0)
  const y = finiteOr(transform.y, 0)
  const scale = finiteOr(transform.scale, 1)
  // The translation stands before the scale, so its pixels are not multiplied by the scale.
  return x === 0 && y === 0 && scale === 1 ? '' : `translate(${x}px, ${y}px) scale(${scale})`
}
