/*
 * Pins that `cssFontFamily` returns a valid list unchanged and quotes a name that starts with a
 * digit or holds a quote mark.
 */
import { expect, test } from 'vitest'
import { cssFontFamily } from './css-text'

test.each([
  ['"Long Cang", 思源黑体, Noto Sans, serif', '"Long Cang", 思源黑体, Noto Sans, serif'],
  ['var(--font)', 'var(--font)'],
  ['851 Hand 2', '"851 Hand 2"'],
  ["Ann's Hand, serif", `"Ann's Hand", serif`],
  ['a"; color: red', String.raw`"a\"; color: red"`],
  ['', ''],
])('the font family %s is written %s', (authored, written) => {
  expect(cssFontFamily(authored)).toBe(written)
})
