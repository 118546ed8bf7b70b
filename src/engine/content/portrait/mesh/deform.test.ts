/*
 * Checks mesh deformation through the public path: a record is normalized, sampled at a time, and
 * the samples then move points. The cases cover how far the pull reaches, how keyframes blend over
 * time, and whether the faster routes agree with slower ones, namely a brute-force search of the
 * outline and the deformation of single points.
 */
import { assert, expect, test } from 'vitest'
import { deformPortraitMeshLayers, deformPortraitMeshVertices } from './deform'
import { profileRadius, radialProfile } from './falloff-profile'
import { influenceFromDistance } from './pull'
import { normalizePortraitMeshAnimation } from './record'
import { samplePortraitMeshLayers } from './sampling'

/**
 * All entries are one shared object, so changing one in place would change the whole list.
 */
const shifted = (x: number) => Array(200).fill({ x, y: 0 })

/** The middle fifth of a square picture, all of it moved right by 0.1. */
const base = {
  version: 1,
  width: 1000,
  height: 1000,
  rect: { x: 0.4, y: 0.4, width: 0.2, height: 0.2 },
  falloff: 0.2,
  keyframes: [{ points: shifted(0.1) }],
}
const mesh = (fields: object) => normalizePortraitMeshAnimation({ ...base, ...fields })
const shiftAt = (fields: object, x: number, y: number) =>
  deformPortraitMeshLayers(samplePortraitMeshLayers(mesh(fields), 0), x, y).x - x

test.each([
  ['inside a grid', {}, 0.5, 0.5, 0.1],
  ['half the falloff away', {}, 0.7, 0.5, 0.05],
  ['beyond the falloff', {}, 0.85, 0.5, 0],
  ['on a pin', { pinned: [0] }, 0.4, 0.4, 0],
  ['under a disabled mesh', { enabled: false }, 0.5, 0.5, 0],
  ['under two meshes', { additionalMeshes: [{ ...base, strength: 2 }] }, 0.5, 0.5, 0.3],
  ['at the corner of a turned grid', { rotation: Math.PI / 4 }, 0.5, 0.64, 0.1],
  ['inside a circle', { shape: { type: 'circle' } }, 0.53, 0.46, 0.1],
  ['half the falloff above a circle', { shape: { type: 'circle' } }, 0.5, 0.3, 0.05],
  ['half way along a longer falloff', { falloffDirections: [{ angle: 0, range: 0.6 }] }, 0.9, 0.5, 0.05],
  ['opposite that falloff', { falloffDirections: [{ angle: 0, range: 0.6 }] }, 0.1, 0.5, 0],
])('a point %s', (_, fields, x, y, shift) => expect(shiftAt(fields, x, y)).toBeCloseTo(shift, 3))

test('a falloff by direction agrees with trying every point of the outline', () => {
  const falloffDirections = [
    { angle: 30, range: 0.6, spread: 70 },
    { angle: 250, range: 0.05, spread: 40 },
  ]
  const profile = radialProfile(0.2, falloffDirections)
  const outline = Array.from({ length: 2001 }, (_, step) => 0.4 + step / 10_000).flatMap((along) => [
    { x: along, y: 0.4 },
    { x: along, y: 0.6 },
    { x: 0.4, y: along },
    { x: 0.6, y: along },
  ])
  for (let angle = 0; angle < 2 * Math.PI; angle += 0.4) {
    // At 0.22 from the centre each point is outside the square, whose corners are only 0.141 away,
    // so the falloff decides the result.
    const x = 0.5 + 0.22 * Math.cos(angle)
    const y = 0.5 + 0.22 * Math.sin(angle)
    const distances = outline.map((from) => {
      const direction = (Math.atan2(y - from.y, x - from.x) + 2 * Math.PI) % (2 * Math.PI)
      // Distance as a share of the radius in the direction from the outline to the point; the
      // smallest share wins, which need not belong to the nearest outline point.
      return Math.hypot(x - from.x, y - from.y) / profileRadius(profile, direction)
    })
    expect(shiftAt({ falloffDirections }, x, y)).toBeCloseTo(0.1 * influenceFromDistance(Math.min(...distances), 1), 4)
  }
})

// At 1250 a quarter of the way from 1 to 0.5 has passed, and the smooth step of 0.25 is
// 0.103515625. Time 2400 wraps to the start unless the preview forbids it.
test.each([
  ['linear from the first keyframe', 250, undefined, 0.25],
  ['smooth from the second', 1250, undefined, 1 - 0.103515625 / 2],
  ['held after the last', 2300, undefined, 0.5],
  ['back at the start after a loop', 2400, undefined, 0],
  ['at the end when a preview does not wrap', 0, { timeMs: 2400, wrap: false }, 0.5],
  ['untouched by the preview of another mesh', 250, { timeMs: 1000, index: 1 }, 0.25],
])('offsets are %s', (_, timeMs, override, x) => {
  const keyframes = [
    { timeMs: 0, easing: 'linear', points: shifted(0) },
    { timeMs: 1000, points: shifted(1) },
    { timeMs: 2000, easing: 'linear', points: shifted(0.5) },
  ]
  expect(samplePortraitMeshLayers(mesh({ keyframes }), timeMs, override)[0]?.points[0]?.x).toBeCloseTo(x)
})

test('a list of vertices moves as its single points do, also after the vertices have changed', () => {
  const points = Array.from({ length: 40 }, (_, index) => ({ x: index / 400, y: -index / 900 }))
  const keyframes = [{ points }]
  const samples = samplePortraitMeshLayers(
    mesh({ keyframes, additionalMeshes: [{ ...base, keyframes, shape: { type: 'polygon' } }] }),
    0,
  )
  const vertices = new Float64Array(60)
  const moved = new Float64Array(60)
  // The repeated 0 leaves the vertices unchanged, so the second pass runs on stored pulls; 0.07
  // then moves them all and forces new ones. Writing into the same array matters, because the
  // pulls are stored by array identity.
  for (const drift of [0, 0, 0.07]) {
    vertices.set(vertices.map((_, index) => drift + ((index * 0.618) % 1)))
    deformPortraitMeshVertices(samples, vertices, moved)
    for (let index = 0; index < vertices.length; index += 2) {
      const [x, y] = vertices.subarray(index)
      assert(x !== undefined && y !== undefined)
      const single = deformPortraitMeshLayers(samples, x, y)
      expect([moved[index], moved[index + 1]]).toEqual([expect.closeTo(single.x, 10), expect.closeTo(single.y, 10)])
    }
  }
})
