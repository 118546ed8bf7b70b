import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type ClockPauseEvent, PerformanceAnimationClock, PerformanceClock } from './performance-clock'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function record(clock: PerformanceClock): ClockPauseEvent[] {
  const events: ClockPauseEvent[] = []
  clock.subscribe((event) => events.push(event))
  return events
}

test('the clock stands still until its last reason is gone, and goes on without a jump', () => {
  const clock = new PerformanceClock()
  const events = record(clock)
  const before = clock.now()
  clock.pause('a')
  clock.pause('b')
  clock.resume('a')
  vi.advanceTimersByTime(500)
  clock.resume('b')
  vi.advanceTimersByTime(20)
  expect(clock.now() - before).toBe(20)
  expect(events.map(({ paused }) => paused)).toEqual([true, false])
})

test('a delay does not count the time spent paused, and an abort ends it early', async () => {
  const clock = new PerformanceClock()
  const abort = new AbortController()
  const ended: string[] = []
  void clock.delay(1000).then(() => ended.push('plain'))
  void clock.delay(1000, abort.signal).then(() => ended.push('aborted'))
  await vi.advanceTimersByTimeAsync(400)
  clock.pause('modal')
  abort.abort()
  await vi.advanceTimersByTimeAsync(5000)
  clock.resume('modal')
  await vi.advanceTimersByTimeAsync(599)
  expect(ended).toEqual(['aborted'])
  await vi.advanceTimersByTimeAsync(1)
  expect(ended).toEqual(['aborted', 'plain'])
})

test('a held animation clock hears nothing of its parent and loses no time twice', () => {
  const parent = new PerformanceClock()
  const child = new PerformanceAnimationClock(parent)
  const before = child.now()
  child.pause('x')
  const events = record(child)
  parent.pause('modal')
  vi.advanceTimersByTime(100)
  parent.resume('modal')
  vi.advanceTimersByTime(100)
  expect(events).toEqual([])
  child.resume('x')
  vi.advanceTimersByTime(30)
  expect(child.now() - before).toBe(30)
})

test.each([true, false])('a forced release frees a held child once (parent stopped: %s)', (parentStopped) => {
  const parent = new PerformanceClock()
  const child = new PerformanceAnimationClock(parent)
  child.pause('x')
  if (parentStopped) parent.pause('modal')
  const events = record(child)
  parent.forceRelease()
  expect(child.isPaused()).toBe(false)
  expect(events).toEqual([{ paused: false, released: true }])
})
