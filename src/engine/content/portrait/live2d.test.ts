import { expect, test } from 'vitest'
import { normalizeLive2DPortrait } from './live2d'
import { live2DLipSyncFormToParameter } from './live2d-lip-sync'

const files = { coreAssetPath: 'core.js', modelAssetPath: 'a.model3.json' }

test('a record of nothing but files gives the defaults; one without them is refused', () => {
  expect(normalizeLive2DPortrait({ ...files, lipSync: {} })).toStrictEqual({ ...files, fileAssetPaths: {}, loop: true })
  expect(normalizeLive2DPortrait({ ...files, coreAssetPath: ' ' })).toBeUndefined()
})

test('controls and lip sync keep what is usable, and normalising twice changes nothing', () => {
  const portrait = normalizeLive2DPortrait({
    ...files,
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
  })
  expect(portrait?.controls).toEqual({
    expressionGroups: { smile: 'mood', angry: 'mood' },
    expressionNames: ['angry', 'wink', 'constructor', 'toString'],
    parameterValues: { x: 30 },
  })
  expect(portrait?.lipSync).toStrictEqual({
    openParameterIds: [...'abcdefgh'],
    formParameterId: '',
    shapes: { a: { open: 1 } },
  })
  expect(normalizeLive2DPortrait(portrait)).toStrictEqual(portrait)
})

test.each([
  [0.5, 0, 0.5],
  [0.5, 0.5, 0.75],
  [-3, 0.5, -1],
  [0, 4, 1],
])('mouth form %s around the default %s is %s', (form, defaultValue, value) => {
  expect(live2DLipSyncFormToParameter(form, { min: -1, max: 1, defaultValue })).toBe(value)
})
