/*
 * Pins the arithmetic by which camera state becomes offsets and scales for bound videos, particles
 * and characters, along with the plane fade, mouse parallax and random shake. The cases start from
 * an empty snapshot and override just what they need. Results are compared as plain numbers or as
 * the CSS text made from them.
 */
import { expect, test } from 'vitest'
import { resolveCharacterCameraTransform, resolveRealCameraCharacterMapping } from './character-camera'
import {
  type FollowCameraInput,
  formatVideoCameraTransform,
  projectParticleCamera,
  resolveParticleCameraFrame,
  resolveVideoCameraTransform,
} from './follow-camera'
import { applySceneMouseParallaxEdgeEase, computeSceneMouseParallaxAutoScale } from './mouse-parallax'
import { computeRealCameraFade } from './real-camera'
import { sampleShakeOffset } from './shake'
import { createEmptySnapshot } from './snapshot'

const REST = createEmptySnapshot()
const STAGE = { ...REST, screenWidth: 1920, screenHeight: 1080, designScale: 1, pointerX: 0, pointerY: 0 }
/**
 * The pointer stands at 1, so the expected shift is the full amplitude: 5 percent of 1920 is 96
 * pixels.
 */
const MOUSE = { mouseParallax: { amplitudePercent: 5, scale: 1.5 }, pointerX: 1 }
const REAL_CAMERA = { ...REST.realCamera, active: true, x: 30, panY: 7, z: 1 }

// An empty text means that no transform is needed. Pan 9 and shake 1 add up to 10, and the picture
// moves against the camera. With the characters as sole target, neither zoom nor mouse reaches the
// video.
test.each<[string, Partial<FollowCameraInput>, string]>([
  ['a camera at rest', {}, ''],
  ['a pan and a shake', { camera: { ...REST.camera, offsetX: 9, shakeOffsetX: 1 } }, 'translate(-10px, 0px) scale(1)'],
  ['the mouse', MOUSE, 'translate(-96px, 0px) scale(1.5)'],
  ['a camera on the characters only', { ...MOUSE, camera: { ...REST.camera, zoom: 2, targets: ['characters'] } }, ''],
  ['the real camera', { realCamera: REAL_CAMERA }, 'translate(-15px, 7px) scale(1.5)'],
])('a bound video under %s', (_, input, css) => {
  expect(formatVideoCameraTransform(resolveVideoCameraTransform({ ...STAGE, ...input }))).toBe(css)
})

test('particles in front of their layer move farther than it does, except under a pan', () => {
  const flat = resolveParticleCameraFrame({ ...STAGE, camera: { ...REST.camera, offsetX: 100 } })
  // At distance 2 a pan of 100 moves the plane by 50, and the factor 2 doubles that.
  expect([1, 2].map((factor) => projectParticleCamera(flat, 2, factor).offsetX)).toEqual([-50, -100])
  const real = resolveParticleCameraFrame({ ...STAGE, realCamera: REAL_CAMERA })
  // The factor doubles the sideways shift of -15 seen in the video case, but `panY` stays 7.
  expect(projectParticleCamera(real, 1, 2)).toEqual({ offsetX: -30, offsetY: 7, scale: 1.5 })
})

test('a character is moved by both flat cameras, or mapped by the real one', () => {
  const camera = { offsetX: 10, shakeOffsetX: 2, zoom: 2 }
  const portrait = { offsetX: 8, zoom: 3 }
  // The offset fits pan 10, shake 2 and portrait offset 8, summed, halved by the distance and
  // again by the scale 0.5: -5.
  expect(resolveCharacterCameraTransform(camera, '2', {}, 0.5, portrait)).toEqual({
    distance: 2,
    offset: { x: -5, y: 0 },
    zoom: 2,
  })
  // With the scene as sole target the flat camera drops out, and the portrait zoom of 3 remains.
  expect(resolveCharacterCameraTransform({ ...camera, targets: ['scene'] }, 0, undefined, 1, portrait).zoom).toBe(3)
  expect(resolveRealCameraCharacterMapping(REST, 2, 1, 1920, 1080)).toBeUndefined()
  // The numbers fit a plane at distance 2 seen from z 1: scale 2 / (2 - 1) = 2, then 960 - 2 * 960
  // - 30 = -990 and 540 - 2 * 540 + 7 = -533.
  expect(resolveRealCameraCharacterMapping({ ...REST, realCamera: REAL_CAMERA }, 2, 1, 1920, 1080)).toEqual({
    scale: 2,
    offsetX: -990,
    offsetY: -533,
  })
})

test('a plane fades as the camera closes in', () => {
  // 0.79 lies midway between 0.68 and 0.9, hence one half; past the plane, at 2, the fade stays 0.
  const fades = [0.68, 0.79, 0.9, 2].map((z) => computeRealCameraFade(1, z))
  expect(fades).toEqual([1, 0.5, 0, 0].map((fade) => expect.closeTo(fade)))
})

test('mouse parallax scales for its nearest layer and saturates towards the edges', () => {
  expect(computeSceneMouseParallaxAutoScale(' ', [0, 3, Number.NaN])).toBe(1.0267)
  expect(computeSceneMouseParallaxAutoScale('10', [])).toBe(1.2)
  // The eased value fits 1 - (1 - 0.5)^4 = 0.9375 with its sign kept, and 4 is held at 1.
  expect([-0.5, 4].map((position) => applySceneMouseParallaxEdgeEase(position, 100))).toEqual([-0.9375, 1])
})

test('a random shake is irregular, yet smooth and within its amplitude', () => {
  const shake = { amplitude: 10, frequency: 10, amplitudeRandomness: 1, frequencyRandomness: 1 }
  const xs = Array.from({ length: 1000 }, (_, elapsedMs) => sampleShakeOffset({ ...shake, elapsedMs }).x)
  expect(Math.max(...xs.map(Math.abs))).toBeLessThanOrEqual(10)
  // The first sample has no predecessor and is compared with itself, which gives 0.
  expect(Math.max(...xs.map((x, ms) => Math.abs(x - (xs[ms - 1] ?? x))))).toBeLessThan(1.5)
  // These times lie one period of 100 ms apart, where a regular shake would repeat its value.
  expect(new Set([25, 125, 225, 325].map((ms) => xs[ms]?.toFixed(2))).size).toBe(4)
})
