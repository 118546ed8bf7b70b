import { templateElement } from '@engine/testing/fixtures/templates'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { keepDescriptionClear, keepTitleOnOneLine, makeRoomForAnswers } from './room-for-answers'

const CANVAS_WIDTH = 1000
const FONT_SIZE = 30
const LONG = '请把这封信交给她'

function answer(kind: 'cancel' | 'confirm', text: string, x: number, hidden = false): VisualUIElement {
  const props = { text, __smartTemplateRole: `message-${kind}` }
  return templateElement('button', { hidden, props, style: { fontSize: FONT_SIZE }, rect: { x, y: 0, w: 150, h: 60 } })
}

function row(elements: readonly VisualUIElement[]) {
  const [cancel, confirm] = elements.filter(({ type }) => type === 'button').map(({ rect }) => rect)
  if (!cancel || !confirm) throw new Error('An answer is gone')
  const right = confirm.x + confirm.w
  return { cancel, confirm, right, middle: (cancel.x + right) / 2, gap: confirm.x - cancel.x - cancel.w }
}

test.each([
  ['right', [600, 780], ['取消', LONG]],
  ['right', [600, 780], [LONG, '确认']],
  ['middle', [340, 510], ['取消', LONG]],
] as const)('long answers get wider buttons, and the row keeps its %s', (kept, [x1, x2], texts) => {
  const title = templateElement('text', { props: { text: LONG } })
  const elements = [title, answer('cancel', texts[0], x1), answer('confirm', texts[1], x2)]
  const before = row(elements)
  const widened = makeRoomForAnswers(elements, CANVAS_WIDTH)
  const after = row(widened)
  expect(widened[0]).toBe(title)
  expect(after.cancel.w).toBeGreaterThan(texts[0].length * FONT_SIZE)
  expect(after.confirm.w).toBeGreaterThan(texts[1].length * FONT_SIZE)
  expect([after[kept], after.gap]).toEqual([expect.closeTo(before[kept]), expect.closeTo(before.gap)])
})

test('no answer leaves the dialog', () => {
  const { cancel } = row(
    makeRoomForAnswers([answer('cancel', '取消', 600), answer('confirm', LONG.repeat(9), 780)], CANVAS_WIDTH),
  )
  expect(cancel.x).toBeGreaterThan(0)
})

test.each([
  ['that fit', [answer('cancel', '取消', 600), answer('confirm', '确认', 780)]],
  ['that do not show', [answer('cancel', LONG, 600, true), answer('confirm', '确认', 780)]],
])('answers %s change nothing', (_, elements) => {
  expect(makeRoomForAnswers(elements, CANVAS_WIDTH)).toBe(elements)
})

test.each([
  ['短', '', FONT_SIZE],
  [LONG, '', 25],
  [LONG.repeat(9), '', 18],
  [LONG, 'white-space: nowrap;', FONT_SIZE],
])('the title "%s" with the CSS "%s" is written in %i px', (text, customCss, fontSize) => {
  const props = { text, __smartTemplateRole: 'message-title' }
  const style = { fontSize: FONT_SIZE, customCss }
  const title = templateElement('text', { props, style, rect: { x: 0, y: 0, w: 200, h: 60 } })
  expect(keepTitleOnOneLine([title])[0]?.style?.fontSize).toBeCloseTo(fontSize)
})

test.each([
  ['as it is, where two lines have room', LONG.repeat(2), FONT_SIZE],
  ['smaller, where it would cover the field', LONG.repeat(4), 21],
])('the description of a question is written %s', (_, text, fontSize) => {
  const part = (role: string, y: number) =>
    templateElement('text', {
      props: { text, __smartTemplateRole: `input-${role}` },
      style: { fontSize: FONT_SIZE },
      rect: { x: 0, y, w: 300, h: 60 },
    })
  const elements = [part('title', 0), part('description', 80), part('field-surface', 155)]
  expect(keepDescriptionClear(elements).map(({ style }) => style?.fontSize)).toEqual([
    FONT_SIZE,
    expect.closeTo(fontSize),
    FONT_SIZE,
  ])
})
