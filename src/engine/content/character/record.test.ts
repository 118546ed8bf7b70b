import { layeredCharacter } from '@engine/testing/fixtures/layered-character'
import { hostileInputFaults, hostileResolvingFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { resolveExpressionDifferentialPortrait } from '../portrait/expression-portrait'
import { readRecord } from '../read'
import { differentialCompilationPatch } from './block-patch'
import { normalizeCharacterRecord, readCharacters } from './record'
import { collectDifferentialScriptSlots } from './skin-presets'

const normalize = (value: unknown) => normalizeCharacterRecord(readRecord(value))

const authored = {
  id: 'ann',
  name: 'Ann',
  expressions: [{ name: 'calm', assetPath: 'calm.png', presentation: null, portraitFlipX: true }, null, { name: 7 }],
  portraitSkinConfig: { skins: ['winter', null, ''], defaultSkin: 'winter' },
  portraitProfiles: [null, { id: 'still', type: 'image' }],
  nameVariants: [null, { id: 'doctor', value: 'Dr Ann' }],
}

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
      { name: '', assetPath: '' },
    ],
    portraitSkinConfig: { skins: ['winter'], defaultSkin: 'winter' },
    portraitProfiles: [{ id: 'still', type: 'image' }],
    nameVariants: [{ id: 'doctor', value: 'Dr Ann' }],
  })
  expect(normalize(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalize, authored)).toEqual([])
})

test('every reader of a project gets the same records', () => {
  const stored = [null, authored]
  expect(readCharacters(stored).map(({ id }) => id)).toEqual(['ann'])
  expect(readCharacters(stored)[0]).toBe(readCharacters(stored)[0])
})

test('a damaged layered character gives a portrait or none, never an error', () => {
  const rect = { x: 1, y: 2, width: 30, height: 40 }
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
  const resolve = (value: unknown) => {
    const read = normalize(value)
    const patch = differentialCompilationPatch(read, { skin: 'winter', expression: 'smile' })
    return [
      resolveExpressionDifferentialPortrait(read, read.expressions[0], '', patch) ?? null,
      collectDifferentialScriptSlots(read),
    ]
  }
  expect(resolve(character)[0]).toMatchObject({ id: 'ann:stand' })
  expect(hostileResolvingFaults(resolve, character)).toEqual([])
})
