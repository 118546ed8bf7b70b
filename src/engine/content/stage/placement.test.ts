/*
 * Checks normalizeCharacterPlacementTransition as a plain function from an unknown value to a
 * complete transition. The tests cover an empty record, a second pass over its own result, damaged
 * input through the shared probe, and single odd values.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizeCharacterPlacementTransition } from './placement'

const authored = { enabled: true, durationMs: '600', easing: 'outBack', waitForComplete: true }

test('an empty record gives the defaults, switched on', () => {
  expect(normalizeCharacterPlacementTransition({})).toStrictEqual({
    enabled: true,
    durationMs: 350,
    easing: 'outCubic',
    waitForComplete: false,
  })
})

test('normalising twice changes nothing', () => {
  const once = normalizeCharacterPlacementTransition(authored)
  // Only the duration differs from the input, because the text '600' is read as the number 600.
  expect(once).toStrictEqual({ ...authored, durationMs: 600 })
  expect(normalizeCharacterPlacementTransition(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeCharacterPlacementTransition, authored)).toEqual([])
})

// A missing value switches the glide off, while any of the records here switches it on. -50 is
// raised to 0, and the text 'true' does not count as true.
test.each([
  [undefined, { enabled: false, durationMs: 350, easing: 'outCubic' }],
  [{ easing: 'easeIn' }, { enabled: true, durationMs: 350, easing: 'outCubic' }],
  [
    { durationMs: -50, easing: 'outBack', waitForComplete: 'true' },
    { enabled: true, durationMs: 0, easing: 'outBack' },
  ],
])('the placement transition %j', (value, expected) =>
  expect(normalizeCharacterPlacementTransition(value)).toEqual({ ...expected, waitForComplete: false }),
)
