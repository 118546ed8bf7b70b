import { expect, test } from 'vitest'
import { normalizeCustomCursorCssValue, parseGameCursorCssImages, prepareCssCursorValue } from './css-value'

test.each([
  [' crosshair !IMPORTANT ; ', 'crosshair'],
  [".a { color: red; Cursor : url('a;b.png') 3 4, pointer !important; top: 0 }", "url('a;b.png') 3 4, pointer"],
  ['body{cursor:wait}', 'wait'],
  ['wait; color: red', ''],
  ['wait } body { display: none', ''],
  ['url("a.png', ''],
  [') wait (', ''],
])('the value of %j is %j', (text, value) => expect(normalizeCustomCursorCssValue(text)).toBe(value))

test.each([
  ["URL ( 'a b,c.png' ) 3.5 -4, pointer", [['a b,c.png', 4, 0]]],
  [
    'url(a\\).png), url("b\\".png") 1 2, auto',
    [
      ['a).png', 0, 0],
      ['b".png', 1, 2],
    ],
  ],
  ['url(), url("a.png" x), auto', []],
])('the images of %j', (text, images) => {
  expect(parseGameCursorCssImages(text).map(({ url, hotspot }) => [url, hotspot.x, hotspot.y])).toEqual(images)
})

const READY = { url: 'data:b', hotspot: { x: 1, y: 2 } }

test.each([
  ['url(a.png) 4 4, url(b.png) 8 8, auto', [undefined, READY], 'url("data:b") 1 2, auto'],
  ['url(a.png) 4 4, pointer', [], 'pointer'],
  ['url(a.png) 4 4', [], 'default'],
  ['url(a.png', [], ''],
])('%j with the images %j ready gives %j', (text, ready, value) => {
  expect(prepareCssCursorValue(text, ready, 'default')).toBe(value)
})
