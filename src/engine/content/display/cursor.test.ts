import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { inferGameCursorAssetPixelRatio, normalizeGameCursorSettings } from './cursor'
import { PETAL_POINTER_CURSOR_CSS, PIXEL_POINTER_CURSOR_CSS } from './cursor-recipes'

const authored = {
  mode: 'custom',
  image: ' quill@2x.png ',
  imageSize: { width: 32, height: 32 },
  hotspot: { x: 2.5, y: 4 },
  fallback: 'pointer',
  css: 'crosshair',
}

test('an empty record gives the defaults', () => {
  expect(normalizeGameCursorSettings({})).toMatchObject({
    mode: 'system',
    image: '',
    imagePixelRatio: 1,
    imageSize: { width: 24, height: 24 },
    fallback: 'default',
  })
})

test('normalising twice changes nothing', () => {
  const once = normalizeGameCursorSettings(authored)
  expect(once).toMatchObject({ image: 'quill@2x.png', hotspot: { x: 3, y: 4 } })
  expect(normalizeGameCursorSettings(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeGameCursorSettings, authored)).toEqual([])
})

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
