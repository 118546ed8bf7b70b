/*
 * Mounts a data list on a test page and checks what a player sees and can do: paging, grid limits,
 * clicks and keys, exits, and items that are not pressable. `mountDataList` is the common entry;
 * it feeds the items through a page variable, so a test can replace them later and watch the list
 * follow. Several tests run once per look, because template and built-in items must behave alike.
 */
import type { UnknownRecord } from '@engine/base/records'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'

const records = (count: number) => Array.from({ length: count }, (_, index) => ({ title: `item ${index + 1}` }))
/**
 * One group without children for each template kind, which leaves the list nothing authored to
 * draw and brings out the built-in look.
 */
const NO_TEMPLATES = ['row', 'card', 'media', 'pagination', 'scrollbar'].map((kind) =>
  element(kind, 'group', { props: { __dataListTemplateKind: kind }, children: [] }),
)
const LOOKS = [
  ['template', undefined],
  ['built-in', NO_TEMPLATES],
] as const
/**
 * Puts the title into an image's `asset` as well as a text, so an address in the data reaches a
 * place that could load it.
 */
const OWN_TEMPLATE = [
  element('card', 'group', {
    props: { __dataListTemplateKind: 'card' },
    children: [
      element('link', 'text', { props: { text: '{{item.title}}' } }),
      element('picture', 'image', { props: { asset: '{{item.title}}' } }),
    ],
  }),
]
const CALL = { type: 'ext.call', target: 'a/b', paramsJson: '{"n":"{{item.index}}","title":"{{item.title}}"}' }

/**
 * `options` is spread into both the list element and the page, which lets one argument carry
 * `children` for the list and `document` or `services` for the page.
 */
function mountDataList(items: unknown, props: UnknownRecord = {}, options: UnknownRecord = {}) {
  const list = element('list', 'data-list', { props: { source: 'ext:items', ...props }, ...options })
  const page = mountTestPage([list], { variables: { items }, ...options })
  const cells = () => [...page.container.querySelectorAll<HTMLElement>('.vui-data-list-cell')]
  return {
    ...page,
    cells,
    titles: () => cells().map((cell) => cell.textContent),
    // Found through its previous-page button, so the result is undefined when no pager is drawn.
    pager: () => page.container.querySelector('[aria-label="上一页"]')?.parentElement,
    turn: (label: string) => page.click(page.find(`[aria-label="${label}"]`)),
    // Returns what `dispatchEvent` returns: false once a handler has called `preventDefault`.
    press: (target: HTMLElement, init: KeyboardEventInit) =>
      page.act(() => target.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, cancelable: true, ...init }))),
  }
}

// The default grid holds 6, so 7 records leave one item and 5 ghosts on page two.
test.each(LOOKS)('%s items fill pages, and a short page keeps its shape', (_, children) => {
  const page = mountDataList(records(7), {}, { children })
  const isDisabled = (label: string) => page.find(`[aria-label="${label}"]`).hasAttribute('disabled')
  expect(page.titles()).toHaveLength(6)
  expect([isDisabled('上一页'), isDisabled('下一页')]).toEqual([true, false])
  page.turn('下一页')
  expect([isDisabled('上一页'), isDisabled('下一页')]).toEqual([false, true])
  expect(page.titles()).toEqual(['item 7'])
  expect(page.container.querySelectorAll('.vui-data-list-ghost')).toHaveLength(5)
  expect(page.container.textContent).toContain('2 / 2')
})

test('a list that shrinks shows its last page, and returns to the chosen one when it grows', () => {
  const page = mountDataList(records(13))
  page.turn('下一页')
  page.turn('下一页')
  // Two records fit on one page, so the third page no longer exists. The choice itself is kept,
  // which is why 13 records bring "item 13" back without another turn.
  page.setVariable('items', records(2))
  expect(page.titles()).toEqual(['item 1', 'item 2'])
  expect(page.pager()).toBeUndefined()
  page.setVariable('items', records(13))
  expect(page.titles()).toEqual(['item 13'])
})

test.each(['pagination', 'scroll'])('an empty list in %s mode shows only its empty text', (navigationMode) => {
  const page = mountDataList('nonsense', { navigationMode, emptyText: '空' })
  expect([page.container.textContent, page.cells().length]).toEqual(['空', 0])
})

// Unusable values give the default 6, a fraction is cut down (4 × 1.9 shows 4), and 12 × 12 stops
// at 64 instead of 144.
test.each([
  [{}, 6],
  [{ cols: '0', rows: 'abc' }, 6],
  [{ cols: '4', rows: 1.9 }, 4],
  [{ cols: 12, rows: 12 }, 64],
  [{ cols: -1, rows: 1 }, 1],
])('%j shows %i items at once', (props, count) => {
  expect(mountDataList(records(100), props).cells()).toHaveLength(count)
})

test.each(LOOKS)('a click or a key calls the method with the %s item’s fields', (_, children) => {
  const page = mountDataList([...records(7), { title: '' }], { itemClickAction: CALL }, { children })
  const calls = page.host.callExtensionMethod.mock.calls
  page.turn('下一页')
  const [cell, untitled] = page.cells()
  if (!cell || !untitled) throw new Error('No cells')
  // Without a title the label is the item's one-based place in the whole list, 8, not its place on
  // the page.
  expect([cell, untitled].map((target) => target.getAttribute('aria-label'))).toEqual(['item 7', '8'])

  page.click(cell)
  expect(page.press(cell, { key: 'Enter' })).toBe(false)
  // Neither a held key nor an unrelated one may call the method, so only the click and Enter count
  // below.
  page.press(cell, { key: ' ', repeat: true })
  page.press(cell, { key: 'a' })
  // `n` is the number 7 although the template stands in quotes in `paramsJson`.
  const expected = ['a/b', { n: 7, title: 'item 7' }]
  expect(calls).toEqual([expected, expected])
})

test.each([...LOOKS, ['authored', OWN_TEMPLATE] as const])(
  '%s items: an address on a foreign server is shown and handed on, but never fetched',
  (_, children) => {
    const address = 'https://foreign.test/a.png'
    const page = mountDataList([{ title: address, image: address }], { itemClickAction: CALL }, { children })
    const [cell] = page.cells()
    expect(cell?.textContent).toContain(address)
    // The address may appear as text, but not in a `src` or a `url(...)`.
    expect(page.container.innerHTML).not.toMatch(/(src="|url\()[^>]*foreign/)
    if (cell) page.click(cell)
    expect(page.host.callExtensionMethod.mock.calls).toEqual([['a/b', { n: 1, title: address }]])
  },
)

test('an item that plays its exit after a page turn takes no input', async () => {
  // A minute is long enough for the leaving item to be still on the page when the cells are read.
  const animation = { exit: { preset: 'fade', durationMs: 60_000 } }
  const text = element('text', 'text', { props: { text: '{{item.title}}' }, animation })
  const card = element('card', 'group', { props: { __dataListTemplateKind: 'card' }, children: [text] })
  const page = mountDataList(records(3), { cols: 1, rows: 1 }, { children: [card] })
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  page.turn('下一页')
  expect(page.cells().map((cell) => [cell.textContent, cell.hasAttribute('inert')])).toEqual([
    ['item 2', false],
    ['item 1', true],
  ])
})

// The toggle changes the page's own state and needs no extension method.
test('an action of the page itself runs too', () => {
  const state = [{ id: 'open', name: 'open', type: 'bool', initialValue: false }]
  const itemClickAction = { type: 'value.toggle', source: 'ui', target: 'open' }
  const page = mountDataList(records(1), { itemClickAction }, { document: { state } })
  page.click(page.find('.vui-data-list-cell'))
  expect(page.controller.getStateValue('open')).toBe(true)
})

// A blank target counts as none, and in the editor even a complete call leaves the cell without
// role, tab stop or label.
test.each([
  ['without an action', {}, {}],
  ['with a call that has no target', { itemClickAction: { type: 'ext.call', target: ' ' } }, {}],
  ['in the editor', { itemClickAction: CALL }, { services: { mode: 'editor' } }],
])('%s no item can be pressed', (_, props, options) => {
  const page = mountDataList(records(1), props, options)
  expect(page.find('.vui-data-list-cell').matches('[role], [tabindex], [aria-label]')).toBe(false)
})
