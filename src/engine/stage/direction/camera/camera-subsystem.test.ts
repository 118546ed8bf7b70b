import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { PerformanceAnimationClock, PerformanceClock } from '@engine/base/performance-clock'
import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import type { CameraPatch } from '@engine/types/camera'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { StageDirector } from '../stage-director'
import { interpolateCamera } from './camera-state'

/** Frames come every 16 ms here, so that half of this is a whole number of them. */
const DURATION_MS = 960
const OWNER = {}
const SHAKE = { amplitude: 20, frequency: 1, duration: DURATION_MS }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function setUp() {
  const clock = new PerformanceClock()
  const animationClock = new PerformanceAnimationClock(clock)
  const director = new StageDirector()
  director.attachPerformanceClock(animationClock)
  return { director, clock, animationClock, camera: () => director.camera.getCamera() }
}

const passHalf = () => vi.advanceTimersByTime(DURATION_MS / 2)

test.each<[string, CameraPatch, CameraPatch, CameraPatch]>([
  ['an angle takes the long way', { godrayAngle: 350 }, { godrayAngle: 10 }, { godrayAngle: 180 }],
  ['a focal distance blends', { focalDistance: 1 }, { focalDistance: 3 }, { focalDistance: 2 }],
  ['a first focal distance stands at once', {}, { focalDistance: 3 }, { focalDistance: 3 }],
  ['a dropped one goes at once', { focalDistance: 3 }, {}, { focalDistance: undefined }],
  ['a tone stays while it fades', { colorToneMode: 'sepia' }, {}, { colorToneMode: 'sepia' }],
  ['targets switch at once', {}, { targets: ['scene'] }, { targets: ['scene'] }],
])('half-way, %s', (_, from, to, expected) => {
  expect(interpolateCamera({ ...DEFAULT_CAMERA, ...from }, { ...DEFAULT_CAMERA, ...to }, 0.5)).toMatchObject(expected)
})

test('a motion glides its tween fields, switches the rest at once and ends exactly', async () => {
  const { director, camera } = setUp()
  const patch = { zoom: 0.1, offsetX: 40, colorToneMode: 'sepia', mirrorShatterSeed: 9 } as const
  const motion = director.applyCamera(patch, { duration: DURATION_MS, tweenFields: ['zoom', 'mirrorShatterSeed'] })
  expect(camera()).toMatchObject({ ...patch, zoom: 1 })
  passHalf()
  expect(camera().zoom).toBeCloseTo(0.55)
  passHalf()
  await motion
  expect(camera()).toMatchObject(patch)

  await director.applyCamera({ zoom: 3 }, { duration: DURATION_MS, tweenFields: ['offsetX'] })
  expect([camera().zoom, vi.getTimerCount()]).toEqual([3, 0])
})

test.each<[string, (director: StageDirector) => void]>([
  ['runs out', passHalf],
  ['is finished early', (director) => director.camera.finishMotionsOf(OWNER)],
])('a tone that a motion takes away stays while it fades and is gone when the motion %s', (_, end) => {
  const { director, camera } = setUp()
  void director.applyCamera({ colorToneMode: 'sepia', colorToneIntensity: 1 })
  const fading = { colorToneMode: 'none', colorToneIntensity: 0.5 } as const
  void director.applyCamera(fading, { duration: DURATION_MS, owner: OWNER })
  passHalf()
  expect(camera().colorToneMode).toBe('sepia')
  end(director)
  expect(camera()).toEqual({ ...DEFAULT_CAMERA, colorToneIntensity: 0.5 })
})

test('under a paused clock a motion asks for no frames, and afterwards goes on where it was', () => {
  const { director, clock, camera } = setUp()
  void director.applyCamera({ zoom: 2 }, { duration: DURATION_MS })
  passHalf()
  clock.pause('menu')
  vi.advanceTimersByTime(5000)
  expect([camera().zoom, vi.getTimerCount()]).toEqual([1.5, 0])
  clock.resume('menu')
  vi.advanceTimersByTime(DURATION_MS / 4)
  expect(camera().zoom).toBe(1.75)
})

test.each<[string, (director: StageDirector) => unknown, number]>([
  ['cancelled', (director) => director.camera.cancelAnimations(), 1.5],
  ['finished', (director) => director.camera.finishMotionsOf(OWNER), 2],
  ['overtaken by a patch', (director) => director.applyCamera({ zoom: 3 }), 3],
  ['overtaken by a motion', (director) => director.applyCamera({ zoom: 3 }, { duration: 10 }), 3],
  ['cleared away', (director) => director.reset(), 1],
])('a motion that is %s releases its waiter and writes no more', async (_, end, zoom) => {
  const { director, camera } = setUp()
  const motion = director.applyCamera({ zoom: 2 }, { duration: DURATION_MS, owner: OWNER })
  passHalf()
  end(director)
  await motion
  passHalf()
  expect(camera().zoom).toBe(zoom)
})

test('what a new motion does not name goes on to its end, and what both name follows the newer one', () => {
  const { director, camera } = setUp()
  void director.applyCamera({ offsetX: 100, zoom: 2, colorToneMode: 'sepia' }, { duration: DURATION_MS })
  passHalf()
  void director.applyCamera({ zoom: 1, lightLeakIntensity: 1 }, { duration: DURATION_MS })
  void director.applyCamera({ colorToneMode: 'grayscale' })
  expect(director.camera.getArrivingCamera()).toMatchObject({ offsetX: 100, zoom: 1, lightLeakIntensity: 1 })
  passHalf()
  expect(camera()).toMatchObject({ offsetX: 100, zoom: 1.25, lightLeakIntensity: 0.5, colorToneMode: 'grayscale' })
  passHalf()
  expect(camera()).toEqual({ ...DEFAULT_CAMERA, offsetX: 100, lightLeakIntensity: 1, colorToneMode: 'grayscale' })
})

test('a shake dies down beside a motion and keeps its targets', async () => {
  const { director, camera } = setUp()
  const shake = director.shakeCamera({ ...SHAKE, falloff: 'expo', axis: 'x', targets: ['scene'] })
  void director.applyCamera({ zoom: 2 }, { duration: DURATION_MS })
  await director.shakeCamera({ ...SHAKE, frequency: 0 })
  passHalf()
  expect(camera().shakeOffsetX).toBeCloseTo(5 * Math.sin(2 * Math.PI * 0.48))
  expect(camera()).toMatchObject({ zoom: 1.5, shakeOffsetY: 0 })
  passHalf()
  await shake
  expect(camera()).toMatchObject({ zoom: 2, shakeOffsetX: 0, targets: ['scene'] })
})

test('the targets of a shake outlast a motion that was running already', () => {
  const { director, camera } = setUp()
  void director.applyCamera({ zoom: 2 }, { duration: DURATION_MS })
  void director.shakeCamera({ ...SHAKE, targets: ['scene'] })
  vi.advanceTimersByTime(DURATION_MS)
  expect(camera()).toMatchObject({ zoom: 2, targets: ['scene'] })
})

test('a timed reset ends the shake at once and keeps the LUT until its last frame', async () => {
  const { director, camera } = setUp()
  await director.applyCamera({ lutPreset: 'dusk', lutIntensity: 1 })
  const shake = director.shakeCamera(SHAKE)
  vi.advanceTimersByTime(100)
  const reset = director.resetCamera({ duration: DURATION_MS })
  await shake
  passHalf()
  expect(camera()).toMatchObject({ lutPreset: 'dusk', lutIntensity: 0.5, shakeOffsetX: 0, shakeOffsetY: 0 })
  passHalf()
  await reset
  expect(camera()).toEqual(DEFAULT_CAMERA)
})

test('a preview positions and settles the running motion and shake while the clock is held', () => {
  const { director, animationClock, camera } = setUp()
  void director.applyCamera({ zoom: 2 }, { duration: 1000 })
  void director.shakeCamera(SHAKE)
  animationClock.pause('preview')
  for (const handle of listPerformancePreviewAnimations(animationClock)) handle.seek(250)
  expect(camera().zoom).toBe(1.25)
  expect(camera().shakeOffsetX).toBeGreaterThan(10)

  for (const handle of listPerformancePreviewAnimations(animationClock)) handle.settle()
  expect(camera()).toMatchObject({ zoom: 2, shakeOffsetX: 0 })
  expect(listPerformancePreviewAnimations(animationClock)).toEqual([])
})

test('restoring a patch can take a value away, but never leaves a hole among the numbers', () => {
  const { director, camera } = setUp()
  director.restoreCameraPatch({ focalDistance: 2, zoom: 2 })
  director.restoreCameraPatch({ offsetX: 5, offsetY: undefined }, ['focalDistance', 'zoom'])
  expect(camera()).toEqual({ ...DEFAULT_CAMERA, offsetX: 5 })
})
