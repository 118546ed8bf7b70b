/*
 * Checks how an accent colour takes on an opacity: 2/3 of 255 is 170, hence the ending `aa`, and
 * unusable text yields the default.
 */
import { expect, test } from 'vitest'
import { musicAccentWithAlpha } from './accent'

test.each([
  ['#3af', 31 / 255, '#33aaff1f'],
  ['#E3A64B', 2 / 3, '#E3A64Baa'],
  ['rgb(10, 20, 30)', 2 / 3, 'color-mix(in srgb, rgb(10, 20, 30) 66.67%, transparent)'],
  ['red; } body { display: none', 1, '#e3a64bff'],
])('%s at opacity %f', (color, opacity, expected) => {
  expect(musicAccentWithAlpha(color, opacity)).toBe(expected)
})
