/*
 * Checks the spring against numbers worked out from its formula.
 */
import { expect, test } from 'vitest'
import {
  createFollowChannel,
  followOmegaForDuration,
  isFollowChannelSettled,
  stepFollowChannel,
} from './follow-channel'

test.each([1, 7, 240])('2 %% of a step is left after the duration, cut into %i frames', (frames) => {
  const channel = createFollowChannel(100, 0)
  for (let frame = 0; frame < frames; frame++) stepFollowChannel(channel, followOmegaForDuration(800), 0.8 / frames)
  // Omega times 0.8 s is 5.8, so 100 · (1 + 5.8) · e^-5.8 = 2.0587 is left, however many frames
  // share the time.
  expect(channel.value).toBeCloseTo(2.0587, 3)
})

test.each([0, -5, Number.NaN])('a duration of %d settles as fast as the shortest', (durationMs) => {
  expect(followOmegaForDuration(durationMs)).toBeCloseTo(116)
})

test('a channel that passes through its target at speed has not settled', () => {
  // The speed limit is 0.001 · 10 = 0.01: 1 is above it, 0.005 below.
  expect(isFollowChannelSettled({ value: 5, velocity: 1, target: 5 }, 10, 0.001)).toBe(false)
  expect(isFollowChannelSettled({ value: 5, velocity: 0.005, target: 5 }, 10, 0.001)).toBe(true)
})
