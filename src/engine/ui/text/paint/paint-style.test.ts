import { scaleCssPixelLengths } from '@engine/base/css-lengths'
import { expect, test } from 'vitest'
import { cssUrl } from './css-values'
import { visualUITextFillFromSlot } from './fill'
import { visualUITextEffectShadow, visualUITextSecondStrokeWidth } from './paint-properties'
import { dialogueTextFillStyle, visualUITextPaintStyle } from './paint-style'
import { resolveVisualUIParagraphTextAppearance, visualUIParagraphTextAppearanceStyle } from './paragraph-appearance'

const stops = [{ color: 'red' }, { color: 'x;y' }, { color: 'blue', position: 300 }]
const gradient = { type: 'linear-gradient', stops }
const textShadows = [{}, 'none', { offsetX: 2, blur: -1 }]

test.each([
  ['red', 'blue', 'red'],
  ['red; top: 0', 'blue', 'blue'],
  [7, '}', '#ffffff'],
])('the colour %s with the fallback %s', (color, fallbackColor, expected) => {
  expect(visualUITextPaintStyle({ color }, undefined, { fallbackColor })).toEqual({ color: expected })
})

test.each([
  [gradient, 'linear-gradient(180deg, red 0%, tan 50%, blue 100%)'],
  [{ ...gradient, angle: 720 }, 'linear-gradient(360deg, red 0%, tan 50%, blue 100%)'],
  [
    { type: 'radial-gradient', stops, position: { x: 10 } },
    'radial-gradient(circle at 10% 50%, red 0%, tan 50%, blue 100%)',
  ],
  [{ ...gradient, stops: stops.slice(2) }, undefined],
  [{ type: 'solid', stops }, undefined],
  [{ type: 'image', asset: 'a.png' }, 'url("/a.png")'],
  [{ type: 'image', asset: 'a\n.png' }, undefined],
])('the fill %j', (textFill, expected) => {
  expect(visualUITextPaintStyle({ color: 'tan', textFill }, (asset) => `/${asset}`).backgroundImage).toBe(expected)
})

test('shadows move beneath a gradient, and stay on text whose image cannot be resolved', () => {
  const filled = visualUITextPaintStyle({ color: 'tan', textFill: gradient, textShadows })
  expect([filled.textShadow, visualUITextEffectShadow(filled)]).toEqual(['none', '2px 0px 0px tan'])

  const unresolved = visualUITextPaintStyle(
    { color: 'tan', textFill: { type: 'image', asset: 'a' }, textShadows },
    () => {
      throw new Error('unknown asset')
    },
  )
  expect(unresolved).toEqual({ color: 'tan', textShadow: '2px 0px 0px tan' })
})

test.each([
  [{ width: 2, outer: { width: 3 } }, 2, '8px'],
  [{ width: 2, mode: 'outer', outer: { width: 0 } }, 4, undefined],
])('the stroke %j', (textStroke, first, second) => {
  const paint = visualUITextPaintStyle({ textStroke })
  expect([paint.WebkitTextStrokeWidth, visualUITextSecondStrokeWidth(paint)]).toEqual([first, second])
})

test.each([
  ['a fill has a default shadow', { text_fill: gradient }, '1px 1px 4px #131313'],
  ['an empty list removes it', { text_fill: gradient, shadows: [] }, 'none'],
  ['plain text leaves shadows to the box', { shadows: [{ offset_x: 3 }] }, undefined],
  ['a second outline keeps them', { stroke: { outer: { width: 1 } }, shadows: [{ offset_x: 3 }] }, '3px 0px 0px tan'],
])('dialogue text: %s', (_, source, shadow) => {
  expect(visualUITextEffectShadow(dialogueTextFillStyle(source, undefined, 'tan'))).toBe(shadow)
})

test("a slot's image fill paints the same in either form", () => {
  const fill = {
    type: 'image',
    asset_id: 'a',
    scale: 40,
    opacity: 25,
    scope: 'glyph',
    position: { x: 0, y: 9 },
    repeat: 'repeat',
  } as const
  expect(visualUITextPaintStyle({ textFill: visualUITextFillFromSlot(fill), textShadows: [] })).toEqual(
    dialogueTextFillStyle({ text_fill: fill, shadows: [] }),
  )
})

test('a paragraph appearance is scaled, and read rows overlay it field by field', () => {
  expect(resolveVisualUIParagraphTextAppearance({ style: { color: 'red' } })).toBeUndefined()
  const appearance = resolveVisualUIParagraphTextAppearance(
    { style: { textStroke: { width: 3 } }, props: { textShadows, readStyle: { textStroke: null } } },
    2,
  )
  const row = (applyReadOverride: boolean) =>
    visualUIParagraphTextAppearanceStyle(appearance, { color: 'tan', applyReadOverride })
  expect(row(false)).toMatchObject({ WebkitTextStrokeWidth: 6, textShadow: '4px 0px 0px tan' })
  expect(row(true)).toEqual({ color: 'tan', textShadow: '4px 0px 0px tan' })
})

test('an address cannot leave its string, and scaling spares names and quoted text', () => {
  expect(cssUrl('a")\\\n')).toBe('url("a\\22 )\\5c \\a ")')
  expect(scaleCssPixelLengths('0 -1.5px 2PX var(--a-2px) "3px"', 2)).toBe('0 -3px 4px var(--a-2px) "3px"')
})
