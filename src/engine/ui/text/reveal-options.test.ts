/*
 * Pins down how loosely written reveal settings become usable ones, both for the reveal parameters
 * and for the motion of a line.
 */
import { expect, test } from 'vitest'
import { normalizeDialogueRevealParameters, normalizeDialogueTextMotion } from './reveal-options'

test('reveal parameters are clamped, and only numbers count', () => {
  // The blur is a string and the rotation is missing, so both take their defaults, while the two
  // real numbers are moved to the nearest bound.
  expect(normalizeDialogueRevealParameters({ distance_px: 100, scale_percent: 10, blur_px: '1' })).toEqual({
    distance_px: 48,
    scale_percent: 30,
    rotation_degrees: 70,
    blur_px: 4,
  })
})

test.each([
  [0, 1],
  [2.5, 3],
  ['12', 12],
  [150, 99],
  ['abc', 1],
])('a line motion of %s iterations has %s', (written, iterations) => {
  const motion = { kind: 'shake', target: 'line' }
  expect(normalizeDialogueTextMotion({ ...motion, strength: 'Strong', iterations: written })).toEqual({
    ...motion,
    strength: 'normal',
    playback: 'loop',
    iterations,
  })
})

test('only the shaking of a line is a motion', () => {
  expect(normalizeDialogueTextMotion({ kind: 'shake', target: 'word' })).toBeUndefined()
})
