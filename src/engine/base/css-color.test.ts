import { expect, test } from 'vitest'
import { formatCssColor, parseCssColor } from './css-color'

test.each([
  ['#F80', '#ff8800'],
  ['#ff880080', '#ff880080'],
  [' rgba(300, 0, 12, .5)', 'rgba(255, 0, 12, 0.5)'],
  ['rgb(100% 0% 0% / 25%)', 'rgba(255, 0, 0, 0.25)'],
  ['transparent', 'rgba(0, 0, 0, 0)'],
  ['#12345', null],
  ['rgb(1, 2)', null],
  ['var(--ink)', null],
])('%s is written back as %s', (text, expected) => {
  const color = parseCssColor(text)
  expect(color && formatCssColor(color)).toBe(expected)
})
