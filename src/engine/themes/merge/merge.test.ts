import type { VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { restoreAuthoredThemeOverrides } from './restore-edits'
import { preserveAuthoredRootElementOrder } from './root-order'
import { preserveThemeElementSemantics } from './semantics'
import { keepStoredStructure } from './stored-structure'
import { reconcileElementArrays, reconcileThemeValue } from './undo-theme'

function element(id: string, more: Partial<VisualUIElement> = {}): VisualUIElement {
  return { id, type: 'button', rect: { x: 0, y: 0, w: 1, h: 1 }, ...more }
}
const list = (ids: string) => [...ids].map((id) => element(id))
const idsOf = (elements: readonly VisualUIElement[]) => elements.map(({ id }) => id).join('')

// Capital letters are the theme's decorations, digits are elements that the author added.
test.each([
  ['nothing moved', { base: 'abc', current: 'abc', themed: 'AbaCc', result: 'AbaCc' }, 'AbaCc'],
  ['added before b and at the end', { base: 'abc', current: 'a1bc2', themed: 'AabBc', result: 'AabBc12' }, 'Aa1bBc2'],
  ['moved', { base: 'abc', current: 'cab', themed: 'AabBcC', result: 'AabBcC' }, 'BcAabC'],
])('order of the page: %s', (_, { base, current, themed, result }, expected) => {
  const lists = { base: list(base), current: list(current), themed: list(themed), result: list(result) }
  expect(idsOf(preserveAuthoredRootElementOrder(lists))).toBe(expected)
})

test('what the author left as the theme made it becomes the base again, all else stays', () => {
  const states = {
    base: { style: { color: 'white', fill: 'black' }, gone: 1, unthemed: 1, list: [1] },
    rendered: { style: { color: 'red', fill: 'pink', glow: 1 }, gone: 1, list: [1, 2] },
    current: { style: { color: 'green', fill: 'pink', glow: 1 }, own: null, list: [3] },
  }
  expect(reconcileThemeValue<object>(states)).toEqual({
    style: { color: 'green', fill: 'black' },
    unthemed: 1,
    own: null,
    list: [3],
  })
})

test.each([
  ['added', 'DcAa1b', 'a1bc'],
  ['deleted', 'DcAb', 'bc'],
  ["only the theme's own moved", 'cADab', 'abc'],
  ['moved', 'DcAba', 'cba'],
])(
  'the default order of the page comes back from a theme with another, unless elements were moved: %s',
  (_, ids, expected) => {
    const states = { base: list('abc'), rendered: list('DcAab'), current: list(ids) }
    expect(idsOf(reconcileElementArrays(states))).toBe(expected)
  },
)

test("a theme's outline keeps its colour when its author only widens it", () => {
  const outline = { width: 2, color: 'navy' }
  const states = { base: {}, rendered: { textStroke: outline }, current: { textStroke: { ...outline, width: 4 } } }
  expect(reconcileThemeValue<object>(states)).toEqual(states.current)
})

test('a layer that the theme left out comes back below what it lay below, though elements were moved', () => {
  const states = { base: list('abc'), rendered: list('ac'), current: list('ca') }
  expect(idsOf(reconcileElementArrays(states))).toBe('bca')
})

test("a changed picture of the theme stays behind what it lay behind, or it would cover the next theme's page", () => {
  const current = [element('D', { name: 'Mine' }), ...list('cAab')]
  const states = { base: list('abc'), rendered: list('DcAab'), current }
  expect(idsOf(reconcileElementArrays(states))).toBe('Dabc')
})

test('a motion that the theme left out comes back whole when its author edits it, and else stays away', () => {
  const fade = { preset: 'fade', durationMs: 200 }
  const states = {
    base: { enter: { preset: 'rise', durationMs: 420 }, exit: fade },
    current: { enter: { preset: 'rise', durationMs: 300 }, exit: fade },
    themed: {},
  }
  expect(restoreAuthoredThemeOverrides<object>({ ...states, pick: states.current })).toEqual({
    enter: { preset: 'rise', durationMs: 300 },
  })
})

test('an element that the theme dropped goes only in a strict merge, and only if untouched', () => {
  const states = { base: list('ab'), current: [...list('a'), element('b', { name: 'Mine' })], themed: list('T') }
  const dropped = { ...states, pick: states.current }
  expect(idsOf(restoreAuthoredThemeOverrides(dropped))).toBe('Tab')
  expect(idsOf(restoreAuthoredThemeOverrides(dropped, { strict: true }))).toBe('Tb')
})

test('an added element stays behind the one that it lay behind', () => {
  const current = list('a1b2')
  const states = { base: list('ab'), current, pick: current, themed: list('TaUb') }
  expect(idsOf(restoreAuthoredThemeOverrides(states))).toBe('TaU1b2')
})

// Capital letters are the theme's parts, and d is a template that the stored page lacks.
test.each([
  ['moved', 'bAaB', 'AabBd', 'bAaBd'],
  ['deleted', 'abB', 'AabBd', 'abBd'],
  ['of other names', 'CbaD', 'AabBd', 'bad'],
  ['unknown to the release that stored the page', 'ba', 'AabBd', 'bAaBd'],
])('parts of the theme that a page is stored in: %s', (_, stored, themed, expected) => {
  const lists = { stored: list(stored), themed: list(themed), canonical: list('abd'), recorded: list('abd') }
  expect(idsOf(keepStoredStructure(lists))).toBe(expected)
})

test('a part that the theme added to a plain element may be edited without losing the others', () => {
  const edited = element('b', { name: 'Mine' })
  const current = element('a', { children: [edited] })
  const states = { base: element('a'), current, pick: current, themed: element('a', { children: list('bc') }) }
  expect(restoreAuthoredThemeOverrides(states).children).toEqual([edited, element('c')])
})

test('a page from before the theme had parts gets them, though its author has added a text', () => {
  const plain = [...list('ab'), element('text-mu2dfbh7-12')]
  const lists = { stored: plain, themed: [...list('T'), ...plain], canonical: plain, recorded: list('ab') }
  expect(idsOf(keepStoredStructure(lists))).toBe('Tabtext-mu2dfbh7-12')
})

test('names that reach a prototype are merged by nobody', () => {
  const hostile: object = JSON.parse('{"__proto__": {"polluted": 1}, "constructor": {"polluted": 1}, "own": 1}')
  const merged = [
    reconcileThemeValue<object>({ base: {}, rendered: { own: 2 }, current: hostile }),
    restoreAuthoredThemeOverrides<object>({ base: { own: 2 }, current: hostile, pick: hostile, themed: {} }),
  ]
  for (const value of merged) {
    expect(Object.keys(value)).toEqual(['own'])
    expect(value).not.toHaveProperty('polluted')
  }
})

test('a theme changes the look of an element, never what it does', () => {
  const action = { onClick: { type: 'ui.close' } }
  const authored = element('a', { events: action, props: { text: 'Close', hoverFill: 'red' }, children: list('b') })
  const themed = element('a', {
    hidden: true,
    events: {},
    style: { color: 'blue' },
    props: { text: 'Shut', hoverFill: 'blue' },
    children: [element('T', { events: action, refId: 'x', locked: true, hidden: true })],
  })
  expect(preserveThemeElementSemantics(authored, themed)).toEqual({
    ...authored,
    style: { color: 'blue' },
    props: { text: 'Close', hoverFill: 'blue' },
    children: [element('T', { hidden: true }), ...list('b')],
  })
  const decoration = preserveThemeElementSemantics(
    element('r', { type: 'rect' }),
    element('r', { type: 'rect', hidden: true }),
  )
  expect(decoration.hidden).toBe(true)
})
