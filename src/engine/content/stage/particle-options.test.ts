/*
 * Pins down how a preset key and an override text become particle options, and how size and
 * orientation follow from such options. The override cases start from light snow and list just the
 * members that should differ, so a changed bound or preset value shows up as a wrong number.
 */
import { expect, test } from 'vitest'
import {
  resolveParticleEffectOptions,
  resolveParticleOrientationRadians,
  sampleParticleScaleMultiplier,
} from './particle-options'
import { getDefaultEffectOptions, PARTICLE_PRESET_KEY_TO_DEFAULT } from './particle-presets'

const lightSnow = resolveParticleEffectOptions('LIGHT_SNOW')

test.each(Object.entries(PARTICLE_PRESET_KEY_TO_DEFAULT))('%s resolves to a copy of its preset', (key, title) => {
  const options = resolveParticleEffectOptions(key)
  expect(options).toStrictEqual(getDefaultEffectOptions(title))
  // The presets are frozen, so a nested object that is still frozen would be one shared with the
  // preset instead of a copy.
  expect(Object.values(options).filter((value) => typeof value === 'object' && Object.isFrozen(value))).toEqual([])
})

// An inherited name such as "constructor" must not count as a preset, and broken text or text
// without a record must count as no override.
test.each([
  ['constructor', ''],
  ['LIGHT_SNOW', '[1]'],
  ['LIGHT_SNOW', 'null'],
  ['LIGHT_SNOW', '{ count: 3'],
])('the preset %j with the override %j is plain light snow', (key, text) => {
  expect(resolveParticleEffectOptions(key, text)).toStrictEqual(lightSnow)
})

// Numbers given as text leave the preset's value, and `random_mass_max` changes nothing because
// the key that is read is `randon_mass_max`. Where an override crosses the preset's other bound,
// the two change places.
test.each([
  [{ count: 7000 }, { count: 5000 }],
  [{ count: 2.5 }, { count: 3 }],
  [{ count: '20', randomVelocity: 4, camera_follow: 'true', scale_percent: 0, random_mass_max: 9 }, {}],
  [
    { depth_min: 80, depth_max: 0.1 },
    { depth_min: 0.5, depth_max: 80 },
  ],
  [{ randon_mass_max: 0 }, { random_mass_min: 0.1, randon_mass_max: 0.5 }],
  [{ randomVelocity: { factor_z: 5 } }, { randomVelocity: { ...lightSnow.randomVelocity, factor_z: 1 } }],
  [
    { wind: { random_wind_force_x_min: 3, random_wind_force_x_max: -3 } },
    { wind: { ...lightSnow.wind, random_wind_force_x_min: -3, random_wind_force_x_max: 3 } },
  ],
  [{ scale_mode: 'fixed' }, { scale_mode: 'fixed', scale_percent: 100 }],
  [{ scale_percent: 5 }, { scale_mode: 'fixed', scale_percent: 10 }],
  [{ scale_min_percent: 700 }, { scale_mode: 'random', scale_min_percent: 500, scale_max_percent: 500 }],
  [{ scale_mode: 'huge', scale_percent: 50 }, { scale_mode: 'preset' }],
  [
    { camera_follow: true, camera_depth_percent: -20, orientation_degrees: -90 },
    { camera_follow: true, camera_depth_percent: 0, orientation_degrees: -90 },
  ],
])('the override %j changes %j', (override, changes) => {
  // The strict comparison also fails on a member that is present but undefined, so optional fields
  // have to be left out entirely.
  expect(resolveParticleEffectOptions('LIGHT_SNOW', JSON.stringify(override))).toStrictEqual({
    ...lightSnow,
    ...changes,
  })
})

test.each([
  [{}, 1],
  [{ scale_percent: 250 }, 2.5],
  [{ scale_min_percent: 300, scale_max_percent: 100 }, 1.5],
])('with %j a draw of a quarter gives the size %d', (options, size) => {
  // In the last row the bounds are sorted to 100 and 300, and a quarter of the way is 150 percent,
  // hence 1.5.
  expect(sampleParticleScaleMultiplier(options, () => 0.25)).toBe(size)
})

test('an orientation is brought into one turn', () => {
  expect([-90, 450, '90'].map(resolveParticleOrientationRadians)).toEqual([1.5 * Math.PI, Math.PI / 2, undefined])
})
