/*
 * Checks how scene cue layers and transition options are read from loose data. Besides defaults,
 * repeated passes and damaged input, the tests fix how unnamed layers get their ids and how
 * numbers are bounded and rounded.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizeSceneCueLayers, normalizeSceneCueTransitionOptions } from './scene-cue'

const authored = [
  {
    id: 'sea',
    uri: ' sea.png ',
    distance: '2',
    offset: '(0, 4%)',
    normal_uri: 'sea-n.png',
    depth_strength: 3,
    invert_depth: true,
  },
  { uri: 'flake.png', kind: 'particle', particle: { preset: 'RAIN', optionsJson: '{}' } },
]

test('an empty record gives the defaults, provided it has a picture', () => {
  // The entry without a picture is dropped but still counts, so the second entry is layer-1 and
  // not layer-0.
  expect(normalizeSceneCueLayers([{}, { uri: 'sea.png' }])).toStrictEqual([{ id: 'layer-1', uri: 'sea.png' }])
  expect(normalizeSceneCueTransitionOptions({})).toBeUndefined()
})

test('normalising twice changes nothing', () => {
  const once = normalizeSceneCueLayers(authored)
  expect(once).toHaveLength(2)
  // The first pass has already written the fallback id, so the second finds it as authored and
  // keeps it.
  expect(normalizeSceneCueLayers(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeSceneCueLayers, authored)).toEqual([])
  const options = { direction: 'clockwise', strips: 8, rule_uri: 'rule.png', edge_softness: 0.1 }
  expect(hostileInputFaults(normalizeSceneCueTransitionOptions, options)).toEqual([])
})

test('layers are named by their authored place and keep their particles', () => {
  const layers = normalizeSceneCueLayers([
    { uri: ' ' },
    { uri: ' sea.png ', distance: -3, normal_strength: 5, flip_normal_y: false },
    { id: 'snow', uri: 'flake.png', distance: '2', kind: 'particle', particle: { optionsJson: '{}' } },
  ])
  // Distance -3 is raised to 0 and then left out, strength 5 is cut to 2, and `false` survives as
  // a real value. The particle layer without a preset gets LIGHT_SNOW.
  expect(layers).toStrictEqual([
    { id: 'layer-1', uri: 'sea.png', normal_strength: 2, flip_normal_y: false },
    {
      id: 'snow',
      uri: 'flake.png',
      distance: 2,
      kind: 'particle',
      particle: { preset: 'LIGHT_SNOW', optionsJson: '{}' },
    },
  ])
  expect(normalizeSceneCueLayers(layers)).toStrictEqual(layers)
})

// An unknown direction leaves nothing, hence undefined rather than an empty object. Strips 1.4 is
// first raised to 2, '2.5' rounds to 3, and center_x 0 stays.
test.each([
  [{ direction: 'sideways' }, undefined],
  [
    { strips: 1.4, mosaic_size: '2.5', center_x: 0 },
    { strips: 2, mosaic_size: 3, center_x: 0 },
  ],
])('the transition options %j', (value, expected) =>
  expect(normalizeSceneCueTransitionOptions(value)).toStrictEqual(expected),
)
