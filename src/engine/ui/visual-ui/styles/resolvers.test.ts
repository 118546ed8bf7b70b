import { expect, test } from 'vitest'
import { resolveVisualUITransform } from './element-style'
import { resolveVisualUIParagraphReadPresentation } from './paragraph-read-presentation'
import { resolveParagraphStateStyle } from './paragraph-state-style'
import { resolveVisualUIParagraphSurface } from './paragraph-surface'

test.each([
  [{ type: 'text', style: { rotation: 0 }, props: { flipX: true } }, undefined],
  [{ type: 'text', style: { flipX: true } }, 'rotate(0deg) scale(-1, 1)'],
  [{ type: 'image', props: { rotation: 30, flipY: true } }, 'rotate(30deg) scale(1, -1)'],
  [{ type: 'image', style: { rotation: 'no', flipY: false }, props: { rotation: 30, flipY: true } }, undefined],
])('the transform of %j', (element, css) => expect(resolveVisualUITransform(element).cssTransform).toBe(css))

test('a surface is capped before it is scaled, and drops what is unsafe or incomplete', () => {
  const props = {
    frameDecoration: { borderTop: '4px solid red', boxShadow: 'none; top: 0' },
    textShadows: [
      { offsetX: 1, offsetY: 1 },
      { offsetX: 2, offsetY: '4', blur: -1, color: ' ' },
    ],
  }
  expect(resolveVisualUIParagraphSurface({ style: { backdropBlur: 300 }, props }, 0.5)).toMatchObject({
    backdropBlur: 128,
    frameDecoration: { borderTop: '2px solid red', boxShadow: '' },
    textShadows: [{ offsetX: 1, offsetY: 2, blur: 0, color: 'transparent' }],
  })
})

test('a state style holds only what was authored, with its lengths scaled', () => {
  const style = {
    opacity: 40,
    italic: false,
    radius: null,
    padding: { left: 3 },
    filter: { blur: 100, brightness: 50 },
    transform: { y: -2, scale: 90 },
  }
  expect(resolveParagraphStateStyle(style, 2)).toStrictEqual({
    opacity: 0.4,
    fontStyle: 'normal',
    padding: '0px 0px 0px 6px',
    filter: 'blur(128px) brightness(50%)',
    transform: 'translate3d(0px, -4px, 0) scale(0.9)',
  })
})

test.each([
  [{ transition: {} }, { color: 'gray', transition: { preset: 'legacy', durationMs: 500, properties: ['color'] } }],
  [{ transition: { preset: 'fade' } }, { transition: { durationMs: 240 } }],
  [{ transition: { preset: 'fade', durationMs: 5000 } }, { transition: { durationMs: 3000 } }],
  [{ transition: { preset: 'none', durationMs: 100 } }, { transition: { durationMs: 0, properties: [] } }],
  [{ textShadows: [] }, { textShadow: 'none' }],
  [{ textShadows: [{ blur: 2 }, { offsetX: 1, color: 'red' }] }, { textShadow: '1px 0px 0px red' }],
])('the read style %j', (readStyle, expected) => {
  expect(resolveVisualUIParagraphReadPresentation({ readStyle }).style).toMatchObject(expected)
})
