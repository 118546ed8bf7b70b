/*
 * Checks the tokenizer by the type and decoded value of its tokens, then the pixel scaling that is
 * built on it.
 */
import { expect, test } from 'vitest'
import { scaleCssPixelLengths } from './css-lengths'
import { tokenizeVisualUICss } from './css-tokens'

test.each([
  ["url( 'a.png' )", ['function url', 'whitespace', 'string a.png', 'whitespace', ')']],
  [String.raw`U\52 L( a\).png )`, ['url a).png']],
  [String.raw`url(a b\).png);`, ['bad a', ';']],
  ['url(a', ['bad a']],
  ['#1a# @-x@1', ['hash 1a', 'delim #', 'whitespace', 'at-keyword -x', 'delim @', 'numeric']],
  ['\\41 x\\0\\d800\\😀', ['ident Ax\ufffd\ufffd😀']],
  ['1e3px,2e,-.5%,1.', ['numeric', ',', 'numeric', ',', 'numeric', ',', 'numeric', 'delim .']],
  ['"a\\\r\nb" "c\nd', ['string ab', 'whitespace', 'bad c', 'whitespace', 'ident d']],
  ['\\\n--x/* open', ['bad', 'whitespace', 'ident --x', 'comment']],
])('%j', (css, expected) => {
  const tokens = tokenizeVisualUICss(css)
  expect(tokens.map(({ type, value }) => `${type} ${value}`.trim())).toEqual(expected)
  // The slices joined again must give the input, which proves that no character is skipped or read
  // twice, even in malformed text.
  expect(tokens.map(({ start, end }) => css.slice(start, end)).join('')).toBe(css)
})

test('an address of several megabytes is one token', () => {
  const address = `data:image/png;base64,${'A'.repeat(8_000_000)}`
  expect(tokenizeVisualUICss(`url(${address}) "${address}"`).map(({ type }) => type)).toEqual([
    'url',
    'whitespace',
    'string',
  ])
})

// `2pxa` has another unit, `--a-2px` is a name and `1e999px` is infinite as a number, so these
// stay as written, while `1e1px` is 10 and becomes `20px`.
test.each([
  ['10px -1.5px .25PX 1e1px -0px', '20px -3px 0.5px 20px 0px'],
  ["/* don't 1px */ 2px", "/* don't 1px */ 4px"],
  ['url(ui/10px.png) "3px" var(--a-2px) 2pxa 1e999px', 'url(ui/10px.png) "3px" var(--a-2px) 2pxa 1e999px'],
])('%s at twice the size', (css, expected) => expect(scaleCssPixelLengths(css, 2)).toBe(expected))
