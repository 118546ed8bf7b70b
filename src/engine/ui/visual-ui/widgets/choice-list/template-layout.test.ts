/*
 * Checks where the template layout puts options and layers, with numbers that can be followed by
 * hand. The first tests cover the shift of the options and the boxes of the layers. The last
 * covers converted lists, which stay fluid just while their marker is valid and their templates
 * have not moved.
 */
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { VISUAL_UI_CHOICE_LEGACY_MIGRATION_SCHEMA } from '../../document/choice-markers'
import { createVisualUIElement } from '../../elements/create-element'
import { templateLayout } from './template-layout'

function at(x: number, y: number, w: number, h: number, props: VisualUIProps = {}): VisualUIElement {
  // The id must equal the one in the marker's host, or the marker would be rejected. The radius of
  // 14 shows later whether the marker was accepted.
  return { ...createVisualUIElement('rect', 0, 0), id: 'list', rect: { x, y, w, h }, style: { radius: 14 }, props }
}

const LIST = at(500, 335, 920, 410)
/**
 * The item lies where three centered options begin: 335 + 4 + (402 - 256) / 2 = 412.
 */
const TEMPLATES = { item: at(504, 412, 912, 76), number: at(535, 413, 34, 74), text: at(587, 413, 800, 74) }
const MARKER = {
  schema: VISUAL_UI_CHOICE_LEGACY_MIGRATION_SCHEMA,
  backupFile: 'old.json',
  originalDocumentVersion: 1,
  originalHost: { type: 'choice-list', id: 'list', rect: LIST.rect },
}

test.each([
  ['where the flow would put it', 412, 3, 0],
  ['lower', 432, 3, 20],
  ['higher', 362, 2, -50],
  ['higher, but the options fill the list and the first must stay within reach', 362, 7, -4],
])('the item template lies %s', (_, y, count, top) => {
  // A template at 362 lies 27 below the list's top, 50 above the preview's 77, hence -50. Seven
  // options overflow and start at 4, so the shift stops at -4, which puts the first one at the
  // edge.
  expect(templateLayout(LIST, { item: at(504, y, 912, 76) }, count).option).toMatchObject({ left: 0, top })
})

test('a row starts where its template does', () => {
  const row = at(0, 0, 1000, 100, { direction: 'horizontal', gap: 20 })
  // Three options of 200 and two gaps leave 180 on each side.
  expect(templateLayout(row, { item: at(190, 10, 200, 60) }, 3).option).toMatchObject({ left: 10, top: 6, width: 200 })
})

test('layers lie as their templates do, with or without an item, and a hidden one is left out', () => {
  const text = { position: 'absolute', left: 83, top: 1, width: 800, height: 74 }
  const hidden = { ...TEMPLATES.item, hidden: true }
  // A hidden item is not drawn but still gives the corner from which the text is measured. Without
  // an item the flow's own first place, 504 and 412, gives the same result.
  expect(templateLayout(LIST, { item: hidden, text: TEMPLATES.text }, 3).layers).toEqual({ text })
  expect(templateLayout(LIST, { text: TEMPLATES.text }, 3).layers).toEqual({ text })
})

// A moved text costs just the content row, while a moved item also costs the fluid width. An
// invalid marker takes the radius with it. The row's right inset is 504 + 912 - 587 - 800 = 29.
test.each([
  ['untouched', {}, {}, ['100%', { left: 31, right: 29, top: 1, height: 74 }, 14]],
  ['with a moved text', {}, { text: at(588, 413, 800, 74) }, ['100%', undefined, 14]],
  ['with a moved item', {}, { item: at(504.01, 412, 912, 76) }, [912, undefined, 14]],
  ['without a backup', { backupFile: ' ' }, {}, [912, undefined, 0]],
  ['whose marker is that of another', { originalHost: { ...MARKER.originalHost, id: 'x' } }, {}, [912, undefined, 0]],
])('a migrated list %s', (_, marker, templates, expected) => {
  const list = { ...LIST, props: { choiceLegacyMigration: { ...MARKER, ...marker } } }
  const { option, contentRow } = templateLayout(list, { ...TEMPLATES, ...templates }, 3)
  expect([option.width, contentRow, option.borderRadius]).toEqual(expected)
})
