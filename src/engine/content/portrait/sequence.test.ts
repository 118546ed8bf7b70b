/*
 * Checks that raw frame sequences are normalised stably and that an elapsed time selects the right
 * frame, both by rate and by separate durations.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizePortraitSequence, portraitSequenceFrameIndex } from './sequence'

const authored = { frames: [' a.png ', 'b.png'], frameDurationsMs: [100], fps: 8, loop: false }

test('an empty record gives the defaults, provided there is a still image', () => {
  expect(normalizePortraitSequence({}, ' a.png ')).toStrictEqual({ frames: ['a.png'], fps: 12, loop: true })
  expect(normalizePortraitSequence({})).toBeUndefined()
})

test('normalising twice changes nothing', () => {
  const once = normalizePortraitSequence(authored)
  expect(once).toBeDefined()
  expect(normalizePortraitSequence(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizePortraitSequence, authored)).toEqual([])
})

// The second frame is dropped together with its 200, so b.png keeps 300. The rate 120 is cut to 60
// first, which is why the unusable -1 becomes 1000 / 60.
test.each([
  [
    'a dropped frame does not shift the durations',
    { frames: [' a.png ', '', 'b.png', 'c.png'], frameDurationsMs: [100, 200, 300, -1], fps: 120, loop: false },
    { frames: ['a.png', 'b.png', 'c.png'], frameDurationsMs: [100, 300, 1000 / 60], fps: 60, loop: false },
  ],
  ['a rate written as text is no rate', { frames: ['a'], fps: '24' }, { frames: ['a'], fps: 12, loop: true }],
])('%s', (_, raw, expected) => {
  const sequence = normalizePortraitSequence(raw)
  expect(sequence).toStrictEqual(expected)
  expect(normalizePortraitSequence(sequence)).toStrictEqual(expected)
})

// At 12 frames a second, 500 ms is 6 frames: 6 % 4 gives 2 in a loop, and without one the last
// frame, 3, stays. Two durations for four frames are ignored. 299.99999995 is within rounding of a
// full 300 ms round and so shows frame 0.
test.each([
  [500, 4, true, undefined, 2],
  [500, 4, false, undefined, 3],
  [500, 4, true, [1, 1], 2],
  [Number.NaN, 4, true, undefined, 0],
  [150, 3, true, [100, 100, 100], 1],
  [299.99999995, 3, true, [100, 100, 100], 0],
  [1000, 3, false, [100, 100, 100], 2],
])('at %s ms of %s frames (loop %s, durations %j) frame %s shows', (elapsed, count, loop, durations, frame) => {
  expect(portraitSequenceFrameIndex(elapsed, count, 12, loop, durations)).toBe(frame)
})
