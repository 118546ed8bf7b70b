/*
 * Defines the built-in particle presets and finds them by title or by key. Light snow is the one
 * written out in full; the others are merged over it, directly or through another preset. A value
 * changed in one preset therefore reaches those built on it, unless they set it themselves, and a
 * base must be declared before what is merged over it. The finished records are frozen under their
 * titles, and keys lead to titles, so both lookups end at the same shared record.
 */
import { deepFreeze, deepMerge, ownValue } from '@engine/base/records'
import type { ParticleEffectOptions, ParticlePresetKey } from '@engine/types/effects'

// The long decimals are the values that authored projects were tuned against.

const LIGHT_SNOW_FALL_EFFECT_OPTIONS: ParticleEffectOptions = {
  count: 350,
  mass: 1,
  random_mass_possibility: 0.6,
  random_mass_min: 0.5,
  randon_mass_max: 1.5,
  random_scale_possibility: 0.17,
  random_scale_min: 0.2,
  random_scale_max: 1,
  depth_min: 1,
  depth_max: 56,
  wind: {
    force_x: 0,
    force_y: 0,
    force_z: 0,
    random_wind_interval: 23,
    random_wind_duration: 272,
    random_wind_force_x_min: -0.9,
    random_wind_force_x_max: 0.9,
    smooth_wind_factor: 1,
  },
  randomVelocity: {
    factor_x: 6.5,
    factor_y: 0,
    factor_z: 0,
    factor_rotation_x: 3,
    factor_rotation_y: 0,
    factor_rotation_z: 0,
  },
  gravity: { x: 0, y: 1, z: 0 },
  airResistance: 0.16,
  randomWalkProbability: 0.25,
  randomWalkSteps: { step_x: 1, step_y: 1, step_z: 0 },
}

/**
 * Nested records are merged member by member: the wind keeps light snow's interval of 23, and
 * `step_z` stays 0.
 */
const MODERATE_SNOW_FALL_EFFECT_OPTIONS = deepMerge(LIGHT_SNOW_FALL_EFFECT_OPTIONS, {
  count: 1500,
  random_scale_possibility: 0.1,
  depth_max: 62,
  wind: {
    force_x: 2,
    random_wind_duration: 870,
    random_wind_force_x_min: -5.2,
    random_wind_force_x_max: 20,
    smooth_wind_factor: 0.8,
  },
  randomVelocity: { factor_x: 0, factor_rotation_x: 1 },
  gravity: { y: 5 },
  randomWalkProbability: 0.1,
  randomWalkSteps: { step_x: 5, step_y: 5 },
})

/**
 * Built on moderate snow, so its wind and `depth_max` of 62 carry over. The minimum mass of 0.5
 * comes from light snow, which makes the range 0.5 to 3.
 */
const HEAVY_SNOW_FALL_EFFECT_OPTIONS = deepMerge(MODERATE_SNOW_FALL_EFFECT_OPTIONS, {
  count: 3000,
  mass: 2,
  randon_mass_max: 3,
  gravity: { y: 15 },
})

/**
 * Rain also starts from light snow and keeps its velocity factors and random walk, but weighs more
 * and meets less air resistance, 0.02 against 0.16.
 */
const LIGHT_RAIN_EFFECT_OPTIONS = deepMerge(LIGHT_SNOW_FALL_EFFECT_OPTIONS, {
  count: 50,
  mass: 8,
  random_mass_min: 5,
  randon_mass_max: 10,
  depth_min: 2,
  depth_max: 60,
  wind: { random_wind_duration: 1000, random_wind_force_x_min: -0.5, random_wind_force_x_max: 0.5 },
  gravity: { y: 10 },
  airResistance: 0.02,
})

/**
 * The mass range of 5 to 10, the gravity of 10 and the low air resistance come from light rain.
 */
const MODERATE_RAIN_EFFECT_OPTIONS = deepMerge(LIGHT_RAIN_EFFECT_OPTIONS, {
  count: 350,
  wind: {
    force_x: 2,
    random_wind_duration: 200,
    random_wind_force_x_min: -8,
    random_wind_force_x_max: 8,
    smooth_wind_factor: 0.7000000000000001,
  },
  randomVelocity: { factor_x: 25 },
})

/**
 * The `step_y` of 0 has to be written out, or light snow's 1 would come through. Gravity stays at
 * light rain's 10, and the wind smoothing is that of moderate rain.
 */
const HEAVY_RAIN_EFFECT_OPTIONS = deepMerge(MODERATE_RAIN_EFFECT_OPTIONS, {
  count: 1800,
  mass: 10,
  random_mass_possibility: 0.29999999999999993,
  random_mass_min: 8,
  randon_mass_max: 15,
  depth_max: 100,
  wind: {
    force_x: 10,
    random_wind_interval: 50,
    random_wind_duration: 1000,
    random_wind_force_x_min: -20,
    random_wind_force_x_max: 20,
  },
  randomVelocity: { factor_x: 50.00000000000001 },
  randomWalkProbability: 0.09999999999999999,
  randomWalkSteps: { step_x: 5, step_y: 0 },
})

/**
 * The zeros for the gusts and the velocity factors are needed to cancel light snow's values.
 * Gravity's `y` is negative here, opposite to the snow it is built on.
 */
const FIREFLY_EFFECT_OPTIONS = deepMerge(LIGHT_SNOW_FALL_EFFECT_OPTIONS, {
  count: 100,
  random_scale_possibility: 0.1,
  depth_max: 11,
  wind: {
    force_z: -2.303929616531697e-19,
    random_wind_duration: 0,
    random_wind_force_x_min: 0,
    random_wind_force_x_max: 0,
    smooth_wind_factor: 0.6,
  },
  randomVelocity: { factor_x: 0, factor_rotation_x: 0 },
  gravity: { x: 1.1102230246251565e-16, y: -0.4999999999999999 },
  airResistance: 1.03,
  randomWalkProbability: 0.010000000000000007,
  randomWalkSteps: { step_x: 5, step_y: 0.5 },
})

/**
 * Built on the fireflies, so the gusts and a positive gravity have to be set again. The count of
 * 100, the wind smoothing of 0.6 and the `step_x` of 5 carry over.
 */
const FALLEN_LEAVES_EFFECT_OPTIONS = deepMerge(FIREFLY_EFFECT_OPTIONS, {
  depth_min: 2,
  depth_max: 20,
  wind: {
    force_x: -1,
    force_z: -0.0005000000000000002,
    random_wind_duration: 500,
    random_wind_force_x_min: -1.9999999999999996,
    random_wind_force_x_max: 1.9999999999999996,
  },
  randomVelocity: { factor_rotation_x: 1, factor_rotation_y: 1, factor_rotation_z: 1 },
  gravity: { y: 1 },
  airResistance: 0.49,
  randomWalkProbability: 6.938893903907228e-18,
  randomWalkSteps: { step_y: 1 },
})

/** The presets by title. */
const DEFAULTS_EFFECTS = deepFreeze({
  小雪: LIGHT_SNOW_FALL_EFFECT_OPTIONS,
  中雪: MODERATE_SNOW_FALL_EFFECT_OPTIONS,
  大雪: HEAVY_SNOW_FALL_EFFECT_OPTIONS,
  小雨: LIGHT_RAIN_EFFECT_OPTIONS,
  中雨: MODERATE_RAIN_EFFECT_OPTIONS,
  大雨: HEAVY_RAIN_EFFECT_OPTIONS,
  萤火虫: FIREFLY_EFFECT_OPTIONS,
  落叶: FALLEN_LEAVES_EFFECT_OPTIONS,
})

/**
 * The type demands an entry for each preset key and accepts just titles from the table above, so a
 * new key does not compile until it is mapped here.
 */
export const PARTICLE_PRESET_KEY_TO_DEFAULT: Readonly<Record<ParticlePresetKey, keyof typeof DEFAULTS_EFFECTS>> = {
  LIGHT_SNOW: '小雪',
  MODERATE_SNOW: '中雪',
  HEAVY_SNOW: '大雪',
  LIGHT_RAIN: '小雨',
  MODERATE_RAIN: '中雨',
  HEAVY_RAIN: '大雨',
  FIREFLY: '萤火虫',
  FALLEN_LEAVES: '落叶',
}

/**
 * The record is shared and frozen: whoever wants to change it takes a copy.
 * @public For an editor that lists the presets by title.
 */
export function getDefaultEffectOptions(title: string): Readonly<ParticleEffectOptions> | undefined {
  // An unknown title gives undefined, unlike an unknown key, which falls back to light snow.
  return ownValue(DEFAULTS_EFFECTS, title)
}

/** A key that names no preset gives light snow. */
export function particlePresetOf(key: string): Readonly<ParticleEffectOptions> {
  // The search covers the table's own members, so an inherited name such as "constructor" falls
  // back as well.
  return DEFAULTS_EFFECTS[ownValue(PARTICLE_PRESET_KEY_TO_DEFAULT, key) ?? '小雪']
}
