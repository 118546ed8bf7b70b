/*
 * Checks placement on hosts with spare room in one direction or none. The scale is 0.5 throughout,
 * so the element's own offset is 850, 20.
 */
import { expect, test } from 'vitest'
import { computeElementScreenRect, computeVisualUIScale, normalizeVisualUIChoiceTemplateForHost } from './layout'

const canvas = { width: 1920, height: 1080 }
const rect = { x: 1700, y: 40, w: 200, h: 100 }
const layoutIn = (width: number, height: number) => {
  const host = { width, height }
  return { canvas, host, scale: computeVisualUIScale(canvas, host) }
}

// A host 1160 wide has 200 spare pixels: t adds 100 and tr adds 200. One 720 high has 180: no
// anchor means the centre and adds 90.
test.each([
  ['br', 960, 540, 850, 20],
  ['tl', 1160, 540, 850, 20],
  ['t', 1160, 540, 950, 20],
  ['tr', 1160, 540, 1050, 20],
  ['tr', 960, 720, 850, 20],
  [undefined, 960, 720, 850, 110],
  ['bl', 960, 720, 850, 200],
] as const)('anchored at %s in %i x %i, an element stands at %i, %i', (anchor, width, height, left, top) => {
  expect(computeElementScreenRect(rect, anchor, layoutIn(width, height))).toEqual({ left, top, width: 100, height: 50 })
})

test('a choice template with another anchor than its list moves by the difference, in design pixels', () => {
  const list = { id: 'list', type: 'choice-list', rect, anchor: 't' } as const
  const template = { id: 'item', type: 'choice-item', rect, anchor: 'b' } as const
  // The anchors differ by 180 screen pixels, or 360 design pixels, and 40 + 360 = 400.
  expect(normalizeVisualUIChoiceTemplateForHost(list, template, layoutIn(960, 720)).rect).toEqual({ ...rect, y: 400 })
})
