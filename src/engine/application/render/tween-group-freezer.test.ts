/*
 * Drives real tweens through pause, preview and thaw on a hand-set time. Each test builds a clock,
 * a group and the group's freezer, starts linear-looking tweens from 0 to 1000 in 1000 ms, so that
 * `x` reads as the elapsed milliseconds, and then moves `time.now` itself. Pausing or resuming the
 * clock reaches the freezer through its subscription.
 */
import { PerformanceClock } from '@engine/base/performance-clock'
import { createTween, TweenGroup } from '@engine/base/tweens'
import { expect, test, vi } from 'vitest'
import { listPerformancePreviewAnimations, registerPerformancePreviewAnimationSource } from './preview-animations'
import { ensureTweenGroupFreezer } from './tween-group-freezer'

function setUp() {
  const time = { now: 0 }
  // Time moves only when a test sets `time.now`, so positions can be compared exactly.
  vi.spyOn(performance, 'now').mockImplementation(() => time.now)
  const clock = new PerformanceClock()
  const group = new TweenGroup()
  const freezer = ensureTweenGroupFreezer(group, clock)
  const startTween = (delay = 0) => {
    const target = { x: 0, done: false }
    createTween(target, group)
      .to({ x: 1000 }, 1000)
      .delay(delay)
      .onComplete(() => Object.assign(target, { done: true }))
      .start()
    return target
  }
  return { time, clock, group, freezer, startTween }
}

test('after a pause every tween goes on from where it stood, also one started during the pause', () => {
  const { time, clock, group, freezer, startTween } = setUp()
  const early = startTween()
  time.now = 200
  clock.pause('menu')
  expect(freezer.isFrozen()).toBe(true)
  time.now = 700
  const late = startTween()
  time.now = 2200
  clock.resume('menu')
  time.now = 2300
  group.update()
  // `early` ran 200 ms before the pause and 100 after it. `late` started at 700, inside the pause,
  // so it stood at 0 until 2200 and has run only 100.
  expect([early.x, late.x]).toEqual([300, 100])
})

test('a preview scrubs a frozen tween forward and back, and play goes on from there', () => {
  const { time, clock, group, startTween } = setUp()
  clock.pause('preview')
  const target = startTween()
  const [handle] = listPerformancePreviewAnimations(clock)
  // The jump to 5000 leaves the paused tween at 0, since seeking counts from the time at which the
  // tween stands, not from now.
  time.now = 5000
  handle?.seek(300)
  expect(target.x).toBe(300)
  handle?.seek(100)
  expect(target.x).toBe(100)
  clock.resume('preview')
  time.now += 50
  group.update()
  expect(target.x).toBe(150)
})

test.each(['seek', 'settle'] as const)('%s past the end completes the tween and empties the group', (finish) => {
  const { clock, group, startTween } = setUp()
  clock.pause('preview')
  const target = startTween(200)
  const [handle] = listPerformancePreviewAnimations(clock)
  // 1500 ms less the delay of 200 and the duration of 1000 leaves 300.
  expect(handle?.overshoot?.(1500)).toBe(300)
  handle?.[finish](1500)
  expect([target, handle?.isAlive(), group.isEmpty]).toEqual([{ x: 1000, done: true }, false, true])
})

test('an animation listed twice is previewed once, and a failing source hides no other', () => {
  const { clock, freezer, startTween } = setUp()
  registerPerformancePreviewAnimationSource(clock, {
    listPreviewAnimations() {
      throw new Error('broken')
    },
  })
  registerPerformancePreviewAnimationSource(clock, { listPreviewAnimations: () => freezer.listPreviewAnimations() })
  startTween()
  // The freezer registered itself when it was made, so the same tween is listed by two sources,
  // with itself as the `key` both times.
  expect(listPerformancePreviewAnimations(clock)).toHaveLength(1)
})
