/*
 * Checks both directions of theme overrides: collecting them from a baseline and its edited copy,
 * and applying them to a document. Small builders make a page with a button inside a group, so a
 * lookup has to descend into children to find it.
 */
import { deepEqual, deepFreeze } from '@engine/base/records'
import type { VisualUIElement, VisualUIThemeOverride } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { applyVisualUIThemeOverrides, collectVisualUIThemeOverrides } from './theme-overrides'

const RECT = { x: 0, y: 0, w: 100, h: 40 }
/**
 * Every button refers to this same object, which lets a test notice an override that leaks through
 * a shared style.
 */
const STYLE = { fill: '#111111', radius: 4, textFill: { type: 'linear', angle: 0 } }
const button = (more?: Partial<VisualUIElement>): VisualUIElement => ({
  id: 'ok',
  type: 'button',
  rect: RECT,
  style: STYLE,
  ...more,
})
const page = (...children: VisualUIElement[]) => [{ id: 'panel', type: 'group', rect: RECT, children }]
const set = (path: string, value: unknown) => ({ elementId: 'ok', path: path.split('.'), value })
const remove = (path: string) => ({ elementId: 'ok', path: path.split('.'), remove: true as const })
/**
 * Frozen throughout, so code that writes to its input throws instead of passing unnoticed.
 */
const documentOf = (elements: VisualUIElement[], themeOverrides?: VisualUIThemeOverride[]) =>
  deepFreeze({ version: 2, canvas: { width: 1920, height: 1080 }, elements, themeOverrides })

// Each row gives the fields changed on the button and the overrides expected, listed in the order
// the fields are compared: style, props, then rect.
test.each<[string, Partial<VisualUIElement>, VisualUIThemeOverride[] | undefined]>([
  [
    'colours and CSS follow the theme',
    { style: { ...STYLE, fill: 'red', borderColor: 'red', customCss: 'a{}' } },
    undefined,
  ],
  ['a colour taken away is kept', { style: { ...STYLE, fill: 'transparent' } }, [set('style.fill', 'transparent')]],
  [
    'a move and a text are kept',
    { rect: { ...RECT, x: 5 }, props: { text: 'Go' } },
    [set('props.text', 'Go'), set('rect.x', 5)],
  ],
  ['a deleted field is a removal', { style: { ...STYLE, radius: undefined } }, [remove('style.radius')]],
  [
    'a text fill is kept whole',
    { style: { ...STYLE, textFill: { type: 'linear', angle: 9 } } },
    [set('style.textFill', { type: 'linear', angle: 9 })],
  ],
  ['a new element has no overrides', { id: 'new', hidden: true }, undefined],
])('%s', (_, edit, expected) => {
  expect(collectVisualUIThemeOverrides(page(button()), page(button(edit)), deepEqual)).toEqual(expected)
})

test('an earlier override stays, once and in its place, for as long as the document reflects it', () => {
  // `rect.x` is also found by comparing, yet must appear once, in its old place. The radius equals
  // the baseline, so only the earlier list can preserve it. `rect.y` is 0 in the edited page, not
  // 7, and is dropped. `props.text` is still absent, so its removal stays.
  const previous = [set('rect.x', 5), set('style.radius', 4), set('rect.y', 7), remove('props.text')]
  const edited = page(button({ rect: { ...RECT, x: 5 }, style: { ...STYLE, opacity: 50 } }))
  expect(collectVisualUIThemeOverrides(page(button()), edited, deepEqual, previous)).toEqual([
    set('rect.x', 5),
    set('style.radius', 4),
    remove('props.text'),
    set('style.opacity', 50),
  ])
})

test('overrides reach their element alone, even when it shares its style with another', () => {
  // Only the blur, the width and the removed radius take effect. A height of 0 and a prototype key
  // are invalid, removing from absent props must not create them, and `gone` names no element.
  const overrides = [
    set('style.shadow.blur', 3),
    set('rect.w', 120),
    set('rect.h', 0),
    set('props.__proto__.polluted', true),
    remove('style.radius'),
    remove('props.shadow.blur'),
    { ...set('hidden', true), elementId: 'gone' },
  ]
  const { elements } = applyVisualUIThemeOverrides(documentOf(page(button(), button({ id: 'cancel' })), overrides))
  const style = { fill: STYLE.fill, textFill: STYLE.textFill, shadow: { blur: 3 } }
  // The strict comparison also fails on a key left behind as undefined, so the radius must really
  // be deleted.
  expect(elements).toStrictEqual(page(button({ rect: { ...RECT, w: 120 }, style }), button({ id: 'cancel' })))
})

test('a document without a valid override is returned as it is', () => {
  const document = documentOf(page(button()), [set('anchor', 'middle')])
  expect(applyVisualUIThemeOverrides(document)).toBe(document)
})
