/*
 * Checks the helpers that rewrite theme documents, from joining CSS and patching one element up to
 * mapping a whole tree. Elements come from `templateElement`, and each case overrides just the
 * fields it is about. The page kind is tested here too, since `mapThemeDocument` hands it to its
 * callback.
 */
import { deepFreeze } from '@engine/base/records'
import { templateElement } from '@engine/testing/fixtures/templates'
import { expect, test } from 'vitest'
import {
  appendVisualUICss,
  isThemeBackdrop,
  isThemeHeading,
  mapThemeDocument,
  patchThemeElement,
  themeRectFromDefault,
} from './document-tools'
import { detectVisualUIThemePage } from './page-kind'

// Both sides are trimmed before they are joined. When nothing is left the result is `undefined`,
// not an empty string.
test.each([
  [' a ', '', 'a'],
  [undefined, '  ', undefined],
  ['a', 'b', 'a\nb'],
])('the CSS %j and %j join to %j', (first, second, expected) => {
  expect(appendVisualUICss(first, second)).toBe(expected)
})

test('a patch is laid over rect, style and props, and its CSS comes last', () => {
  const animation = { enter: { preset: 'fade', durationMs: 1, delayMs: 0 } } as const
  // Frozen, so a patch that wrote into the element or its nested records would throw here.
  const element = deepFreeze(
    templateElement('text', { animation, style: { color: 'red', customCss: 'a' }, props: { text: 'hi', gap: 1 } }),
  )
  // `animation: undefined` must not erase the animation: the expected element still has it through
  // the spread.
  const patch = { name: 'n', rect: { x: 5 }, style: { customCss: 'b' }, props: { gap: 2 }, animation: undefined }
  expect(patchThemeElement(element, patch)).toEqual({
    ...element,
    name: 'n',
    rect: { x: 5, y: 0, w: 10, h: 10 },
    style: { color: 'red', customCss: 'a\nb' },
    props: { text: 'hi', gap: 2 },
  })
  // The strict comparison matters: a leftover `customCss: undefined` would pass `toEqual` but
  // fails here.
  expect(patchThemeElement(templateElement('text'), { style: { customCss: '' } }).style).toStrictEqual({})
})

test('a theme moves only the coordinates that the author left alone', () => {
  const base = { x: 200, y: 900, w: 10, h: 10 }
  // `y` is 905 where the base has 900, so it counts as the author's. `x` is still 200 and may move
  // to 164.
  const element = { rect: { ...base, y: 905 } }
  expect(themeRectFromDefault(element, base, { x: 164, y: 776 })).toStrictEqual({ x: 164 })
  expect(themeRectFromDefault(element, base, { y: 776 })).toBeUndefined()
})

// `menu-start` decides for the title page although the toolbar stands before it in the list. A
// save grid inside a group does not count.
test('the page kind goes by the order of the sentinels, and by the top level alone', () => {
  const nested = templateElement('group', { children: [templateElement('save-grid')] })
  expect(detectVisualUIThemePage([templateElement('toolbar'), templateElement('menu-start')])).toBe('title')
  expect(detectVisualUIThemePage([nested])).toBe('unknown')
})

test('a document is mapped children first, with its page kind', () => {
  const elements = [templateElement('save-grid', { children: [templateElement('rect')] })]
  const mapped = mapThemeDocument({ version: 2, canvas: { width: 1, height: 1 }, elements }, (element, page) => ({
    ...element,
    name: `${page}(${element.children?.[0]?.name ?? ''})`,
  }))
  // The inner `rect` is renamed to `save()` first, and the outer element then reads that name.
  // Both get the page kind found at the top level.
  expect(mapped.elements[0]?.name).toBe('save(save())')
})

// The backdrop word may stand in the name, the id or the type, in either case. A heading is known
// by its id or by its font size, where 36 still counts and 35.9 does not.
test.each([
  [templateElement('rect', { name: '矩形_暗角遮罩' }), true, false],
  [templateElement('rect', { id: 'Vignette' }), true, false],
  [templateElement('background-mask', { id: 'ground' }), true, false],
  [templateElement('button', { id: 'menu-exit' }), false, true],
  [templateElement('text', { style: { fontSize: 36 } }), false, true],
  [templateElement('text', { style: { fontSize: 35.9 } }), false, false],
])('backdrops and headings are told apart (%#)', (element, backdrop, heading) => {
  expect([isThemeBackdrop(element), isThemeHeading(element)]).toEqual([backdrop, heading])
})
