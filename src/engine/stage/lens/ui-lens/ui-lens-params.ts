/*
 * Turns camera values into the pixel lengths and strengths from which the filter chain is built.
 * Each strength is read within its range and dropped when too weak; if none is left, the whole
 * lens is off. `grain` and `vhs` are present only when their effect counts, and both the chain and
 * the animation test go by that.
 */
import type { Size } from '@engine/base/coordinates'
import { readStrictNumber } from '@engine/content/read'
import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import type { CameraState } from '@engine/types/camera'
import { ACTIVATION_EPSILON } from '../lens-filter'

const MAX_CHROMATIC_OFFSET = 20
const GRAIN_STRENGTH = 0.238
const VHS_NOISE_STRENGTH = 0.32
const VHS_SCAN_STRENGTH = 0.035
const VHS_SCAN_RADIANS_PER_HEIGHT = 900
const VHS_JITTER_STRENGTH = 0.06
const VHS_SPLIT_BASE = 0.0015
const VHS_SPLIT_PER_JITTER = 0.004
const VHS_NOISE_ROWS = 360
/**
 * One of the strip's 64 coarse rows is thus an eighteenth of the UI's height: at 1080 the strip is
 * 3840 pixels high and a row 60.
 */
const JITTER_STRIP_SCREEN_HEIGHTS = 64 / 18

export interface UILensNoise {
  amount: number
  /** The size of one speck. */
  cell: number
}

interface UILensVhs {
  jitterScale: number
  noise: UILensNoise
  scanAmount: number
  /** From one scan line to the next. */
  scanPeriod: number
  jitterStripHeight: number
}

/** Lengths are pixels of the UI. */
export interface UILensParams {
  size: Size
  /** How far red moves to the right. Blue moves as far to the left. */
  redOffset: number
  grain?: UILensNoise
  vhs?: UILensVhs
}

/** Returns undefined when the lens is off. */
export function resolveUILensEffectParams(camera: CameraState, size: Size): UILensParams | undefined {
  if (camera.uiEffects !== true) return undefined
  const chromatic = strengthOf(camera.chromaticAberration, -MAX_CHROMATIC_OFFSET, MAX_CHROMATIC_OFFSET)
  const grain = strengthOf(camera.filmGrainIntensity, 0, 1)
  const vhs = strengthOf(camera.vhsIntensity, 0, 1)
  if (chromatic === 0 && grain === 0 && vhs === 0) return undefined

  const jitter = readStrictNumber(camera.vhsJitter, DEFAULT_CAMERA.vhsJitter, 0, 1)
  // VHS pulls red to the left, against a positive aberration: at width 1920, jitter 0.45 and full
  // VHS it takes off 0.0033 × 1920 = 6.336, so an aberration of 10 leaves 3.664.
  const params: UILensParams = {
    size,
    redOffset: chromatic - vhs * (VHS_SPLIT_BASE + VHS_SPLIT_PER_JITTER * jitter) * size.width,
  }
  if (grain > 0) {
    const cell = readStrictNumber(camera.filmGrainSize, DEFAULT_CAMERA.filmGrainSize, 1, 4)
    params.grain = { amount: GRAIN_STRENGTH * grain, cell }
  }
  if (vhs > 0) {
    const noise = readStrictNumber(camera.vhsNoise, DEFAULT_CAMERA.vhsNoise, 0, 1)
    // At height 1080 a speck is 3 pixels and the scan period round(7.54) = 8. The scan amount is
    // doubled because a texture is added as its distance from 0.5, so 0.07 swings the colour by
    // 0.035 either way.
    params.vhs = {
      jitterScale: VHS_JITTER_STRENGTH * jitter * vhs * size.width,
      noise: { amount: VHS_NOISE_STRENGTH * noise * vhs, cell: Math.max(1, size.height / VHS_NOISE_ROWS) },
      scanAmount: 2 * VHS_SCAN_STRENGTH * vhs,
      scanPeriod: Math.max(2, Math.round((size.height * 2 * Math.PI) / VHS_SCAN_RADIANS_PER_HEIGHT)),
      jitterStripHeight: size.height * JITTER_STRIP_SCREEN_HEIGHTS,
    }
  }
  return params
}

/** 0 for a value too weak to count. */
function strengthOf(value: number, min: number, max: number): number {
  // Aberration may be negative, hence the absolute value.
  const strength = readStrictNumber(value, 0, min, max)
  return Math.abs(strength) > ACTIVATION_EPSILON ? strength : 0
}

export function uiLensEffectAnimates({ grain, vhs }: UILensParams): boolean {
  return grain !== undefined || vhs !== undefined
}
