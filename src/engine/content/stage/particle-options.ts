/*
 * Builds the complete options of a particle effect from a preset key and an override text, and
 * works out the size and orientation of single particles. Numbers that the preset holds go through
 * a reader that prefers the override, falls back to the preset and applies the bounds. Pairs that
 * form a range are sorted after reading, so their minimum does not exceed their maximum. Resolved
 * options can go straight to the size sampler, which decides the scale mode with the same function
 * as the resolver.
 */
import { clamp, clamp01, isFiniteNumber, isPositive, lerp } from '@engine/base/numbers'
import type { UnknownRecord } from '@engine/base/records'
import type { ParticleEffectOptions } from '@engine/types/effects'
import { presentMembers } from '../members'
import { optionalFlag, readJsonText } from '../optional-fields'
import { readOneOf, readRecord, readStrictNumber } from '../read'
import { particlePresetOf } from './particle-presets'

/** Depth 1 is drawn at natural size and speed. */
export const PARTICLE_MIN_DISTANCE = 0.5
export const PARTICLE_MAX_DISTANCE = 100
const PARTICLE_SCALE_PERCENT_MIN = 10
const PARTICLE_SCALE_PERCENT_MAX = 500

const MAX_PARTICLE_COUNT = 5000
const MIN_MASS = 0.1
const MIN_RANDOM_SCALE = 0.01

type ScaleField = 'scale_mode' | 'scale_percent' | 'scale_min_percent' | 'scale_max_percent'
/**
 * The values are unknown because a raw override is read through this type as well as resolved
 * options.
 */
type ScaleSettings = Readonly<Partial<Record<ScaleField, unknown>>>

/** A fresh, complete record: the preset with the values of the override text, each within its bounds. Never throws. */
export function resolveParticleEffectOptions(presetKey: string, overrideText = ''): ParticleEffectOptions {
  const preset = particlePresetOf(presetKey)
  // Text that holds no record, such as "[1]" or "null", leaves an empty record here, and the
  // preset stands unchanged.
  const raw = readRecord(overrideText ? readJsonText(overrideText) : undefined)
  const read = numbersOver(preset, raw)
  const depth = ordered(
    read('depth_min', PARTICLE_MIN_DISTANCE, PARTICLE_MAX_DISTANCE),
    read('depth_max', PARTICLE_MIN_DISTANCE, PARTICLE_MAX_DISTANCE),
  )
  // An override may replace one end of a range and cross the other. Over light snow, a
  // `randon_mass_max` of 0 is raised to 0.1 and meets the preset's minimum of 0.5, so the range
  // becomes 0.1 to 0.5.
  const mass = ordered(read('random_mass_min', MIN_MASS), read('randon_mass_max', MIN_MASS))
  const scale = ordered(read('random_scale_min', MIN_RANDOM_SCALE), read('random_scale_max', MIN_RANDOM_SCALE))
  const gravity = numbersOver(preset.gravity, raw.gravity)
  const step = numbersOver(preset.randomWalkSteps, raw.randomWalkSteps)
  // Undefined members are left out of the result. The nested records are built anew, because those
  // of the preset are shared and frozen.
  return presentMembers({
    count: Math.round(read('count', 0, MAX_PARTICLE_COUNT)),
    depth_min: depth.min,
    depth_max: depth.max,
    mass: read('mass', MIN_MASS),
    random_mass_possibility: read('random_mass_possibility', 0, 1),
    random_mass_min: mass.min,
    randon_mass_max: mass.max,
    random_scale_possibility: read('random_scale_possibility', 0, 1),
    random_scale_min: scale.min,
    random_scale_max: scale.max,
    gravity: { x: gravity('x'), y: gravity('y'), z: gravity('z') },
    wind: resolveWind(preset.wind, raw.wind),
    randomVelocity: resolveRandomVelocity(preset.randomVelocity, raw.randomVelocity),
    airResistance: read('airResistance', 0, 5),
    randomWalkProbability: read('randomWalkProbability', 0, 1),
    randomWalkSteps: { step_x: step('step_x', 0, 5), step_y: step('step_y', 0, 5), step_z: step('step_z', 0, 0.1) },
    orientation_degrees: isFiniteNumber(raw.orientation_degrees) ? raw.orientation_degrees : undefined,
    ...resolveScaleFields(raw),
    camera_follow: optionalFlag(raw.camera_follow),
    camera_interleave: optionalFlag(raw.camera_interleave),
    camera_depth_percent: isFiniteNumber(raw.camera_depth_percent) ? Math.max(0, raw.camera_depth_percent) : undefined,
  })
}

/**
 * Picks the keys whose values are plain numbers, so the reader cannot be asked for a nested record
 * or an optional number. The `& string` also removes the undefined that optional members bring
 * into the union.
 */
type NumberKey<Values> = { [Key in keyof Values]: Values[Key] extends number ? Key : never }[keyof Values] & string

/** A reader of the override's numbers that falls back to those of the preset. */
function numbersOver<Values extends Record<NumberKey<Values>, number>>(preset: Values, override: unknown) {
  const raw = readRecord(override)
  // Reading is strict: a count of "20" as text is not taken, and the preset's count is used.
  return (key: NumberKey<Values>, min?: number, max?: number) => readStrictNumber(raw[key], preset[key], min, max)
}

function ordered(a: number, b: number): { min: number; max: number } {
  return { min: Math.min(a, b), max: Math.max(a, b) }
}

/**
 * The forces have no bounds, as their sign gives the direction; the interval and the duration
 * cannot go below 0.
 */
function resolveWind(preset: ParticleEffectOptions['wind'], override: unknown): ParticleEffectOptions['wind'] {
  const read = numbersOver(preset, override)
  const gust = ordered(read('random_wind_force_x_min'), read('random_wind_force_x_max'))
  return {
    force_x: read('force_x'),
    force_y: read('force_y'),
    force_z: read('force_z'),
    random_wind_interval: read('random_wind_interval', 0),
    random_wind_duration: read('random_wind_duration', 0),
    random_wind_force_x_min: gust.min,
    random_wind_force_x_max: gust.max,
    smooth_wind_factor: read('smooth_wind_factor', 0, 1),
  }
}

/**
 * The bounds differ between the factors: a 5 is kept for `factor_x` but cut to 1 for `factor_z`.
 */
function resolveRandomVelocity(
  preset: ParticleEffectOptions['randomVelocity'],
  override: unknown,
): ParticleEffectOptions['randomVelocity'] {
  const read = numbersOver(preset, override)
  return {
    factor_x: read('factor_x', 0, 100),
    factor_y: read('factor_y', 0, 100),
    factor_z: read('factor_z', 0, 1),
    factor_rotation_x: read('factor_rotation_x', 0, 10),
    factor_rotation_y: read('factor_rotation_y', 0, 10),
    factor_rotation_z: read('factor_rotation_z', 0, 10),
  }
}

/**
 * Gives just the fields that the mode uses, so a fixed size carries no range and a random one no
 * single percentage.
 */
function resolveScaleFields(raw: Readonly<UnknownRecord>): Pick<ParticleEffectOptions, ScaleField> {
  const scale_mode = resolveParticleScaleMode(raw)
  if (scale_mode === 'fixed') return { scale_mode, scale_percent: scalePercentOf(raw.scale_percent) ?? 100 }
  // A mode that was written down is kept, and an unknown name such as "huge" becomes "preset".
  // Without one no field is added, so the result has the same members as the preset.
  if (scale_mode === 'preset') return 'scale_mode' in raw ? { scale_mode } : {}
  const { min, max } = resolveParticleScaleRangePercent(raw.scale_min_percent, raw.scale_max_percent)
  return { scale_mode, scale_min_percent: min, scale_max_percent: max }
}

export function resolveParticleScaleMode(options: ScaleSettings): 'fixed' | 'random' | 'preset' {
  // The mere presence of the key decides, even with an undefined value, and the percentages are
  // then not consulted. Without the key, a positive `scale_percent` goes before a range.
  if ('scale_mode' in options) return readOneOf(options.scale_mode, ['fixed', 'random'], 'preset')
  if (isPositive(options.scale_percent)) return 'fixed'
  return isPositive(options.scale_min_percent) || isPositive(options.scale_max_percent) ? 'random' : 'preset'
}

/** The size of one particle. In mode "preset" it is 1, and `random_scale_possibility` applies instead. */
export function sampleParticleScaleMultiplier(options: ScaleSettings, random: () => number = Math.random): number {
  const mode = resolveParticleScaleMode(options)
  if (mode === 'preset') return 1
  if (mode === 'fixed') return resolveParticleScaleMultiplier(options.scale_percent)
  const { min, max } = resolveParticleScaleRangePercent(options.scale_min_percent, options.scale_max_percent)
  // The draw is clamped, so a custom random source cannot lead outside the range. With bounds of
  // 50 and 150 a draw of 0.5 gives 100 percent, hence 1.
  return lerp(min, max, clamp01(random())) / 100
}

function resolveParticleScaleMultiplier(percent: unknown): number {
  return (scalePercentOf(percent) ?? 100) / 100
}

/** A missing bound takes the other one. */
function resolveParticleScaleRangePercent(low: unknown, high: unknown): { min: number; max: number } {
  // A low of 700 without a high is cut to 500 and serves as both bounds; with neither given, both
  // are 100.
  const from = scalePercentOf(low) ?? scalePercentOf(high) ?? 100
  return ordered(from, scalePercentOf(high) ?? from)
}

function clampParticleScalePercent(percent: number): number {
  return clamp(percent, PARTICLE_SCALE_PERCENT_MIN, PARTICLE_SCALE_PERCENT_MAX)
}

/**
 * Zero, negative and non-numeric values count as not given and are not raised to the minimum,
 * whereas 5 becomes 10.
 */
function scalePercentOf(value: unknown): number | undefined {
  return isPositive(value) ? clampParticleScalePercent(value) : undefined
}

/** From 0 up to a full turn; undefined for particles without a fixed orientation. */
export function resolveParticleOrientationRadians(degrees: unknown): number | undefined {
  // The remainder keeps the sign of its left side, so a turn is added and the remainder taken
  // again: -90 becomes 270, and 450 becomes 90.
  return isFiniteNumber(degrees) ? ((((degrees % 360) + 360) % 360) * Math.PI) / 180 : undefined
}
