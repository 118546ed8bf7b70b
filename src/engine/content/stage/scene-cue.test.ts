import { expect, test } from 'vitest'
import { DEFAULT_SCENE_LIGHTING, normalizeSceneLightingConfig } from './lighting'
import { normalizeCharacterPlacementTransition } from './placement'
import { normalizeSceneCueLayers, normalizeSceneCueTransitionOptions } from './scene-cue'

test.each([
  [{}, DEFAULT_SCENE_LIGHTING],
  [[], undefined],
  [{ color: '#12345', ambient: 'dim' }, DEFAULT_SCENE_LIGHTING],
  [
    { color: '#AABBCC ', intensity: '9', position: [2, -1] },
    { ...DEFAULT_SCENE_LIGHTING, color: '#aabbcc', intensity: 4, position: [1, 0, 0.8] },
  ],
])('the lighting %j', (value, expected) => expect(normalizeSceneLightingConfig(value)).toEqual(expected))

test('layers are named by their authored place and keep their particles', () => {
  const layers = normalizeSceneCueLayers([
    { uri: ' ' },
    { uri: ' sea.png ', distance: -3, normal_strength: 5, flip_normal_y: false },
    { id: 'snow', uri: 'flake.png', distance: '2', kind: 'particle', particle: { optionsJson: '{}' } },
  ])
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

test.each([
  [{ direction: 'sideways' }, undefined],
  [
    { strips: 1.4, mosaic_size: '2.5', center_x: 0 },
    { strips: 2, mosaic_size: 3, center_x: 0 },
  ],
])('the transition options %j', (value, expected) =>
  expect(normalizeSceneCueTransitionOptions(value)).toStrictEqual(expected),
)

test.each([
  [undefined, { enabled: false, durationMs: 350, easing: 'outCubic' }],
  [{ easing: 'easeIn' }, { enabled: true, durationMs: 350, easing: 'outCubic' }],
  [
    { durationMs: -50, easing: 'outBack', waitForComplete: 'true' },
    { enabled: true, durationMs: 0, easing: 'outBack' },
  ],
])('the placement transition %j', (value, expected) =>
  expect(normalizeCharacterPlacementTransition(value)).toEqual({ ...expected, waitForComplete: false }),
)
