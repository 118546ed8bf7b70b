import { expect, test } from 'vitest'
import { QEVPoint, QEVSize } from './coordinates'

test.each([
  ['(100%, 100%)', 800, 600],
  ['(CENTER,center)', 400, 300],
  ['(50.9%, 10.9px)', 400, 10],
  ['(10.9, .5px)', 10.9, 0],
  ['(left+12.5%, bottom-10)', 100, 590],
  [' ( -10 , 20px ) ', -10, 20],
  ['(10px+5PX, -50%-1.5)', 15, -301.5],
  ['(bottom, top)', 800, 0],
])('the position %s', (text, x, y) => expect(new QEVPoint(text).transform(800, 600)).toEqual({ x, y }))

test('"center" centres the reference size for a position and is half the extent for a size', () => {
  const box = { width: 400, height: 200 }
  expect(new QEVPoint('(center,center)', box).transform(1920, 1080)).toEqual({ x: 760, y: 440 })
  expect(new QEVSize('(center,center)').transform(1920, 1080)).toEqual({ width: 960, height: 540 })
})

test.each(['(right, 0)', '(10 px, 0)', '10, 0', '(1)', '(1, 2, 3)', '(1, 2) x', '(-10, 20)'])('%s is no size', (text) =>
  expect(() => new QEVSize(text)).toThrow('Invalid coordinate string format.'),
)

test.each(['(10PX, 0)', '(.., 0)', '(%, 0)', '(0, 1+%)'])('%s has the shape but no value', (text) => {
  const point = new QEVPoint(text)
  expect(() => point.transform(100, 100)).toThrow('Invalid value format.')
})
