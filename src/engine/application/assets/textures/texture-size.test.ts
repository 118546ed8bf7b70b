/*
 * Checks that a size is scaled to fit a limit in whole pixels, rounded down yet at least 1, with
 * 745.5 becoming 745.
 */
import { expect, test } from 'vitest'
import { fitTextureWithinLimit } from './texture-size'

test.each([
  [6000, 3000, 4096, 4096, 2048],
  [1491, 4096, 2048, 745, 2048],
  [6272, 6272, 4096, 4096, 4096],
  [100_000, 1, 4096, 4096, 1],
  [100.9, 50, 4096, 100, 50],
])('%ix%i within %i is %ix%i', (width, height, limit, fittedWidth, fittedHeight) => {
  expect(fitTextureWithinLimit({ width, height }, limit)).toEqual({ width: fittedWidth, height: fittedHeight })
})
