/*
 * Checks that normalising the lighting fills in defaults, bounds the numbers, is stable when
 * repeated and withstands malformed input.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { DEFAULT_SCENE_LIGHTING, normalizeSceneLightingConfig } from './lighting'

const authored = { enabled: false, ambient: '0.2', intensity: 2, color: '#AABBCC', position: [0.1, 0.9, 0] }

test('an empty record gives the defaults', () => {
  expect(normalizeSceneLightingConfig({})).toStrictEqual(DEFAULT_SCENE_LIGHTING)
})

test('normalising twice changes nothing', () => {
  const once = normalizeSceneLightingConfig(authored)
  // The text "0.2" is read as a number, and the height 0 is raised to its lower bound 0.05.
  expect(once).toMatchObject({ enabled: false, ambient: 0.2, position: [0.1, 0.9, 0.05] })
  expect(normalizeSceneLightingConfig(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeSceneLightingConfig, authored)).toEqual([])
})

// A list is no record and gives undefined, while a record with unreadable members gives the
// defaults. In the last row the missing height takes its own default, 0.8.
test.each([
  [[], undefined],
  [{ color: '#12345', ambient: 'dim' }, DEFAULT_SCENE_LIGHTING],
  [
    { color: '#AABBCC ', intensity: '9', position: [2, -1] },
    { ...DEFAULT_SCENE_LIGHTING, color: '#aabbcc', intensity: 4, position: [1, 0, 0.8] },
  ],
])('the lighting %j', (value, expected) => expect(normalizeSceneLightingConfig(value)).toEqual(expected))
