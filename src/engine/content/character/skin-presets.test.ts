/*
 * Checks the skin presets of a layered character and what a story block makes of them. The first
 * tests cover the presets as stored data, then how each finds its pose. The block table follows,
 * turning a block's skin, pose and appearance into one patch, and the last tests cover what
 * scripts are offered. The figure comes from a fixture, with the assembly or the groups replaced
 * where a case needs it.
 */
import { layeredCharacter } from '@engine/testing/fixtures/layered-character'
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { differentialCompilationPatch } from './block-patch'
import {
  collectDifferentialScriptSlots,
  differentialPrimarySlotKeyForPose,
  differentialSkinPresets,
  normalizeDifferentialSkinPresets,
} from './skin-presets'

/**
 * Written out instead of imported, so that a change of this value breaks the tests.
 */
const RESET = '__default__'

/**
 * The padded name must be trimmed on the first pass and stay the same on the second.
 */
const authored = [{ id: 'winter', name: ' Winter ', poseId: 'stand', selections: { outfit: 'coat', hat: null } }]

test('an empty record gives the defaults, provided it has an id and a name', () => {
  const named = { id: 'plain', name: 'Plain' }
  expect(normalizeDifferentialSkinPresets([{}, named])).toStrictEqual([{ ...named, selections: {} }])
})

test('normalising twice changes nothing', () => {
  const once = normalizeDifferentialSkinPresets(authored)
  expect(once).toHaveLength(1)
  expect(normalizeDifferentialSkinPresets(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeDifferentialSkinPresets, authored)).toEqual([])
})

test('presets get a pose or are left out', () => {
  // The first three fail for a reserved id, a name of 257 characters where 256 is the limit, and
  // an unknown pose. `coat` is offered by `stand` alone, which settles `only`. `dress` is in both
  // poses, so `tie` falls back to the default `sit`.
  const skinPresets = [
    { id: 'auto', name: 'Reserved' },
    { id: 'long', name: 'x'.padEnd(257) },
    { id: 'lost', name: 'Lost', poseId: 'gone' },
    { id: 'only', name: 'One pose offers it', selections: { outfit: 'coat' } },
    { id: 'only', name: 'Twin', poseId: 'sit' },
    { id: 'tie', name: 'Both offer it', selections: { outfit: 'dress' } },
  ]
  const character = layeredCharacter({
    differentialPortraitAssembly: { version: 1, defaultPoseId: 'sit', skinPresets },
  })
  expect(differentialSkinPresets(character).map(({ id, poseId }) => `${id} ${poseId}`)).toEqual([
    'only stand',
    'tie sit',
  ])
})

// A broken appearance counts as empty, and without an expression the block inherits one. Naming an
// expression resets nothing by itself, while `auto` resets each slot. In the last row the block's
// own pose beats the skin's: `skinPoseId` is null and the skin's coat, which `sit` lacks, ends as
// a reset.
test.each([
  [
    { differentialPoseId: '', differentialAppearance: '{broken' },
    { selections: {}, inheritExpression: true },
  ],
  [
    { expression: 'smile', differentialAppearance: '{"hair":null}' },
    { selections: { hair: null }, skinPoseId: null },
  ],
  [
    { expression: 'smile', skin: 'winter' },
    { poseId: 'stand', skinPoseId: 'stand', selections: { outfit: 'coat', hair: RESET } },
  ],
  [
    { expression: 'smile', skin: 'auto' },
    { skinPoseId: null, selections: { outfit: RESET, hair: RESET } },
  ],
  [
    { skin: 'winter', differentialPoseId: 'sit', differentialAppearance: '{"face":"smile","hair":"braid"}' },
    {
      poseId: 'sit',
      skinPoseId: null,
      selections: { outfit: RESET, face: 'smile', hair: RESET },
      inheritExpression: true,
    },
  ],
])('the block %j asks for %j', (props, patch) => {
  // Strict, so a patch must not carry extra keys that are undefined.
  expect(differentialCompilationPatch(layeredCharacter(), props)).toStrictEqual(patch)
})

test('scripts are offered the variants of all poses, and nothing without an assembly', () => {
  const [outfit] = collectDifferentialScriptSlots(layeredCharacter())
  expect(outfit?.options.map(({ key }) => key)).toEqual(['uniform', 'dress', 'coat'])
  const plain = layeredCharacter({ differentialPortraitAssembly: undefined })
  expect(collectDifferentialScriptSlots(plain)).toEqual([])
  // A skin name alone does not make a patch when the character has no assembly.
  expect(differentialCompilationPatch(plain, { skin: 'winter' })).toBeUndefined()
})

test('the primary slot is found by its name in a pose that keys it differently', () => {
  // The layer in `sit` has no slot key, so its id `b` serves as one. It is matched through
  // `Clothes`, a slot name in one pose and a layer name in the other.
  const character = layeredCharacter({
    differentialPortraitAssembly: { version: 1, primarySlotKey: 'outfit' },
    differentialPortraitGroups: [
      { id: 'stand', layers: [{ id: 'a', slotKey: 'outfit', slotName: 'Clothes', options: [] }] },
      { id: 'sit', layers: [{ id: 'b', name: 'Clothes', options: [] }] },
    ],
  })
  expect(['stand', 'sit', 'gone'].map((id) => differentialPrimarySlotKeyForPose(character, id))).toEqual([
    'outfit',
    'b',
    undefined,
  ])
})
