/*
 * Checks the rules that turn glossary records into entries, tabs, a visible list and a selection,
 * and the limits of the glossary's props. Small helpers build two sources, shared before slot, and
 * read real props from a fixture element, so the default field names and limits take part in the
 * results.
 */
import { templateElement } from '@engine/testing/fixtures/templates'
import { expect, test } from 'vitest'
import {
  collectGlossaryCategories,
  collectReadIds,
  mergeGlossaryEntries,
  safeSelectedId,
  visibleGlossaryEntries,
} from './entries'
import { readGlossaryProps } from './read-glossary'

const propsOf = (props: Record<string, unknown>) => readGlossaryProps(templateElement('glossary', { props }))
/**
 * Record and fetchable form are the same object here, so these tests do not tell the two apart.
 */
const itemOf = (record: Record<string, unknown>) => ({ record, fetchable: record })
const merge = (shared: Record<string, unknown>[], slot: Record<string, unknown>[] = [], props = {}) =>
  mergeGlossaryEntries(
    [
      { source: 'ext:shared', items: shared.map(itemOf) },
      { source: 'ext:slot', items: slot.map(itemOf) },
    ],
    propsOf(props),
  )

test('the first record with an id wins, a title stands in for an id, and a record with neither is left out', () => {
  // Ids are trimmed before they are compared, so " a " and "a" collide and the shared record
  // stays. The number 7 becomes the text "7". " B " gives the id "B" but keeps its spaces as a
  // title.
  const entries = merge([{ id: ' a ', title: 'A' }, {}, { id: 7 }], [{ id: 'a', title: 'other' }, { title: ' B ' }])
  expect(entries.map(({ id, title, dataSource }) => [id, title, dataSource])).toEqual([
    ['a', 'A', 'ext:shared'],
    ['7', '', 'ext:shared'],
    ['B', ' B ', 'ext:slot'],
  ])
})

test('entries are sorted by their order, which is their place where they have none', () => {
  // B has no order and takes its place, 1, which puts it between C with 0 and A with 5.
  const entries = merge([{ id: 'A', order: 5 }, { id: 'B' }, { id: 'C', order: 0 }])
  expect(visibleGlossaryEntries(entries, undefined, 'masked').map(({ id }) => id)).toEqual(['C', 'B', 'A'])
})

test('only false locks an entry, whose fields nobody may then read', () => {
  // The text "false" is not the boolean, so the second entry stays open and keeps its fields.
  const entries = merge([
    { id: 'a', unlocked: false, secret: 1 },
    { id: 'b', unlocked: 'false', secret: 1 },
  ])
  expect(entries.map(({ unlocked, fields }) => [unlocked, 'secret' in fields])).toEqual([
    [false, false],
    [true, true],
  ])
  // An empty field name turns locking off, even for a record that says false.
  expect(merge([{ id: 'a', unlocked: false }], [], { unlockedField: '' })[0]?.unlocked).toBe(true)
})

// Null is passed on as a value of its own, while an object or a missing field gives way to the id.
test.each([
  [{ use: 3 }, 3],
  [{ use: null }, null],
  [{ use: { id: 1 } }, 'x'],
  [{}, 'x'],
])('the action of %j is given %j', (fields, value) => {
  // No record has the field "ready", and a configured enabling field must be exactly true.
  const [entry] = merge([{ id: 'x', ...fields }], [], { actionValueField: 'use', actionEnabledField: 'ready' })
  expect(entry).toMatchObject({ actionValue: value, actionEnabled: false })
})

test('a category of locked entries keeps its tab, and shows nothing where they are hidden', () => {
  // The entry "c" has no category and therefore adds no tab.
  const entries = merge([{ id: 'a', category: '甲', unlocked: false }, { id: 'b', category: '乙' }, { id: 'c' }])
  expect(collectGlossaryCategories(entries)).toEqual(['甲', '乙'])
  expect(visibleGlossaryEntries(entries, '甲', 'hidden')).toEqual([])
  expect(visibleGlossaryEntries(entries, '甲', 'masked')).toHaveLength(1)
})

test('the selection falls back to what can be read', () => {
  const visible = merge([{ id: 'a', unlocked: false }, { id: 'b' }])
  // A locked entry stays selected while it is visible. The unknown "x" moves past the locked "a"
  // to "b", and an empty list selects nothing.
  expect([safeSelectedId(visible, 'a'), safeSelectedId(visible, 'x'), safeSelectedId([], 'a')]).toEqual([
    'a',
    'b',
    undefined,
  ])
  // With nothing readable left, the first entry is taken although it is locked.
  expect(safeSelectedId(visible.slice(0, 1), 'x')).toBe('a')
})

test('a read list holds records with an id', () => {
  expect([...collectReadIds([{ id: '' }, { id: 3 }, { id: 'a' }, {}].map(itemOf))]).toEqual(['3', 'a'])
})

// Rows are held between 4 and 16 and the ratio is capped at 60. Numeric text counts as a number,
// and "x" falls back to 34. A blank locked title is replaced, but a blank locked body is kept.
test.each([
  [
    { listRows: 2, listRatio: 80 },
    { listRows: 4, listRatio: 60 },
  ],
  [
    { listRows: '40', listRatio: 'x' },
    { listRows: 16, listRatio: 34 },
  ],
  [
    { lockedTitle: '', lockedBody: '', detailLayout: 'x' },
    { lockedTitle: '???', lockedBody: '', detailLayout: 'text' },
  ],
])('%j', (props, expected) => expect(propsOf(props)).toMatchObject(expected))
