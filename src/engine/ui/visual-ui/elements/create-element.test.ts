/*
 * Checks where new elements are placed, that they survive storing and parsing, and that their
 * defaults are not shared.
 */
import { keysOf } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import { expect, test } from 'vitest'
import { parseVisualUIDocument } from '../document/parse-document'
import { ELEMENT_DEFAULTS } from './catalogue'
import { createVisualUIElement } from './create-element'

// The point is the element's centre: a 400x64 text at 960, 540 starts at 960 - 200 = 760 and 540 -
// 32 = 508. Results are rounded, so 10 - 1.5 gives 9, and -0.5 must give 0, not -0.
test.each<[Parameters<typeof createVisualUIElement>, number[]]>([
  [
    ['text', 960, 540],
    [760, 508, 400, 64],
  ],
  [
    ['choice-indicator', 10, 10],
    [9, -17, 3, 54],
  ],
  [
    ['choice-indicator', 1, 27],
    [0, 0, 3, 54],
  ],
  [
    ['toolbar-button', 100, 100],
    [25, 70, 150, 60],
  ],
  [
    ['background-mask', 0, 0],
    [-960, -540, 1920, 1080],
  ],
  [
    ['background-mask', 0, 0, { width: 1280.4, height: 719.6 }],
    [0, 0, 1280, 720],
  ],
])('%j lies at %j', (request, [x, y, w, h]) => {
  expect(createVisualUIElement(...request).rect).toEqual({ x, y, w, h })
})

test('a new element of every type is stored and parsed without a change', () => {
  const elements = keysOf(ELEMENT_DEFAULTS).map((type) => createVisualUIElement(type, 960, 540))
  // An empty canvas record is defaulted silently, so any warning comes from an element.
  const { document, warnings } = parseVisualUIDocument(JSON.stringify({ canvas: {}, elements }))
  expect(warnings).toEqual([])
  expect(document.elements).toMatchObject(elements)
})

test('editing a nested record of a new element changes nothing else', () => {
  const props = readRecord(createVisualUIElement('dialogue-box', 0, 0).props)
  // Writes into one nested record; its sibling and the next new element must keep the empty
  // border.
  Object.assign(readRecord(readRecord(props.nameCard).frameDecoration), { borderTop: '1px solid' })
  expect(props.frameDecoration).toMatchObject({ borderTop: '' })
  expect(createVisualUIElement('dialogue-box', 0, 0).props).toMatchObject({
    nameCard: { frameDecoration: { borderTop: '' } },
  })
})
