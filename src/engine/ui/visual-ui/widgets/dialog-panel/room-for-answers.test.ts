import { templateElement } from '@engine/testing/fixtures/templates'
import { expect, test } from 'vitest'
import { makeRoomForAnswers } from './room-for-answers'

const CANVAS_WIDTH = 1000

function answer(kind: 'cancel' | 'confirm', text: string, [x, w]: [number, number], hidden = false) {
  const props = { text, __smartTemplateRole: `message-${kind}` }
  return templateElement('button', { hidden, props, style: { fontSize: 30 }, rect: { x, y: 0, w, h: 60 } })
}

test.each([
  [
    'texts that fit',
    ['取消', '确认'],
    [
      [600, 150],
      [780, 150],
    ],
    [
      [600, 150],
      [780, 150],
    ],
  ],
  [
    'a row at the right edge',
    ['取消', '请把这封信交给她'],
    [
      [600, 150],
      [780, 150],
    ],
    [
      [486, 150],
      [666, 264],
    ],
  ],
  [
    'a row in the middle',
    ['请把这封信交给她', '确认'],
    [
      [340, 150],
      [510, 150],
    ],
    [
      [283, 264],
      [567, 150],
    ],
  ],
  [
    'Latin letters',
    ['No', 'Send it tomorrow'],
    [
      [600, 150],
      [780, 150],
    ],
    [
      [438, 150],
      [618, 312],
    ],
  ],
  [
    'more text than the dialog can hold',
    ['取消', '信'.repeat(60)],
    [
      [600, 150],
      [780, 150],
    ],
    [
      [30, 150],
      [210, 720],
    ],
  ],
] as const)('%s', (_, [cancel, confirm], [cancelAt, confirmAt], expected) => {
  const title = templateElement('text', { props: { text: '信'.repeat(90) } })
  const elements = [title, answer('cancel', cancel, [...cancelAt]), answer('confirm', confirm, [...confirmAt])]
  const [sameTitle, ...row] = makeRoomForAnswers(elements, CANVAS_WIDTH)
  expect(sameTitle).toBe(title)
  expect(row.map(({ rect }) => [Math.round(rect.x), Math.round(rect.w)])).toEqual(expected)
})

test('an answer that does not show takes no room', () => {
  const elements = [answer('cancel', '请把这封信交给她', [600, 150], true), answer('confirm', '确认', [780, 150])]
  expect(makeRoomForAnswers(elements, CANVAS_WIDTH)).toBe(elements)
})
