/*
 * Checks the normalising of stored characters, from an empty object to a layered figure with
 * damaged parts. `authored` mixes sound and broken fields, and the same sample serves the tests
 * for repeated normalising and for hostile input. The last test carries the normalised record on
 * through the block patch, the portrait and the script slots, because fields kept as authored must
 * be withstood by those later readers.
 */
import { layeredCharacter } from '@engine/testing/fixtures/layered-character'
import { hostileInputFaults, hostileResolvingFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { resolveExpressionDifferentialPortrait } from '../portrait/expression-portrait'
import { readRecord } from '../read'
import { differentialCompilationPatch } from './block-patch'
import { normalizeCharacterRecord, readCharacters } from './record'
import { collectDifferentialScriptSlots } from './skin-presets'

const normalize = (value: unknown) => normalizeCharacterRecord(readRecord(value))

const crop = { x: 0, y: 0.1, w: 0.5, h: 0.5 }
/**
 * Sound neighbours stand beside each broken value, to show that only the broken part is lost. The
 * crop of `calm` has no width and the layout is a list where an object is due.
 */
const authored = {
  id: 'ann',
  name: 'Ann',
  expressions: [
    { name: 'calm', assetPath: 'calm.png', presentation: null, portraitFlipX: true, avatarCrop: { ...crop, w: 0 } },
    null,
    { name: 7, dialoguePortrait: { assetPath: 7, crop } },
  ],
  portraitLayout: [],
  portraitSkinConfig: { skins: ['winter', null, ''], defaultSkin: 'winter' },
  portraitProfiles: [null, { id: 'still', type: 'image' }],
  nameVariants: [null, { id: 'doctor', value: 'Dr Ann' }, { id: 'rank', source: 'variable', variableKey: 5 }],
}

// The strict comparison tells a missing key from one set to undefined, so absent fields must
// really be absent.
test('an empty record gives the defaults', () => {
  expect(normalize({})).toStrictEqual({ id: '', expressions: [] })
})

test('normalising twice changes nothing', () => {
  const once = normalize(authored)
  expect(once).toStrictEqual({
    id: 'ann',
    name: 'Ann',
    expressions: [
      { name: 'calm', assetPath: 'calm.png', portraitFlipX: true },
      { name: '', assetPath: '', dialoguePortrait: { crop } },
    ],
    portraitSkinConfig: { skins: ['winter'], defaultSkin: 'winter' },
    portraitProfiles: [{ id: 'still', type: 'image' }],
    nameVariants: [
      { id: 'doctor', value: 'Dr Ann' },
      { id: 'rank', source: 'variable' },
    ],
  })
  expect(normalize(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalize, authored)).toEqual([])
})

test('every reader of a project gets the same records, the first of each id', () => {
  // `Twin` repeats the id of `Ann` and is dropped. `Guard` and `Cook` have no id at all, which
  // must not make them duplicates of each other.
  const stored = [null, authored, { id: 'ann', name: 'Twin' }, { name: 'Guard' }, { name: 'Cook' }]
  expect(readCharacters(stored).map(({ name }) => name)).toEqual(['Ann', 'Guard', 'Cook'])
  // Compares objects, since portraits are remembered per record and a fresh copy would lose them.
  expect(readCharacters(stored)[0]).toBe(readCharacters(stored)[0])
})

test('a damaged layered character gives a portrait or none, never an error', () => {
  const rect = { x: 1, y: 2, width: 30, height: 40 }
  // The rule with a null option and the hidden folder around the layer bring the less common
  // branches into the sample.
  const layer = {
    id: 'face',
    name: 'Face',
    slotKey: 'face',
    rect,
    options: [{ id: 'smile', name: 'smile', variantKey: 'glad', assetPath: 'smile.png' }],
    defaultOptionId: 'smile',
    variableRules: [{ variable: 'love', optionId: null }],
  }
  const layerTree = [{ type: 'folder', id: 'head', name: 'Head', children: [{ type: 'layer', id: 'face' }] }]
  const character = {
    ...layeredCharacter(),
    expressions: [
      {
        name: 'smile',
        presentation: {
          type: 'differential',
          groupId: 'stand',
          selections: { face: 'smile' },
          folderVisibility: { head: false },
          rectOverrides: { stand: { face: rect } },
        },
      },
    ],
    differentialPortraitGroups: [{ id: 'stand', canvas: { mode: 'fixed', x: 5 }, layers: [layer], layerTree }],
  }
  // One normalised record serves all three calls, as it would in use. Null stands in for a missing
  // portrait, so that having none is an ordinary result.
  const resolve = (value: unknown) => {
    const read = normalize(value)
    const patch = differentialCompilationPatch(read, { skin: 'winter', expression: 'smile' })
    return [
      resolveExpressionDifferentialPortrait(read, read.expressions[0], '', patch) ?? null,
      collectDifferentialScriptSlots(read),
    ]
  }
  // Proves that the undamaged sample does give a portrait. Without this, the check below could
  // pass on a figure that never resolved.
  expect(resolve(character)[0]).toMatchObject({ id: 'ann:stand' })
  expect(hostileResolvingFaults(resolve, character)).toEqual([])
})
