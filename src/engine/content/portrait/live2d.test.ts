/*
 * Checks that normalising a Live2D portrait fills in defaults, drops unusable input and is stable
 * when repeated, and that mouth forms map correctly around a parameter's default.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizeLive2DPortrait } from './live2d'
import { live2DLipSyncFormToParameter } from './live2d-lip-sync'

const files = { coreAssetPath: 'core.js', modelAssetPath: 'a.model3.json' }

/**
 * Mixes usable values with duplicates, blanks, wrong types and names that objects inherit.
 */
const authored = {
  ...files,
  fileAssetPaths: { 'a.moc3': 'models/a.moc3' },
  controls: {
    expressionGroups: { smile: ' mood ', angry: 'mood', wink: ' ' },
    expressionNames: ['smile', 'angry', 'smile', 'wink', 'constructor', 'toString'],
    parameterValues: { x: 30, y: '1' },
  },
  lipSync: {
    openParameterIds: [...'aabcdefghij'],
    formParameterId: '',
    shapes: { a: { open: 2 }, closed: { open: 1 } },
  },
}

// The strict comparison also rejects keys set to undefined, so the empty lipSync must vanish
// entirely.
test('an empty record gives the defaults, provided it names its files', () => {
  expect(normalizeLive2DPortrait({ ...files, lipSync: {} })).toStrictEqual({ ...files, fileAssetPaths: {}, loop: true })
  expect(normalizeLive2DPortrait({ ...files, coreAssetPath: ' ' })).toBeUndefined()
})

test('an expression may be named by a number', () => {
  expect(normalizeLive2DPortrait({ ...files, expressionName: 2 })?.expressionName).toBe('2')
})

test('normalising twice changes nothing', () => {
  const once = normalizeLive2DPortrait(authored)
  expect(once).toBeDefined()
  expect(normalizeLive2DPortrait(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeLive2DPortrait, authored)).toEqual([])
})

test('controls and lip sync keep what is usable', () => {
  const portrait = normalizeLive2DPortrait(authored)
  // Both smile and angry belong to mood, so only the later one stays. The blank group of wink
  // counts as none, and constructor must not find the inherited function.
  expect(portrait?.controls).toEqual({
    expressionGroups: { smile: 'mood', angry: 'mood' },
    expressionNames: ['angry', 'wink', 'constructor', 'toString'],
    parameterValues: { x: 30 },
  })
  // The doubled a is merged first, then the first eight ids are kept.
  expect(portrait?.lipSync).toStrictEqual({
    openParameterIds: [...'abcdefgh'],
    formParameterId: '',
    shapes: { a: { open: 1 } },
  })
})

// The last two rows go out of range: form -3 stops at the minimum, and a default of 4 is pulled
// back to 1.
test.each([
  [0.5, 0, 0.5],
  [0.5, 0.5, 0.75],
  [-3, 0.5, -1],
  [0, 4, 1],
])('mouth form %s around the default %s is %s', (form, defaultValue, value) => {
  expect(live2DLipSyncFormToParameter(form, { min: -1, max: 1, defaultValue })).toBe(value)
})
