import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DisplayRefreshOpacityTransition } from './opacity-transition'

// jsdom cannot animate an element, so these fades are stepped on frames. The first frame, at 16 ms, starts the clock.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function fadeIn(durationMs = 320) {
  const element = document.createElement('div')
  const transition = new DisplayRefreshOpacityTransition(element)
  return { transition, done: transition.transitionTo(1, durationMs), written: () => Number(element.style.opacity) }
}

test.each([0, -5, Number.NaN])('a duration of %d writes the target at once', async (durationMs) => {
  const { done, written } = fadeIn(durationMs)
  expect([written(), vi.getTimerCount()]).toEqual([1, 0])
  await done
})

test('a fade stands still until its last pause source is gone, and the pause does not count', async () => {
  const { transition, done, written } = fadeIn()
  vi.advanceTimersByTime(16 + 80)
  transition.setPaused(true)
  transition.setPauseSource('performance', true)
  transition.setPaused(false)
  expect(vi.getTimerCount()).toBe(0)
  vi.advanceTimersByTime(1600)

  transition.setPauseSource('performance', false)
  vi.advanceTimersByTime(16 + 80)
  expect(written()).toBe(0.5)
  vi.advanceTimersByTime(160)
  await done
  expect([written(), vi.getTimerCount()]).toEqual([1, 0])
})

test('a new fade resolves the one before and starts where that stood; a failed one rejects', async () => {
  const { transition, done, written } = fadeIn()
  vi.advanceTimersByTime(16 + 160)
  const back = transition.transitionTo(0, 320)
  await done
  vi.advanceTimersByTime(16 + 160)
  transition.rejectActive(new Error('gone'))
  await expect(back).rejects.toThrow('gone')
  expect(written()).toBe(0.25)
})

test('nothing is written while suppressed, and a preview positions the fade', async () => {
  const { transition, done, written } = fadeIn()
  const preview = transition.getPreviewAnimation()
  transition.setPresentationSuppressed(true)
  preview?.seek(80)
  expect([written(), transition.getOpacity()]).toEqual([0, 0.25])
  transition.setPresentationSuppressed(false)
  expect(written()).toBe(0.25)

  preview?.seek(9999)
  await done
  expect([written(), preview?.isAlive(), transition.getPreviewAnimation()]).toEqual([1, false, undefined])
})
