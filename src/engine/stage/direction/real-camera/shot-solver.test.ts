/*
 * Checks where solved poses put the eye line and the background's edges. `shoot` solves a shot and
 * then projects stage points through the resulting view, so the solver and the projection have to
 * agree on parallax, zoom and design scale.
 */
import { DEFAULT_CAMERA, DEFAULT_REAL_CAMERA } from '@engine/content/stage/camera'
import { projectRealCameraPoint, REST_REAL_CAMERA_POSE, resolveRealCameraView } from '@engine/content/stage/real-camera'
import { expect, test } from 'vitest'
import { type RealCameraSolverInput, realCameraFramingSide, solveRealCameraShot } from './shot-solver'

/**
 * A design scale of 2 makes the pose's offsets half as large as the stage pixels they stand for.
 */
const STAGE = { screenWidth: 1920, screenHeight: 1080, designScale: 2 }
const BACKGROUND = { left: 0, top: 0, right: 1920, bottom: 1080, depth: 3 }
/**
 * The eye line of `subjectAt`: 300 + 0.2 * 540.
 */
const EYE_LINE_Y = 408
const subjectAt = (centerX: number) => ({ centerX, top: 300, bottom: 840, depth: 1 })

function shoot(input: Partial<RealCameraSolverInput>) {
  const pose = solveRealCameraShot({ ...STAGE, cover: [], ...input })
  const view = resolveRealCameraView({ ...DEFAULT_REAL_CAMERA, ...pose }, DEFAULT_CAMERA, 'scene', 1920, 1080, 2)
  return { pose, onScreen: (x: number, y: number, depth: number) => projectRealCameraPoint(x, y, depth, view) }
}

// A headroom of 0.1 is 108 pixels, or 54 after the design scale. Without a focus depth the
// aperture falls to 0.
test('without a subject the camera rests, but for headroom and focus', () => {
  expect(shoot({ shot: { aperture: 3, framing: 1 } }).pose).toEqual(REST_REAL_CAMERA_POSE)
  expect(shoot({ shot: { headroom: 0.1, aperture: 99 }, focusDepth: 2 }).pose).toEqual({
    ...REST_REAL_CAMERA_POSE,
    panY: 54,
    focus: 2,
    aperture: 50,
  })
})

// The magnification of 3.2 splits into two factors of sqrt(3.2). The subject stands on the left,
// so its target is 960 - 0.1 * 1920 = 768; the eye line goes to 0.36 * 1080 = 388.8.
test('the magnification is shared between dolly and zoom, and the eye line lands on its target', () => {
  const { pose, onScreen } = shoot({ subject: subjectAt(500), shot: { framing: 0.1 } })
  expect(pose.z).toBeCloseTo(1 - 1 / Math.sqrt(3.2))
  expect(pose.zoom).toBeCloseTo(Math.sqrt(3.2))
  const eye = onScreen(500, EYE_LINE_Y, 1)
  expect([eye.x, eye.y, eye.scale]).toEqual([768, 388.8, 3.2].map((value) => expect.closeTo(value)))
})

// 1152 is 0.1 of the width off the middle, halfway between the ratios 0.05 and 0.15.
test.each([
  [1000, 0],
  [1152, 0.5],
  [600, -1],
  [Number.NaN, 0],
])('a subject at x %d has the side %d', (x, side) => expect(realCameraFramingSide(x, 1920)).toBeCloseTo(side))

// The camera moves 400 pixels, which shifts a background at depth 3 by 400 / 3. The zoom has to
// stretch the 960 - 400 / 3 pixels left on the right back to 960.
test('the least extra zoom is added under which a sideways move stays covered', () => {
  const { pose, onScreen } = shoot({ subject: subjectAt(1360), shot: { size: 0.1 }, cover: [BACKGROUND] })
  expect(pose.x).toBeCloseTo(200)
  expect(pose.zoom).toBeCloseTo(960 / (960 - 400 / 3))
  expect(onScreen(1920, 0, 3).x).toBeCloseTo(1920)
})

test('no shot shows an edge of the background, even one in the plane of the subject', () => {
  for (const depth of [1, 1.3, 3]) {
    for (const centerX of [60, 500, 960, 1800]) {
      for (const shot of [{}, { size: 0.6, framing: 0.3 }, { size: 9, approach: 1, headroom: 0.2 }, { framing: -2 }]) {
        const { onScreen } = shoot({ subject: subjectAt(centerX), shot, cover: [{ ...BACKGROUND, depth }] })
        const [start, end] = [onScreen(0, 0, depth), onScreen(1920, 1080, depth)]
        // A term is positive when its edge lies inside the screen, so the largest is the widest
        // gap.
        const uncoveredPx = Math.max(start.x, start.y, 1920 - end.x, 1080 - end.y)
        expect(uncoveredPx, JSON.stringify({ depth, centerX, shot })).toBeLessThan(0.01)
      }
    }
  }
})

test('a close shot that would lose the eyes below the safe area is loosened no more than needed', () => {
  const subject = { centerX: 960, top: 0, bottom: 540, depth: 1 }
  const { onScreen } = shoot({ subject, shot: { headroom: 0.5 } })
  const eye = onScreen(960, 108, 1)
  expect(eye.y).toBeCloseTo(810, 1)
  expect(eye.scale).toBeGreaterThan(1)
  expect(eye.scale).toBeLessThan(1.8)
})
