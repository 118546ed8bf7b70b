/*
 * Checks the normalising and resolving of differential portraits, from malformed records to rules,
 * persistent layers and borrowed crops. Two fixtures carry most of it: `portrait` builds a small
 * valid portrait around one layer, and `authored` fills in many members at once, with an assembly.
 * Several cases use names such as __proto__ and toString to show that keys are treated as plain
 * data.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { assert, expect, test } from 'vitest'
import { normalizeDifferentialAssemblyPacket } from './assembly'
import {
  differentialPortraitAssetPaths,
  normalizeDifferentialPortrait,
  resolveDifferentialDialoguePortraitCrop,
} from './differential'
import { resolveDifferentialPortraitState } from './differential-state'

const options = ['a', 'b'].map((id) => ({ id, assetPath: `${id}.png` }))

/**
 * The given fields are spread last, so a case can replace any default, the id included.
 */
function portrait(layer: object, fields: object = {}) {
  const normalized = normalizeDifferentialPortrait({
    id: 'p',
    layers: [{ id: 'eyes', options, defaultOptionId: 'a', ...layer }],
    ...fields,
  })
  assert(normalized)
  return normalized
}

const pose = {
  id: 'stand',
  width: 768,
  height: 1560,
  layers: [
    {
      id: 'eyes',
      slotKey: 'face',
      opacity: 0.5,
      rect: { x: 216, y: 228, width: 336, height: 288 },
      options,
      defaultOptionId: 'a',
      blink: { optionId: 'b' },
      mouth: { optionId: 'b', intervalMs: 90, shapes: { o: 'a' } },
      variableRules: [{ variable: 'mood', operator: 'gt', value: 3, optionId: 'b' }],
    },
  ],
  selections: { eyes: 'b' },
  explicitLayerIds: ['eyes'],
}

/**
 * The same pose serves as the portrait itself and as the assembly's only catalogue pose.
 */
const authored = {
  ...pose,
  assembly: {
    version: 1,
    characterId: 'mio',
    defaultPoseId: 'stand',
    poses: { stand: pose },
    poseDefaultSelections: { stand: { face: 'a' } },
    corrections: [
      {
        id: 'wide',
        poseId: 'stand',
        selections: { face: 'b' },
        rectOverrides: { eyes: { x: 0, y: 0, width: 9, height: 9 } },
      },
    ],
    patch: { poseId: 'stand', selections: { face: 'b' } },
    state: { poseId: 'stand', selections: { face: 'a' }, explicitSlots: ['face'] },
  },
}

test('an empty record gives the defaults, provided it has an id and layers', () => {
  expect(normalizeDifferentialPortrait({ id: 'p' })).toBeUndefined()
  // The width '9' is a string and is not converted, so the default applies, while the unknown
  // member `note` survives.
  expect(normalizeDifferentialPortrait({ id: 'p', layers: [], width: '9', note: 'kept' })).toStrictEqual({
    id: 'p',
    width: 1024,
    height: 1536,
    layers: [],
    selections: {},
    explicitLayerIds: [],
    note: 'kept',
  })
})

test('normalising twice changes nothing', () => {
  const once = normalizeDifferentialPortrait(authored)
  // Guards the next check, which would also pass if the assembly were lost on the first run.
  expect(once).toHaveProperty('assembly.state.poseId', 'stand')
  // Strict equality tells a missing member from an undefined one, so the second run may not add
  // empty members either.
  expect(normalizeDifferentialPortrait(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeDifferentialPortrait, authored)).toEqual([])
})

test('what is unusable is dropped', () => {
  const normalized = normalizeDifferentialPortrait({
    id: 'p',
    width: 20000,
    layers: [
      null,
      {
        id: '__proto__',
        rect: { height: 0 },
        options: [
          { id: 'a', assetPath: 'a.png', frames: ['1.png', '', 'a.png'] },
          { id: 'a', assetPath: 'twin.png' },
          { id: 'c' },
        ],
        defaultOptionId: 'a',
        blink: { optionId: 'c' },
        mouth: { optionId: 'a', intervalMs: 1, shapes: { o: 'a' } },
        variableRules: [{ variable: 'v', optionId: 'c' }, { variable: 'v', optionId: null }, { optionId: 'a' }],
      },
      { id: '__proto__', options },
      { id: 'toString', options },
    ],
    selections: JSON.parse('{"__proto__":"gone"}'),
    explicitLayerIds: ['gone', 'toString'],
  })
  // The width is capped from 20000 to 16384, and 'gone' leaves the list because no layer has that
  // id.
  expect(normalized).toMatchObject({ width: 16384, explicitLayerIds: ['toString'] })
  // Entries are compared because __proto__ in an object literal would set the prototype instead of
  // a key. The selection 'gone' is no option, so the first layer falls back to its default 'a';
  // the second has no default and gets null.
  expect(Object.entries(normalized?.selections ?? {})).toEqual([
    ['__proto__', 'a'],
    ['toString', null],
  ])
  // Option 'c' lacks an image path and is dropped, which takes the blink that names it along.
  expect(normalized?.layers[0]).not.toHaveProperty('blink')
  // The rectangle takes the uncapped width of 20000, and its height of 0 is raised to 1. Of three
  // rules one remains: the first names the dropped option 'c' and the last has no variable.
  expect(normalized?.layers[0]).toMatchObject({
    rect: { x: 0, y: 0, width: 20000, height: 1 },
    mouth: { intervalMs: 40, shapes: { o: 'a' } },
    variableRules: [{ optionId: null }],
  })
  // Each path appears once, in order of first use. The empty frame is gone, and twin.png is
  // missing because a second option with id 'a' is discarded.
  expect(differentialPortraitAssetPaths(normalized)).toEqual(['a.png', '1.png', 'b.png'])
  expect(normalizeDifferentialPortrait(normalized)).toStrictEqual(normalized)
})

test('a packet needs its default pose among the first 128, and loses hostile keys', () => {
  // Makes p0 to p128, so p127 is the 128th pose and the last one examined.
  const poses = Object.fromEntries(Array.from({ length: 129 }, (_, index) => [`p${index}`, { id: 'p', layers: [] }]))
  // JSON.parse creates a real own key called __proto__, which an object literal would not.
  const patch = JSON.parse('{"poseId":"constructor","selections":{"__proto__":"x","hat":3,"hair":null}}')
  const packet = { version: 1, characterId: 'ann', poses, patch }
  expect(normalizeDifferentialAssemblyPacket({ ...packet, defaultPoseId: 'p128' })).toBeUndefined()
  expect(normalizeDifferentialAssemblyPacket({ ...packet, defaultPoseId: 'p127' })?.patch).toStrictEqual({
    selections: { hair: null },
  })
})

// The columns are the operator, the rule's value, the variable's current value and the option
// shown. A string is not compared as a number, an unset variable fails even 'ne', and an unknown
// operator acts as less than or equal.
test.each([
  ['gt', 3, 5, 'b'],
  ['gt', 3, '5', 'a'],
  ['eq', 5, 5, 'b'],
  ['ne', 5, undefined, 'a'],
  ['lt', 5, 5, 'a'],
  ['whatever', 5, 5, 'b'],
])('the rule "%s %j" over the value %j shows %s', (operator, value, current, shown) => {
  const ruled = portrait({ variableRules: [{ variable: 'v', operator, value, optionId: 'b' }] })
  // The base choice stays 'a' even where the rule shows 'b', so a rule's effect is not carried
  // into the next portrait.
  expect(resolveDifferentialPortraitState(ruled, undefined, { v: current })).toMatchObject({
    selections: { eyes: shown },
    baseSelections: { eyes: 'a' },
  })
})

test.each([
  ['keeps its choice from before the rules', {}, null],
  ['yields to an explicit choice', { explicitLayerIds: ['eyes'] }, 'a'],
  ['takes nothing from another portrait', { id: 'other' }, 'a'],
])('a persistent layer %s', (_, fields, shown) => {
  // The two records differ on purpose: 'b' is what was shown and null is the choice before the
  // rules. Getting null proves that the latter is carried.
  const previous = portrait({}, { selections: { eyes: 'b' }, baseSelections: { eyes: null } })
  expect(resolveDifferentialPortraitState(portrait({ persistent: true }, fields), previous)?.selections.eyes).toBe(
    shown,
  )
})

/**
 * Only x varies, so it identifies the pose that a crop came from: 0.1 the source, 0.5 the pose
 * itself, 0.9 the fallback.
 */
const crop = (x: number) => ({ x, y: 0, w: 0.5, h: 0.5 })

// 'far' takes two steps to reach its crop. 'whole' ends in null, which gives undefined rather than
// the fallback, while 'plain' has no crop at all and does use it. A ring and a missing lender both
// return to the pose's own crop.
test.each([
  ['far', crop(0.1)],
  ['whole', undefined],
  ['plain', crop(0.9)],
  ['ring', crop(0.5)],
  ['gone', crop(0.5)],
])('the crop borrowed from "%s"', (dialoguePortraitCropSourcePoseId, expected) => {
  const pose = { id: 'own', dialoguePortraitCrop: crop(0.5), dialoguePortraitCropSourcePoseId }
  const poses = [
    pose,
    { id: 'far', dialoguePortraitCropSourcePoseId: 'source' },
    { id: 'source', dialoguePortraitCrop: crop(0.1) },
    { id: 'whole', dialoguePortraitCrop: null },
    { id: 'plain' },
    { id: 'ring', dialoguePortraitCropSourcePoseId: 'own' },
  ]
  expect(resolveDifferentialDialoguePortraitCrop(pose, crop(0.9), poses)).toEqual(expected)
})
