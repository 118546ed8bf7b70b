import { expect, test, vi } from 'vitest'
import { Mover } from './mover'

test('a value belongs to the mover made last of those that take it, whichever takes it first', () => {
  const sprite = {}
  const [earlier, later] = [new Mover(), new Mover()]
  later.take(sprite, ['x'])
  earlier.take(sprite, ['x', 'y'])
  expect([earlier.moves(sprite, 'x'), earlier.moves(sprite, 'y'), later.moves(sprite, 'x')]).toEqual([
    false,
    true,
    true,
  ])
  earlier.renew()
  earlier.take(sprite, ['x'])
  expect(earlier.moves(sprite, 'x')).toBe(true)
})

test('whoever takes all keeps from earlier movers also what nobody has taken yet', () => {
  const camera = {}
  const [earlier, reset, later] = [new Mover(), new Mover(), new Mover()]
  earlier.take(camera, ['zoom'])
  reset.takeAll(camera)
  for (const mover of [earlier, later]) mover.take(camera, ['offsetX'])
  expect(['zoom', 'offsetX'].map((field) => earlier.moves(camera, field))).toEqual([false, false])
  expect(['zoom', 'offsetX'].map((field) => later.moves(camera, field))).toEqual([false, true])
})

test('a motion that must not be left half-way ends before another takes one of its values, sizes being scales', () => {
  const sprite = {}
  const settle = vi.fn(() => expect(entrance.moves(sprite, 'scaleX')).toBe(true))
  const entrance = new Mover(settle)
  entrance.take(sprite, ['scaleX'])
  new Mover().take(sprite, ['y'])
  expect(settle).not.toHaveBeenCalled()
  new Mover().take(sprite, ['width'])
  expect(settle).toHaveBeenCalledOnce()
})

test('a style waits for an animation, and one that began before its end for good', () => {
  const sprite = {}
  const animation = new Mover()
  animation.take(sprite, ['alpha'])
  animation.isAnimating = true
  const during = Mover.now
  expect(Mover.isAnimated(sprite, 'alpha')).toBe(true)
  animation.isAnimating = false
  expect([Mover.isAnimated(sprite, 'alpha'), Mover.isAnimated(sprite, 'alpha', during)]).toEqual([false, true])
})
