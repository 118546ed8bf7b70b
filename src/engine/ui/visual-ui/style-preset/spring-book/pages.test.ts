/*
 * Checks the spring-book layout from outside: base documents, some of them edited, go through
 * applySpringBookPrototype, and the resulting elements are compared by id, order, rect, style and
 * exit motion. The order of the elements matters in many cases because later ones lie on top. The
 * helpers below run the layout and look elements up, so a test states just what it changes and
 * what must come out.
 */
import { templateElement } from '@engine/testing/fixtures/templates'
import { baseDocument } from '@engine/themes/data/base-documents'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { PAPER_SERIF } from './fonts'
import { applySpringBookPrototype } from './prototype'

/**
 * The asset folder is the same for all tests and has no trailing slash, since the templates add
 * one when they join a file name to it.
 */
const lay = (document: VisualUIDocument) => applySpringBookPrototype(document, 'ui/presets/spring-book')
/**
 * Looks at the top level of the page only. Children of a grid or a group are not searched.
 */
const find = ({ elements }: VisualUIDocument, id: string) => elements.find((element) => element.id === id)
/**
 * The default lets it take a missing list of children as an empty one.
 */
const idsOf = (elements: readonly VisualUIElement[] = []) => elements.map(({ id }) => id)

/**
 * The page kinds for which the layout has a design. Paragraph, loading and unknown pages come back
 * without one, so they are left out.
 */
const KINDS = [
  'title',
  'save',
  'settings',
  'history',
  'gallery',
  'dialogue',
  'toolbar',
  'choice',
  'input',
  'message',
] as const

// Runs once per kind and checks what holds for them all: actions, tabs and bindings survive, and
// no id appears twice.
test.each(KINDS)('the %s page keeps every element and its action, and is laid out once and for all', (kind) => {
  const base = baseDocument(kind)
  const page = lay(base)
  // A stored page may be laid out again. This holds only if a design drops or recognises its own
  // additions before adding them anew.
  expect(lay(page)).toEqual(page)
  for (const { id, events, tab, props } of base.elements) {
    // The spreads leave out events and tab where the base element has none, so a design may not
    // lose them but is not forbidden to add some.
    expect(find(page, id)).toMatchObject({ ...(events && { events }), ...(tab && { tab }) })
    expect(find(page, id)?.props?.bind).toBe(props?.bind)
  }
  // A set drops duplicates, so equal sizes mean that every id is unique.
  expect(new Set(idsOf(page.elements)).size).toBe(page.elements.length)
})

test('a title page gets no entry that it lacks, and loses older selection marks', () => {
  const base = baseDocument('title')
  // Stands for a page whose author has removed the exit entry. The layout restyles what is there
  // and must not bring the entry back.
  const stored = base.elements.filter(({ id }) => id !== 'menu-exit')
  const mark = templateElement('rect', { id: 'spring-book-selected-line' })
  const author = templateElement('text', { id: 'own' })
  const ids = idsOf(lay({ ...base, elements: [...stored, mark, author] }).elements)
  expect(ids).not.toContain('menu-exit')
  expect(ids).not.toContain(mark.id)
  // An element of the author's own comes earlier in the list than the eyebrow that the design
  // adds, and so lies beneath it.
  expect(ids.indexOf('own')).toBeLessThan(ids.indexOf('spring-book-title-eyebrow'))
})

test('a save grid gets the templates that it lacks, after its own children', () => {
  const base = baseDocument('save')
  // Carries the kind 'save-slot', so the grid already has one of the four templates and just three
  // are to be appended.
  const edited = templateElement('group', { id: 'edited', props: { __smartTemplateKind: 'save-slot' } })
  const withOwn = base.elements.map((el) => (el.id === 'save-grid' ? { ...el, children: [edited] } : el))
  const kinds = (document: VisualUIDocument) =>
    find(lay(document), 'save-grid')?.children?.map(({ props }) => props?.__smartTemplateKind)
  // Also the order in which they are appended, so both the empty grid and the one with its own
  // slot end up with this same list.
  const all = ['save-slot', 'save-empty-slot', 'save-pagination', 'save-scrollbar']
  expect(kinds(base)).toEqual(all)
  expect(kinds({ ...base, elements: withOwn })).toEqual(all)
  // The kinds alone would not show whether the author's template was swapped for the stock one, so
  // the first child is compared as a whole.
  expect(find(lay({ ...base, elements: withOwn }), 'save-grid')?.children?.[0]).toEqual(edited)
})

test("a settings tab's panels lie above its card and below its controls, and leave with the card", () => {
  const base = baseDocument('settings')
  // Two edits at once: a control is missing, and the volume card has no animation from which its
  // panels could take an exit.
  const elements = base.elements
    .filter(({ id }) => id !== 'skip-select')
    .map((el) => (el.id === 'vol-card' ? { ...el, animation: undefined } : el))
  const page = lay({ ...base, elements })
  // One id from five of the layers, bottom to top: the paper, a card, an added panel, a control of
  // a tab, and an element of no tab.
  const order = ['mask', 'vol-card', 'spring-book-volume-block-master', 'vol-master-slider', 'title']
  expect(idsOf(page.elements).filter((id) => order.includes(id))).toEqual(order)
  expect(find(page, 'skip-select')).toBeUndefined()
  expect(find(page, 'spring-book-volume-block-master')?.animation).toBeUndefined()
  // The diamond belongs to no tab and leaves with the title's accent line, so the card's missing
  // animation does not touch it.
  expect(find(page, 'spring-book-settings-title-diamond')?.animation?.exit).toEqual(
    find(base, 'title-accent')?.animation?.exit,
  )
})

// The first case has a semicolon inside a quoted font name, which must not end the declaration
// early. In the second nothing is left, so customCss disappears. The third keeps a font-family
// inside a quoted url, which is data, but removes the one nested in the hover rule.
test.each([
  [{ fontFamily: 'Impact', customCss: 'color: red; font-family: "a;b"; top: 0' }, 'color: red;  top: 0'],
  [{ customCss: 'font-family: Impact' }, undefined],
  [
    { customCss: 'background: url("data:image/svg+xml;font-family:x;"); &:hover { font-family: x }' },
    'background: url("data:image/svg+xml;font-family:x;"); &:hover { }',
  ],
])('a text with the style %j is set in the paper serif', (style, customCss) => {
  // The font step runs on the result of the layout whatever kind of page is found, so a lone text
  // is enough here.
  const document = { ...baseDocument('title'), elements: [templateElement('text', { style })] }
  expect(lay(document).elements[0]?.style).toEqual({ fontFamily: PAPER_SERIF, ...(customCss && { customCss }) })
})

// The second column names the last element that the layout added or resized, or is undefined where
// it left the page alone. A paragraph is ignored when the kind is detected, so the toolbar beside
// it decides.
test.each([
  [['history-list', 'cg-gallery'], 'spring-book-history-back'],
  [['paragraph', 'toolbar'], 'toolbar'],
  [['paragraph'], undefined],
])('a page with %j is laid out by the first that has a design', (ids, changed) => {
  const elements = ids.map((id) => templateElement('rect', { id }))
  const page = lay({ ...baseDocument('title'), elements })
  // The fixtures are told apart by their width: one of the given ids counts as untouched while it
  // is still 10 wide.
  const isMoved = ({ id, rect }: VisualUIElement) => !ids.includes(id) || rect.w !== 10
  expect(page.elements.findLast(isMoved)?.id).toBe(changed)
})

test('the scene of a history page lies right above its ground, also without a decoration', () => {
  // Later elements cover earlier ones, so the scene must follow the paper and the veil must follow
  // the scene.
  expect(idsOf(lay(baseDocument('history')).elements).slice(0, 3)).toEqual([
    'mask',
    'spring-book-history-scene',
    'spring-book-history-veil',
  ])
})

test('nothing lies over the back button of a gallery', () => {
  // The last element lies on top, so the button can be clicked. Its close action must come through
  // the layout as well.
  expect(lay(baseDocument('gallery')).elements.at(-1)).toMatchObject({
    id: 'footer-left',
    events: { onClick: { type: 'ui.close' } },
  })
})

test('the parts of a toolbar move into its new place, and the marks of the quick buttons stay on one line', () => {
  const page = lay(baseDocument('toolbar'))
  const skip = find(page, 'toolbar-part-1')
  // Object.values follows the key order of the rect. Rounding to two decimals keeps the tiny
  // errors of scaled coordinates out of the comparison.
  expect(Object.values(skip?.rect ?? {}).map((value) => Number(value.toFixed(2)))).toEqual([
    343.74, 1020.29, 136.95, 53.07,
  ])
  // The marks are children of top-level elements and are recognised by the nowrap in their CSS. An
  // element without a style becomes the string 'undefined' and drops out.
  const marks = page.elements
    .flatMap(({ children = [] }) => children)
    .filter(({ style }) => String(style?.customCss).includes('nowrap'))
  expect(marks.map(({ props }) => props?.text)).toEqual(['QS', 'QL'])
})

test('a page for another canvas keeps its layout', () => {
  // Any size other than 1920 by 1080 skips the design. Fonts are still normalised, so only ids and
  // rects are compared.
  const base = { ...baseDocument('save'), canvas: { width: 1280, height: 720 } }
  const rectsOf = ({ elements }: VisualUIDocument) => elements.map(({ id, rect }) => [id, rect])
  expect(rectsOf(lay(base))).toEqual(rectsOf(base))
})
