import { expect, test } from 'vitest'
import { scopeAuthoredCss } from './authored-css'

test.each([
  'color: red; &:hover { color: blue }',
  'content: "}"; /* { */',
  'background: url(box (1).png); color: red',
  'background: url( "a).png" )',
  'background: url(data:image/svg+xml;a{b)',
  String.raw`content: '\'}'`,
])('keeps %s', (css) => expect(scopeAuthoredCss('.a', css)).toBe(`.a {\n${css}\n}`))

test.each([
  ' ',
  'color: red } body { display: none',
  'b { color: red',
  'content: "\n} body { display: none; a: "',
  'color: red /* ',
  'a: myurl(}) body { display: none }',
  'width: calc(1px',
  `background: url(mio's.png) } body { display: none; background: url(ren's.png)`,
])('leaves out %j', (css) => expect(scopeAuthoredCss('.a', css)).toBe(''))
