/*
 * Checks the paint helpers for text fills, strokes, shadows, backgrounds and frames on plain
 * values, without a document. The cases pair usable input with unusable input, to pin down what is
 * scaled, what is clamped and what disappears from the result.
 */
import { expect, test } from 'vitest'
import { backgroundOverride, frameExtraCss, textSurfaceExtraCss } from './surfaces'
import { textFillOverride, textShadowsOverride, textStrokeOverride } from './text-paint'

// Three stops without positions are spread evenly over 0, 50 and 100, and unusable colours become
// the fallback gold. The angle 999 is clamped to 360, not wrapped round to 279, and the scale 5000
// is clamped to 1000.
test.each([
  ['one stop', { type: 'linear-gradient', stops: [{ color: 'red' }] }, undefined],
  ['an image without an asset', { type: 'image', asset: ' ' }, undefined],
  [
    'stops without positions or safe colours',
    { type: 'linear-gradient', angle: 999, stops: [{ color: 'red' }, { color: 'a;b' }, {}] },
    {
      type: 'linear-gradient',
      angle: 360,
      stops: [
        { color: 'red', position: 0 },
        { color: 'gold', position: 50 },
        { color: 'gold', position: 100 },
      ],
    },
  ],
  [
    'an image',
    { type: 'image', asset: 'foil.png', scale: 5000, scope: 'glyph' },
    {
      type: 'image',
      asset_id: 'foil.png',
      scale: 1000,
      scope: 'glyph',
      position: { x: 50, y: 50 },
      repeat: 'no-repeat',
    },
  ],
])('a text fill of %s', (_, fill, expected) => expect(textFillOverride(fill, 'gold')).toEqual(expected))

test('strokes and shadows are scaled, and unusable ones dropped', () => {
  expect(textStrokeOverride({ width: 0, color: 'red' }, 1)).toBeUndefined()
  // The outer stroke names no colour and takes that of the main stroke; both widths are halved.
  expect(textStrokeOverride({ width: 2, color: 'red', mode: 'outer', outer: { width: 4 } }, 0.5)).toEqual({
    width: 1,
    color: 'red',
    mode: 'outer',
    outer: { width: 2, color: 'red' },
  })
  // An empty colour counts as transparent and keeps its shadow, while a missing colour or a
  // negative blur drops it.
  const shadow = { offsetX: 2, offsetY: -2, blur: 4, color: '' }
  expect(textShadowsOverride([shadow, { ...shadow, blur: -1 }, { ...shadow, color: undefined }], 0.5)).toEqual([
    { offset_x: 1, offset_y: -1, blur: 2, color: 'transparent' },
  ])
})

test('a background holds its colour, gradient and image', () => {
  // The angle is expected with four decimals, rounded up to 90.1235.
  const linearGradient = { enabled: true, angle: 90.123456, startColor: '', endColor: '#000' }
  const image = { backgroundImage: 'a.png', backgroundImageFit: 'cover', backgroundImagePosition: 'bottom-left' }
  expect(backgroundOverride('', { linearGradient, ...image })).toEqual({
    css: 'background-color: transparent; background-image: linear-gradient(90.1235deg, transparent, #000);',
    image: { asset_id: 'a.png', size: ['cover', 'cover'], position: ['0%', '100%'], repeat: 'no-repeat' },
  })
  expect(backgroundOverride(undefined, {})).toBeNull()
})

test('frame and surface declarations are written only for usable values', () => {
  expect(frameExtraCss({ borderWidth: -1 }, 1, undefined)).toBeNull()
  // The 2px inside the border text is scaled to 1px as well. The shadow is left out because its
  // semicolon would start another declaration.
  expect(frameExtraCss({ backdropBlur: 8 }, 0.5, { borderTop: '2px solid red', boxShadow: 'none; color: red' })).toBe(
    'box-sizing: border-box; backdrop-filter: blur(4px); -webkit-backdrop-filter: blur(4px); border-top: 1px solid red;',
  )
  expect(textSurfaceExtraCss({ borderWidth: 0 }, 2)).toBe(
    'box-sizing: border-box; border-style: none; border-width: 0px;',
  )
})
