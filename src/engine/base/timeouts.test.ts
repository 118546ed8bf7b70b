import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PerformanceClock } from './performance-clock'
import { MAX_NATIVE_TIMEOUT_MS, scheduleLongTimeout, schedulePerformanceTimeout } from './timeouts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a timeout outlasts the limit of a platform timer', () => {
  const fired = vi.fn()
  scheduleLongTimeout(fired, MAX_NATIVE_TIMEOUT_MS + 1000)
  vi.advanceTimersByTime(MAX_NATIVE_TIMEOUT_MS + 999)
  expect(fired).not.toHaveBeenCalled()
  vi.runAllTimers()
  expect(fired).toHaveBeenCalledOnce()
})

test('a performance timeout keeps its remaining time over a pause', () => {
  const clock = new PerformanceClock(() => Date.now())
  const [fired, cancelled] = [vi.fn(), vi.fn()]
  schedulePerformanceTimeout(clock, fired, 2000)
  schedulePerformanceTimeout(clock, cancelled, 100)()
  vi.advanceTimersByTime(500)
  clock.pause('menu')
  vi.advanceTimersByTime(10_000)
  clock.resume('menu')
  vi.advanceTimersByTime(1499)
  expect(fired).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(fired).toHaveBeenCalledOnce()
  expect(cancelled).not.toHaveBeenCalled()
})
