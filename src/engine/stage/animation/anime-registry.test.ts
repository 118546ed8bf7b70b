import { createTimer } from '@engine/base/animation-library'
import { PerformanceClock } from '@engine/base/performance-clock'
import { expect, onTestFinished, test } from 'vitest'
import { getPerformanceAnimeRegistry } from './anime-registry'

function startTimer(delay = 0) {
  const timer = createTimer({ duration: 60_000, delay })
  onTestFinished(() => void timer.cancel())
  return timer
}

test('the clock resumes only what it paused and what is still wanted', () => {
  const clock = new PerformanceClock()
  const registry = getPerformanceAnimeRegistry(clock)
  const [running, pausedByOwner, abandoned] = [startTimer(), startTimer().pause(), startTimer()]
  let isWanted = true
  registry.track(running)
  registry.track(pausedByOwner)
  registry.track(abandoned, () => isWanted)
  clock.pause('menu')
  expect(running.paused).toBe(true)
  isWanted = false
  clock.resume('menu')
  expect([running.paused, pausedByOwner.paused, abandoned.paused]).toEqual([false, true, true])
})

test('finished animations do not pile up', () => {
  const registry = getPerformanceAnimeRegistry(new PerformanceClock())
  for (let i = 0; i < 200; i++) registry.track(startTimer().cancel())
  expect(registry.getTrackedCount()).toBeLessThanOrEqual(64)
})

test("a preview counts an animation's start delay", () => {
  const registry = getPerformanceAnimeRegistry(new PerformanceClock())
  const timer = startTimer(100).pause()
  registry.track(timer)
  const [handle] = registry.listPreviewAnimations()
  handle?.seek(250)
  expect([timer.currentTime, handle?.overshoot?.(60_130)]).toEqual([150, 30])
})
