/*
 * Checks the pure sway functions without a stage: a few fixed numbers pin the noise and the
 * overscan, and a long sampled run proves that no config bares an edge of the screen.
 */
import { expect, test } from 'vitest'
import { DEFAULT_STAGE_BREATH_CONFIG, normalizeStageBreathConfig } from './config'
import { computeStageBreathOverscan, sampleStageBreathPose } from './sway'
import { latticeValue, valueNoise } from './value-noise'

const SIZE = { width: 1920, height: 1080 }

test('the noise and the overscan have their known values', () => {
  expect(latticeValue(0, 11)).toBeCloseTo(0.724451, 5)
  expect(valueNoise(0, 11)).toBeCloseTo(0.454255, 5)
  expect(computeStageBreathOverscan(DEFAULT_STAGE_BREATH_CONFIG, SIZE)).toBeCloseTo(1.02726, 5)
})

test.each([
  {},
  { amplitude: 6, rotation: 4, randomness: 1, jitter: 3, speed: 5 },
  { amplitude: 0, rotation: 80, speed: 5 },
  { amplitude: Number.NaN, jitter: -2 },
])('the swaying stage always fills the screen: %o', (raw) => {
  const config = normalizeStageBreathConfig(raw)
  // The furthest a screen corner gets from the stage's centre, as a share of half the stage; 1 is
  // exactly the edge.
  let reach = 0
  for (let seconds = 0; seconds < 300; seconds += 0.1) {
    const { x, y, rotation, scale } = sampleStageBreathPose(config, SIZE, { seconds, intensity: 1, steady: 0 })
    const [cos, sin] = [Math.cos(rotation), Math.sin(rotation)]
    for (const [across, down] of [-960, 960].flatMap((a) => [-540, 540].map((b) => [a - x, b - y] as const))) {
      // Undoes shift, rotation and scale to find which point of the stage lies under the corner.
      const onStage = { x: (across * cos + down * sin) / scale, y: (down * cos - across * sin) / scale }
      reach = Math.max(reach, Math.abs(onStage.x) / 960, Math.abs(onStage.y) / 540)
    }
  }
  // The margin allows for rounding only.
  expect(reach).toBeLessThan(1.000001)
})
