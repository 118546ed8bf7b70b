import { expect, test } from 'vitest'
import { inferGameCursorAssetPixelRatio, normalizeGameCursorSettings } from './cursor'
import { PETAL_POINTER_CURSOR_CSS, PIXEL_POINTER_CURSOR_CSS } from './cursor-recipes'
import { clampRenderScaleToTextureSize, normalizeGraphicsRenderingSettings, resolveRenderScale } from './graphics'

test.each([
  [
    { imageSize: { width: 4, height: 500 }, hotspot: { x: -3 } },
    { imageSize: { width: 8, height: 128 }, hotspot: { x: 0, y: 0 } },
  ],
  [{ image: 'a@2x.png', imagePixelRatio: 0.5 }, { imagePixelRatio: 2 }],
  [
    { css: 'var(--wistral-pixel-pointer-cursor, none)', cssImagePixelRatio: 3 },
    { css: PIXEL_POINTER_CURSOR_CSS, cssImagePixelRatio: 1 },
  ],
  [{ css: 'URL ("x/css-amber-pointer@2x.png") 4 4 , default' }, { css: PETAL_POINTER_CURSOR_CSS }],
])('cursor settings %j', (raw, expected) => {
  const settings = normalizeGameCursorSettings(raw)
  expect(settings).toMatchObject(expected)
  expect(normalizeGameCursorSettings(settings)).toEqual(settings)
})

test.each([
  ['a%401.5x-hover.png?v=1', 1.5],
  ['a@8x.png', 4],
  ['dir@2x.d/a.png', 1],
  ['%zz@0.5x.png', 1],
])('the pixel ratio of %s is %d', (address, ratio) => expect(inferGameCursorAssetPixelRatio(address)).toBe(ratio))

test('graphics settings take only exact values, and the older stored form', () => {
  const settings = normalizeGraphicsRenderingSettings({ frameRate: { default: 144 }, fixedScale: '2' })
  expect(settings).toMatchObject({ frameRate: 144, fixedScale: 1 })
})

test.each([
  [2.5, undefined, 3],
  [0.75, undefined, 1],
  [0.75, 0.5, 0.75],
])('device pixel ratio %d with minimum %s draws at %d', (ratio, minimum, expected) => {
  expect(resolveRenderScale({ autoMaxScale: 3 }, ratio, 1, minimum)).toBe(expected)
})

test.each([
  [4096, false, 2],
  [1024, false, 1],
  [1024, true, 1024 / 1920],
])('scale 3 under a texture limit of %d (fractions: %s) becomes %d', (limit, fractional, expected) => {
  expect(clampRenderScaleToTextureSize(3, 1920, 1080, limit, fractional)).toBe(expected)
})
