/*
 * Checks how layouts resolve to a coordinate string, a scale and a camera depth, including
 * defaults, unknown ids and damaged records. The last table covers how a distance's scale is
 * applied to a character's size.
 */
import { hostileResolvingFaults } from '@engine/testing/probes/hostile-input'
import type { CharacterLayoutSettings } from '@engine/types/performance'
import { expect, test } from 'vitest'
import {
  getDistancePositionValue,
  normalizePositionCoordinate,
  realCameraDepthForScale,
  resolveCharacterDistances,
  resolvePlacementScale,
  resolveRealCameraReferenceScale,
} from './layout'
import { applyDistanceScaleToCharacterSize } from './size'

/**
 * '__own' has a scale of exactly 1, so it would win as the distance nearest to full size if its
 * prefix did not exclude it.
 */
const distancePresets = [
  { id: 'near', name: 'near', scale: 1.5, positions: [{ id: 'door', name: 'door', left: 10, top: 60, scale: 1.2 }] },
  { id: '__own', name: 'own', scale: 1, positions: [] },
  { id: 'far', name: 'far', scale: 0.5, positions: [] },
]

test('an empty record gives the defaults', () => {
  const distances = resolveCharacterDistances({})
  expect(distances.map(({ id, scale }) => [id, scale])).toEqual([
    ['far', 0.72],
    ['middle', 1],
    ['near', 1.38],
  ])
  for (const { positions } of distances) expect(positions.map(({ left }) => left)).toEqual([25, 37, 50, 63, 75])
})

test('resolving twice changes nothing', () => {
  // The first pass builds the three built-in distances around the given positions; the second must
  // return them as authored ones.
  const once = resolveCharacterDistances({ positions: distancePresets[0]?.positions })
  expect(resolveCharacterDistances({ distancePresets: once })).toEqual(once)
})

test.each<CharacterLayoutSettings>([
  { distancePresets, defaultDistanceId: 'near', defaultPositionId: 'door' },
  { positions: distancePresets[0]?.positions, defaultPositionId: 'door' },
])('a damaged layout still gives a place that can be read back %#', (authored) => {
  // The pattern admits the neutral point or two plain percentages, so a NaN or undefined that
  // leaks into the string fails the test.
  const place = (layout: CharacterLayoutSettings) => {
    expect(getDistancePositionValue(layout)).toMatch(/^\((center,center|-?[\d.]+%,-?[\d.]+%)\)$/)
    const scale = resolvePlacementScale(layout)
    return [scale, realCameraDepthForScale(layout, scale)]
  }
  expect(hostileResolvingFaults(place, authored)).toEqual([])
})

// 'gone' falls to 'middle' and not to the default 'near'. Empty ids count as absent, and as these
// presets have no 'middle', the first one, 'near', is taken; its door has a scale of 1.2, which
// replaces 1.5. 'far' has no positions and gives the neutral point.
test.each([
  [undefined, undefined, undefined, '(50%,50%)', 1],
  [{}, 'far', 'left', '(25%,50%)', 0.72],
  [{ defaultDistanceId: 'near' }, 'gone', 'right', '(75%,50%)', 1],
  [{ distancePresets, defaultPositionId: 'door' }, '', '', '(10%,60%)', 1.2],
  [{ distancePresets }, 'far', 'center', '(center,center)', 0.5],
])('placement %#', (layout, distanceId, positionId, position, scale) => {
  expect(getDistancePositionValue(layout, distanceId, positionId)).toBe(position)
  expect(resolvePlacementScale(layout, distanceId, positionId)).toBe(scale)
})

test('depth is measured from the public distance nearest to full size, unless one is the default', () => {
  // On the logarithmic measure 1.5 lies about 0.41 from full size and 0.5 about 0.69, so 'near' is
  // the reference.
  expect(resolveRealCameraReferenceScale({ distancePresets })).toBe(1.5)
  expect(resolveRealCameraReferenceScale({ distancePresets, defaultDistanceId: 'far' })).toBe(0.5)
  // The reference is 1 here: 1 / 2 = 0.5, 1 / 0.05 = 20 is cut to 10, and a scale of 0 is read as
  // 1.
  expect([2, 0.05, 0].map((scale) => realCameraDepthForScale({}, scale))).toEqual([0.5, 10, 1])
})

// The last case rounds to -0 on the way, which toBe would tell apart from 0.
test.each([
  [33.333, 33.3],
  [512, 400],
  ['12', 0],
  [-0.01, 0],
])('coordinate %j is %d', (value, expected) => {
  expect(normalizePositionCoordinate(value)).toBe(expected)
})

test.each([
  [{ size: '(300px, 50%)' }, 1.5, { size: '(450px,75%)' }],
  [{ size: '(auto,50%)' }, 1.5, { size: '(auto,50%)' }],
  [{ size: '(1,2)', heightRatio: 0.8 }, 0.72, { size: '(1,2)', heightRatio: 0.576 }],
  [{}, -1, { heightRatio: 1 }],
])('%j at scale %d', (size, scale, expected) =>
  expect(applyDistanceScaleToCharacterSize(size, scale)).toEqual(expected),
)
