/*
 * Checks the reading of mask definitions, mask targets and transition durations. Many cases
 * compare with the result for no input at all, so they show which fields a value changes and that
 * the rest stay at their defaults.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizeStageMaskDefinition, normalizeStageMaskTransitionDuration, parseStageMaskTargets } from './stage-mask'

test('an empty record gives the defaults', () => {
  // toMatchObject looks only at the members listed, so a new default elsewhere does not break this
  // test.
  expect(normalizeStageMaskDefinition()).toMatchObject({
    id: 'mask',
    mode: 'overlay',
    plane: 'bottom',
    scope: 'stage',
    shape: 'rect',
    width: 50,
    opacity: 1,
    effects: { vignette: { enabled: false, amount: 35, size: 55 } },
  })
})

test('normalising twice changes nothing', () => {
  // The shape has to be 'image' here, since the picture is dropped for any other shape.
  const mask = normalizeStageMaskDefinition({
    shape: 'image',
    image: 'keyhole.png',
    effects: { blur: { enabled: true } },
  })
  expect(mask.image).toBe('keyhole.png')
  expect(normalizeStageMaskDefinition(mask)).toStrictEqual(mask)
})

test('wrong types and hostile keys do no harm', () => {
  const targets = [{ kind: 'sceneLayer', sceneId: 'harbour', layerId: 'sea' }]
  const mask = normalizeStageMaskDefinition({ shape: 'image', image: 'keyhole.png', texture: 'paper.png', targets })
  expect(hostileInputFaults(normalizeStageMaskDefinition, mask)).toEqual([])
})

// Each row lists only the differences from the defaults. Width 0 rises to 0.01, '40000' is cut to
// 36000, and NaN gives the default opacity of 1. A blank or null direction gives the default
// instead of an angle of 0, and a rect loses its image.
test.each([
  [{ id: ' iris ' }, { id: 'iris' }],
  [
    { width: 0, rotation: '40000', opacity: Number.NaN },
    { width: 0.01, rotation: 36000, opacity: 1 },
  ],
  [
    { gradientDirection: '45', textureBlend: 'url(x)' },
    { gradientDirection: 45, textureBlend: 'normal' },
  ],
  [{ gradientDirection: '' }, {}],
  [{ gradientDirection: null }, {}],
  [{ shape: 'rect', image: 'keyhole.png' }, {}],
])('%j', (value, changes) =>
  expect(normalizeStageMaskDefinition(value)).toStrictEqual({ ...normalizeStageMaskDefinition(), ...changes }),
)

test('targets are trimmed and named once; ids with colons stay apart', () => {
  // Joined with colons, both layers would read a:b:c and one would be lost as a duplicate.
  const layers = [
    { kind: 'sceneLayer', sceneId: 'a:b', layerId: 'c' },
    { kind: 'sceneLayer', sceneId: 'a', layerId: 'b:c' },
  ]
  const mio = { kind: 'character', characterId: 'mio' }
  // ' mio ' equals 'mio' once trimmed, and the scene layer without a layerId is dropped.
  const text = JSON.stringify([{ ...mio, characterId: ' mio ' }, mio, { kind: 'sceneLayer', sceneId: 'a' }, ...layers])
  expect(parseStageMaskTargets(text)).toEqual([mio, ...layers])
  expect(parseStageMaskTargets('nonsense')).toEqual([])
})

// 0 is a valid duration and stays, whereas blank text and null take the fallback of 700.
test.each([
  ['120', 120],
  [0, 0],
  [-5, 0],
  ['', 700],
  [null, 700],
])('a transition of %j lasts %d', (value, expected) =>
  expect(normalizeStageMaskTransitionDuration(value, 700)).toBe(expected),
)
