/*
 * Pins how authored camera stagings are cleaned, replaced by a default pair when none is usable,
 * and combined with a cast. The same `authored` sample serves the hostile-input probe and the
 * check that a second pass changes nothing. The remaining cases feed in broken records and fix the
 * rounding, the limits and which duplicate wins.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import {
  clampDepth,
  normalizeCameraStagings,
  parseStagingCast,
  resolveCameraStagings,
  stagingFarthestCastDepth,
} from './staging'

const authored = [
  {
    id: 'duo',
    name: 'Duo',
    slots: [{ id: 'left', left: 30.04, top: 57, depth: 1.5 }],
    shot: { size: 1.6, framing: 0, headroom: 0, approach: 0.5, aperture: 2 },
    camera: { autoFollow: false, motion: 'smooth', duration: 800, arc: 0.1 },
  },
]

test('an empty record gives the defaults, provided it has an id', () => {
  // `toStrictEqual` tells an absent member from an undefined one, so `shot` and `camera` must
  // really be missing.
  expect(normalizeCameraStagings([{}, { id: 'duo' }])).toStrictEqual([{ id: 'duo', name: 'duo', slots: [] }])
})

test('normalising twice changes nothing', () => {
  const once = normalizeCameraStagings(authored)
  // Without this the next check would also pass for an empty list.
  expect(once).toHaveLength(1)
  expect(normalizeCameraStagings(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeCameraStagings, authored)).toEqual([])
})

test('a project without usable stagings gets two people at the height of its default position', () => {
  // No default position is named, so the height comes from `low`, and 62.55 is rounded to 62.6.
  const layout = { positions: [{ id: 'low', name: 'low', left: 50, top: 62.55 }] }
  expect(resolveCameraStagings({ cameraStagings: [{ name: 'no id' }] }, layout)).toMatchObject([
    {
      id: 'two-person',
      slots: [
        { left: 30, top: 62.6 },
        { left: 70, top: 62.6 },
      ],
    },
  ])
})

test('broken slots, shots and cameras are left out', () => {
  // The first slot survives with its id trimmed, `left` cut to 400 and its shot dropped for want
  // of an aperture. The second has the same id and goes, as does the null.
  const slots = [{ id: ' a ', left: 512, shot: { size: 1, framing: 0, headroom: 0, approach: 0 } }, { id: 'a' }, null]
  // A negative duration is the camera's only member, so no camera remains; `duo ` equals `duo`
  // once trimmed.
  const stagings = normalizeCameraStagings([{ id: 'duo', slots, camera: { duration: -1 } }, { id: 'duo ' }])
  expect(stagings).toEqual([{ id: 'duo', name: 'duo', slots: [{ id: 'a', name: 'a', left: 400, top: 50, depth: 1 }] }])
  expect(normalizeCameraStagings(stagings)).toEqual(stagings)
})

test.each([
  [0, 1],
  [-2, 1],
  ['3', 1],
  [250, 100],
  [0.12345, 0.123],
])('depth %j is %d', (depth, expected) => {
  expect(clampDepth(depth)).toBe(expected)
})

test.each([
  ['{"left":" ann ","right":" ","":"bo","back":3}', { left: 'ann' }],
  ['["ann"]', {}],
  ['', {}],
])('the cast %j', (text, expected) => expect(parseStagingCast(text)).toEqual(expected))

test('only slots that are cast count for the depth of the stage, whatever they are called', () => {
  // `constructor` exists on every plain object by inheritance. A plain lookup in the cast would
  // find it and report a depth of 9.
  const [staging] =
    normalizeCameraStagings([
      {
        id: 's',
        slots: [
          { id: 'constructor', depth: 9 },
          { id: 'b', depth: 2 },
        ],
      },
    ]) ?? []
  expect(stagingFarthestCastDepth(staging, { b: 'bo' })).toBe(2)
  expect(stagingFarthestCastDepth(staging, {})).toBeUndefined()
})
