/*
 * Each row gives a ground, a preferred colour, the candidates and the colour that must come back.
 */
import { expect, test } from 'vitest'
import { readableText } from './readable-text'

// In the third row "#FFF" and the built-in "#ffffff" have equal contrast; the earlier one stays,
// because only a higher contrast replaces it.
test.each([
  ['reads well enough, though another reads better', '#ffffff', '#767676', ['#000000'], '#767676'],
  ['falls just short', '#fffaf2', '#6e777b', ['#3f494f', '#283136'], '#000000'],
  ['loses to a candidate that ties with white', '#101014', '#222222', ['#FFF'], '#FFF'],
  ['stands on a ground that is not known', 'var(--paper)', '#222222', [], '#222222'],
  ['has a rival that is not known', '#101014', '#222222', ['var(--ink)'], '#222222'],
])('the preferred colour %s', (_, background, preferred, candidates, expected) => {
  expect(readableText(background, preferred, candidates)).toBe(expected)
})
