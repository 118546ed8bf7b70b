/*
 * Pins down how raw mesh records are normalised: which defaults fill the gaps, how bad values are
 * dropped or clamped, and when an outline is refused. Many cases go through `mesh`, which supplies
 * the version the normaliser insists on, while `custom` builds an outline from a flat list of
 * alternating x and y values. Two tests also build the topology, because its point count sets how
 * many offsets a keyframe holds.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { getPortraitMeshLayers, normalizePortraitMeshAnimation } from './record'
import { portraitMeshTopology } from './topology'

const mesh = (fields: object = {}) => normalizePortraitMeshAnimation({ version: 1, ...fields })
const custom = (...coordinates: number[]) => ({
  type: 'custom',
  detail: 2,
  points: coordinates.flatMap((x, index) => (index % 2 ? [] : { x, y: coordinates[index + 1] })),
})

const authored = {
  version: 1,
  id: 'hair',
  name: 'Hair',
  width: 768,
  height: 1560,
  rect: { x: 0, y: 0.25, width: 1, height: 0.5 },
  rotation: 4,
  shape: custom(0, 0, 1, 0, 1, 1),
  falloffDirections: [{ angle: -90, range: 0.3, spread: 30 }],
  pinned: [0],
  durationMs: 4800,
  keyframes: [{ timeMs: 600, easing: 'linear', points: [{}, { x: 0.02, y: 0 }] }],
  additionalMeshes: [{ version: 1, columns: 2, rows: 2 }],
}

test('an empty record gives the defaults, provided it states its version', () => {
  expect(mesh({ version: 2 })).toBeUndefined()
  expect(mesh()).toMatchObject({
    columns: 4,
    rows: 5,
    rect: { x: 0.2, y: 0.12, width: 0.6, height: 0.68 },
    durationMs: 2400,
    falloff: 0.15,
    keyframes: [{ timeMs: 0, easing: 'smooth', points: Array(20).fill({ x: 0, y: 0 }) }],
  })
})

test('normalising twice changes nothing', () => {
  const once = normalizePortraitMeshAnimation(authored)
  expect(once).toBeDefined()
  // The clone is a new object that the normaliser's cache does not know, so the record is really
  // read a second time instead of being handed straight back.
  expect(normalizePortraitMeshAnimation(structuredClone(once))).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizePortraitMeshAnimation, authored)).toEqual([])
})

// The default 4 by 5 grid has 20 points, so pin 20 is out of range. In the last row 3000 ms is
// clamped to the default duration of 2400 ms and then replaced by the later keyframe at that time,
// while the entry without points is skipped.
test.each([
  [
    { columns: 2.5, rows: '8' },
    { columns: 3, rows: 5 },
  ],
  [{ rotation: 4 }, { rotation: expect.closeTo(4 - 2 * Math.PI) }],
  [{ pinned: [3, 3, 1.5, 20, '2', 0] }, { pinned: [3, 0] }],
  [
    { falloffDirections: [7, { angle: -90, spread: 2 }] },
    { falloffDirections: [{ angle: 270, range: 0.15, spread: 5 }] },
  ],
  [
    {
      keyframes: [
        { timeMs: 3000, points: [] },
        { timeMs: 2400, easing: 'linear', points: [] },
        { points: [] },
        { timeMs: 5 },
      ],
    },
    { keyframes: [{ timeMs: 0 }, { timeMs: 2400, easing: 'linear' }] },
  ],
])('%j is read as %j, and normalising twice changes nothing', (fields, expected) => {
  expect(mesh(fields)).toMatchObject(expected)
  expect(normalizePortraitMeshAnimation(structuredClone(mesh(fields)))).toStrictEqual(mesh(fields))
})

// Each coarse triangle splits into detail × detail smaller ones: a circle at the default detail of
// 3 has 24 sides, hence 24 × 9 = 216. The square loses the extra point on its edge, which leaves 2
// triangles × 4 = 8.
test.each([
  ['a circle', { type: 'circle' }, 145, 216],
  ['a hexagon', { type: 'polygon' }, 37, 54],
  ['a plain triangle', { type: 'polygon', sides: 3, detail: 1 }, 4, 3],
  ['a square with a point on its edge', custom(0, 0, 0.5, 0, 1, 0, 1, 1, 0, 1), 9, 8],
  ['a hollow outline drawn anticlockwise', custom(0, 0, 0, 1, 1, 1, 0.5, 0.5, 1, 0), 12, 12],
])('%s has its points, and an offset for each', (_, shape, points, triangles) => {
  const layer = mesh({ shape })
  expect(layer?.keyframes[0]?.points).toHaveLength(points)
  expect(layer && portraitMeshTopology(layer).triangles).toHaveLength(triangles)
})

test('points are numbered round the boundary from the top, as stored offsets expect', () => {
  const layer = mesh({ shape: { type: 'polygon', sides: 4, detail: 1 } })
  const points = layer && portraitMeshTopology(layer).points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`)
  expect(points).toEqual(['0.5,0.0', '1.0,0.5', '0.5,1.0', '0.0,0.5', '0.5,0.5'])
})

test.each([
  ['leaves the rectangle', custom(0, 0, 1.01, 0, 1, 1)],
  ['repeats a point', custom(0, 0, 1, 0, 1, 0, 1, 1)],
  ['crosses itself', custom(0, 0, 1, 1, 1, 0, 0, 0.5)],
  ['doubles back', custom(0, 0, 1, 0, 0.5, 0, 0.5, 1)],
])('an outline that %s gives a grid', (_, shape) => expect(mesh({ shape })).not.toHaveProperty('shape'))

test('a stack holds 32 meshes, all of the first one’s picture size', () => {
  // The first mesh takes one of the 32 places, so 31 of the 40 extra ones are kept, and their
  // width of 9 gives way to 300.
  const layers = getPortraitMeshLayers(mesh({ width: 300, additionalMeshes: Array(40).fill({ version: 1, width: 9 }) }))
  expect(layers.map((layer) => layer.width)).toEqual(Array(32).fill(300))
})
