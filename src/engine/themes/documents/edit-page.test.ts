/*
 * Checks page editing on one small tree whose ids, template kinds and roles are all known. `part`
 * builds the tree, `outline` turns a result into a short string, and the cases compare that string
 * for drops and placements. Edits to members are compared as objects instead, since an outline
 * shows only ids and nesting.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { editPage, type PageEdits } from './edit-page'

const RECT = { x: 0, y: 0, w: 10, h: 10 }

function part(id: string, marker?: string, children?: VisualUIElement[]): VisualUIElement {
  // With children the marker names a template's kind, without them a part's role. `grid` has
  // children but no marker, so it groups templates without being one.
  const name = children ? '__smartTemplateKind' : '__smartTemplateRole'
  return { id, type: 'rect', rect: RECT, ...(marker && { props: { [name]: marker } }), ...(children && { children }) }
}

/**
 * Both templates hold a `surface`, so the bare role matches `a` and `c`, while
 * "save-empty-slot/surface" matches only `c`.
 */
const PAGE = [
  part('mask'),
  part('grid', undefined, [
    part('t1', 'save-slot', [part('a', 'surface'), part('b', 'slot-time')]),
    part('t2', 'save-empty-slot', [part('c', 'surface')]),
  ]),
  { ...part('title'), style: { fill: 'red', radius: 4 }, props: { text: 'Save' }, anchor: 'tl' as const },
]

/** Such as "mask grid(t1(a b) t2(c)) title". */
function outline(elements: readonly VisualUIElement[]): string {
  return elements.map(({ id, children }) => (children ? `${id}(${outline(children)})` : id)).join(' ')
}

test.each<[string, PageEdits, string]>([
  ['an element by its id', { drop: ['title'] }, 'mask grid(t1(a b) t2(c))'],
  ['a part of every template by its role', { drop: ['surface'] }, 'mask grid(t1(b) t2()) title'],
  ['a part of one template', { drop: ['save-empty-slot/surface'] }, 'mask grid(t1(a b) t2()) title'],
  ['a whole template by its kind', { drop: ['save-slot'] }, 'mask grid(t2(c)) title'],
])('drops %s', (_, edits, expected) => expect(outline(editPage(PAGE, edits))).toBe(expected))

test('places new and existing elements around others, in templates, and behind or before the page', () => {
  const place = [
    { before: 'grid', elements: [part('ribbon'), 'title'] },
    { after: 'slot-time', elements: [part('clip')] },
    { into: 'save-empty-slot', elements: [part('star')] },
    { at: 'back' as const, elements: [part('paper')] },
    { at: 'front' as const, elements: ['mask'] },
  ]
  // Placements run one after another, each on the result of the last. `title` and `mask` leave
  // their old places, so neither appears twice.
  expect(outline(editPage(PAGE, { place }))).toBe('paper ribbon title grid(t1(a b clip) t2(c star)) mask')
})

test('changes members, removes what is undefined, and lets the more exact key win', () => {
  const [, grid, title] = editPage(PAGE, {
    change: {
      'save-slot/surface': { style: { fill: 'blue' } },
      surface: { style: { fill: 'green', radius: 2 } },
      title: {
        rect: { x: 5 },
        anchor: undefined,
        clear: ['style'],
        style: { color: 'black' },
        props: { text: undefined },
      },
    },
  })
  // Strict equality tells a missing member from one set to `undefined`, so `anchor` and
  // `props.text` must really be gone.
  expect(title).toStrictEqual({
    id: 'title',
    type: 'rect',
    rect: { ...RECT, x: 5 },
    style: { color: 'black' },
    props: {},
  })
  // `a` matches both keys. The role's edit is applied first although it is written second, so blue
  // replaces green there.
  const surfaces = grid?.children?.map(({ children }) => children?.[0]?.style?.fill)
  expect(surfaces).toEqual(['blue', 'green'])
})

// An empty edit or an empty list of elements does not excuse an unknown key.
test.each<PageEdits>([
  { drop: ['titel'] },
  { change: { titel: {} } },
  { place: [{ after: 'titel', elements: [] }] },
  { place: [{ at: 'back', elements: ['titel'] }] },
])('a key that names no element is refused: %j', (edits) => {
  expect(() => editPage(PAGE, edits)).toThrow('titel')
})
