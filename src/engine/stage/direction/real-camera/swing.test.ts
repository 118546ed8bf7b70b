/*
 * Checks how a change of pose is rated as a swing, how far an arc may move the camera, and how
 * much a tilt has to enlarge the picture. The cases run with and without a background, since that
 * is what limits an arc and calls for overscan.
 */
import { REST_REAL_CAMERA_POSE as REST } from '@engine/content/stage/real-camera'
import { expect, test } from 'vitest'
import { computeRealCameraTiltOverscan, realCameraCoverExposure } from './coverage'
import { applyRealCameraArc, measureRealCameraSwing, realCameraArcPushFade } from './swing'

const BARE = { screenWidth: 1920, screenHeight: 1080, designScale: 1, cover: [] }
/**
 * At rest this background fills the screen exactly, with nothing to spare.
 */
const COVERED = { ...BARE, cover: [{ left: 0, top: 0, right: 1920, bottom: 1080, depth: 3 }] }

// A full swing is 0.35 * 1920 = 672 pixels, so 336 is half of one. A zoom of sqrt(1.12) is half
// the push that ends an arc, which leaves (1 - 0.5) squared = 0.25.
test.each([
  ['a push along the middle', { z: 0.5 }, 0, 0],
  ['half a swing', { panX: 336 }, 0.5, 1],
  ['more than a full swing', { x: 900 }, -1, 1],
  ['a swing with a slight push', { x: -900, zoom: Math.sqrt(1.12) }, 1, 0.25],
])('%s', (_, change, level, arcFade) => {
  const swing = { from: REST, to: { ...REST, ...change }, depth: 1 }
  expect(measureRealCameraSwing(swing, BARE)).toBeCloseTo(level)
  expect(realCameraArcPushFade(swing)).toBeCloseTo(arcFade)
})

// The gap of 0.8 to the plane grows to 0.8 / (1 - 0.5) = 1.6, so z becomes -0.6. With the
// background the search stops near 0, where its edges meet the screen's.
test('an arc draws back as far as the background reaches', () => {
  const pose = { ...REST, z: 0.2 }
  const arc = { amount: 0.5, depth: 1 }
  expect(applyRealCameraArc(pose, arc, BARE).z).toBeCloseTo(-0.6)
  const limited = applyRealCameraArc(pose, arc, COVERED)
  expect(limited.z).toBeCloseTo(0)
  expect(realCameraCoverExposure(limited, COVERED)).toBeLessThanOrEqual(0.5)
})

// A tilted screen needs its height covered along the longer side too, hence the aspect ratio times
// the sine. That comes to about 1.17, which a zoom of 2 already exceeds.
test.each([
  ['a background that just fits', REST, COVERED, Math.cos(0.1) + (16 / 9) * Math.sin(0.1)],
  ['a close shot with room to spare', { ...REST, zoom: 2 }, COVERED, 1],
  ['no background', REST, BARE, 1],
])('the overscan of a tilt over %s', (_, pose, screen, expected) => {
  expect(computeRealCameraTiltOverscan(pose, -0.1, screen)).toBeCloseTo(expected, 6)
})
