import type { Point } from '@engine/base/coordinates'
import { lerp, smoothstep } from '@engine/base/numbers'
import type { ShakeAxis, ShakeFalloff } from '@engine/types/camera'
import { readStrictNumber } from '../read'

/** Noise cells per cycle. The warp is small enough against its rate that the phase never runs backwards. */
const FREQUENCY_NOISE_RATE = 0.6
const FREQUENCY_PHASE_WARP = 0.5
const AMPLITUDE_NOISE_RATE = 1.3

const FREQUENCY_SALT = 0x2c1b3c6d
const AMPLITUDE_X_SALT = 0x297a2d39
const AMPLITUDE_Y_SALT = 0x51ed270b

/** Neither in step with x, which would draw a line, nor a quarter turn from it, which would draw a circle. */
const Y_PHASE_OFFSET = Math.PI / 3

interface ShakeSample {
  elapsedMs: number
  amplitude: number
  /** Cycles per second. */
  frequency: number
  amplitudeRandomness?: number
  frequencyRandomness?: number
  axis?: ShakeAxis
}

function signedHash(index: number, salt: number): number {
  let hash = index ^ salt
  hash = Math.imul(hash ^ (hash >>> 16), 0x21f0aaad)
  hash = Math.imul(hash ^ (hash >>> 15), 0x735a2d97)
  return (((hash ^ (hash >>> 15)) >>> 0) / 0xffffffff) * 2 - 1
}

/** From -1 to 1, smooth between whole numbers. */
function smoothNoise(position: number, salt: number): number {
  const index = Math.floor(position)
  return lerp(signedHash(index, salt), signedHash(index + 1, salt), smoothstep(position - index))
}

function unitNoise(position: number, salt: number): number {
  return (smoothNoise(position, salt) + 1) / 2
}

/** The share of its amplitude that a shake has left at `progress`. */
export function shakeEnvelope(progress: number, falloff: ShakeFalloff | undefined): number {
  return falloff === 'expo' ? (1 - progress) ** 2 : 1 - progress
}

/** Depends on the time alone, so that a preview can jump to any moment of a shake. */
export function sampleShakeOffset(sample: ShakeSample): Point {
  const amplitude = readStrictNumber(sample.amplitude, 0, 0)
  const amplitudeRandomness = readStrictNumber(sample.amplitudeRandomness, 0, 0, 1)
  const frequencyRandomness = readStrictNumber(sample.frequencyRandomness, 0, 0, 1)
  const cycles = (readStrictNumber(sample.frequency, 0, 0) * readStrictNumber(sample.elapsedMs, 0, 0)) / 1000

  const warp = smoothNoise(cycles * FREQUENCY_NOISE_RATE, FREQUENCY_SALT) - smoothNoise(0, FREQUENCY_SALT)
  const phase = 2 * Math.PI * (cycles + frequencyRandomness * FREQUENCY_PHASE_WARP * warp)
  const reach = (salt: number) => amplitude * (1 - amplitudeRandomness * unitNoise(cycles * AMPLITUDE_NOISE_RATE, salt))
  return {
    x: sample.axis === 'y' ? 0 : reach(AMPLITUDE_X_SALT) * Math.sin(phase),
    y: sample.axis === 'x' ? 0 : reach(AMPLITUDE_Y_SALT) * Math.sin(phase + Y_PHASE_OFFSET),
  }
}
