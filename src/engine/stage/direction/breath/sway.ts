/*
 * Computes the pose of the breathing stage for a given moment, with no state of its own, so the
 * same moment gives the same pose. Slow sine waves, optionally warped and swelled by noise, and a
 * faster jitter are added up for each axis. From the same reach the overscan is derived: the scale
 * that keeps the screen filled at the worst possible position. Anything that widens the sway must
 * therefore also enter the maximum extent, or edges of the stage would show.
 */
import type { Size } from '@engine/base/coordinates'
import { clamp01 } from '@engine/base/numbers'
import type { StageBreathConfig } from '@engine/types/camera'
import { DEG_TO_RAD } from 'pixi.js'
import type { StageContainerPose } from '../stage-container-transform'
import { valueNoise } from './value-noise'

type Waves = readonly { frequency: number; phase: number; weight: number }[]

/**
 * Frequencies are in radians per second at speed 1, so 0.42 takes about 15 seconds for a round.
 * The uneven ratios keep the sum from repeating soon.
 */
const X_WAVES: Waves = [
  { frequency: 0.42, phase: 0, weight: 1 },
  { frequency: 0.27, phase: 1.7, weight: 0.55 },
  { frequency: 0.71, phase: 4.1, weight: 0.3 },
]
const Y_WAVES: Waves = [
  { frequency: 0.33, phase: 9, weight: 1 },
  { frequency: 0.51, phase: 10.7, weight: 0.55 },
  { frequency: 0.19, phase: 13.1, weight: 0.3 },
]
const ROTATION_WAVES: Waves = [
  { frequency: 0.21, phase: 2.3, weight: 1 },
  { frequency: 0.37, phase: 5.9, weight: 0.5 },
]
const ZOOM_WAVES: Waves = [{ frequency: 0.23, phase: 0.8, weight: 1 }]

const VERTICAL_RATIO = 0.5
const BREATH_ZOOM_RATIO = 0.004
const RANDOM_AMPLITUDE_SWING = 0.45
const RANDOM_TIME_WARP = 1.5
const WARP_NOISE_RATE = 0.17
const SWELL_NOISE_RATE = 0.23
const JITTER_VERTICAL_RATIO = 0.6
/** Degrees. */
const JITTER_ROTATION_PER_PERCENT = 0.12
/** Per second. */
const JITTER_BASE_FREQUENCY = 1.6
/**
 * A seed for each use keeps the noises from moving in step. The keys x, y and rotation must match
 * the axes of the reach, which look them up.
 */
const NOISE_SEEDS = { warp: 11, swell: 23, x: 37, y: 53, rotation: 71 }

interface BreathMoment {
  seconds: number
  /** From 0 to 1: how far the breath has faded in. */
  intensity: number
  /** From 0 to 1: the share of the sway that is held back for a speaker. */
  steady: number
}

/** From -1 to 1. */
function sampleWaves(time: number, waves: Waves): number {
  let sum = 0
  let weights = 0
  for (const { frequency, phase, weight } of waves) {
    sum += Math.sin(time * frequency + phase) * weight
    weights += weight
  }
  // Dividing by the total weight keeps the sum within -1 and 1 however many waves there are.
  return sum / weights
}

/** How far the slow waves and the jitter each reach, in pixels and radians. */
function reachOf({ amplitude, rotation, jitter }: StageBreathConfig, width: number) {
  // Both are percentages of the width, even for the vertical reach: amplitude 1 on 1920 is 19.2
  // pixels across and 9.6 down.
  const wavePx = (amplitude / 100) * width
  const jitterPx = (jitter / 100) * width
  return {
    wave: { x: wavePx, y: wavePx * VERTICAL_RATIO, rotation: rotation * DEG_TO_RAD },
    jitter: {
      x: jitterPx,
      y: jitterPx * JITTER_VERTICAL_RATIO,
      rotation: jitter * JITTER_ROTATION_PER_PERCENT * DEG_TO_RAD,
    },
  }
}

/**
 * The sum of the worst cases, as waves and jitter can peak together. Full randomness swells the
 * waves by up to 1.45; the jitter is not swelled.
 */
function maxBreathExtent(config: StageBreathConfig, width: number) {
  const { wave, jitter } = reachOf(config, width)
  const swell = 1 + RANDOM_AMPLITUDE_SWING * config.randomness
  return {
    x: wave.x * swell + jitter.x,
    y: wave.y * swell + jitter.y,
    rotation: wave.rotation * swell + jitter.rotation,
  }
}

/** The scale at which the stage still fills the screen at the far end of its sway. */
export function computeStageBreathOverscan(config: StageBreathConfig, { width, height }: Size, intensity = 1): number {
  // An empty stage would lead to a division by zero below.
  if (width <= 0 || height <= 0) return 1
  const extent = maxBreathExtent(config, width)
  const across = width + 2 * extent.x * intensity
  const down = height + 2 * extent.y * intensity
  const angle = extent.rotation * intensity
  // With the defaults on 1920 by 1080 the spans are 1958.4 and 1099.2 at 0.3 degrees. The width
  // then needs about 1.023 and the height 1.02726, and the larger one wins.
  return Math.max(1, widestSpan(across, down, angle) / width, widestSpan(down, across, angle) / height)
}

/** How long a rectangle gets along its first side while it turns by up to `angle`: at most as long as its diagonal. */
function widestSpan(side: number, otherSide: number, angle: number): number {
  // The span grows until the diagonal lies along the side, about 29 degrees for 1920 by 1080, and
  // shrinks after that. A larger angle passes through this peak, so it is capped there.
  const widest = Math.min(angle, Math.atan2(otherSide, side))
  return side * Math.cos(widest) + otherSide * Math.sin(widest)
}

export function sampleStageBreathPose(
  config: StageBreathConfig,
  size: Size,
  { seconds, intensity, steady }: BreathMoment,
): StageContainerPose {
  const { wave, jitter } = reachOf(config, size.width)
  // Speaking lowers the gain but not the overscan below, so the picture does not rescale for it.
  const gain = intensity * (1 - clamp01(steady))
  const phase = seconds * config.speed
  // Shifts the waves' time back and forth by up to 1.5 at full randomness, which makes their
  // rhythm uneven without widening their reach.
  const warped = phase + RANDOM_TIME_WARP * config.randomness * valueNoise(WARP_NOISE_RATE * phase, NOISE_SEEDS.warp)
  const swell = 1 + RANDOM_AMPLITUDE_SWING * config.randomness * valueNoise(SWELL_NOISE_RATE * phase, NOISE_SEEDS.swell)
  // The jitter runs on its own speed and ignores that of the waves.
  const jitterTime = seconds * config.jitterSpeed * JITTER_BASE_FREQUENCY
  const sway = (axis: keyof typeof wave, waves: Waves) =>
    gain * (wave[axis] * swell * sampleWaves(warped, waves) + jitter[axis] * valueNoise(jitterTime, NOISE_SEEDS[axis]))
  // The wave is mapped to 0 to 1, so the zoom only ever enlarges, by 0.4 percent at most, and
  // cannot eat into the overscan.
  const zoom = 1 + BREATH_ZOOM_RATIO * intensity * gain * (0.5 + 0.5 * sampleWaves(phase, ZOOM_WAVES))
  return {
    x: sway('x', X_WAVES),
    y: sway('y', Y_WAVES),
    rotation: sway('rotation', ROTATION_WAVES),
    scale: computeStageBreathOverscan(config, size, intensity) * zoom,
  }
}
