/*
 * Pins the colour arithmetic to exact output strings. Single tokens go through the toggle and the
 * spring-book transform first; whole elements then go through `toggleElementPreset`, which finds
 * tokens in nested texts and leaves shadows alone.
 */
import { templateElement } from '@engine/testing/fixtures/templates'
import { expect, test } from 'vitest'
import { toggleElementPreset, toggleVisualUIColorToken, transformVisualUIColorTokenForSpringBook } from './colors'

// Toggling adds 255 - (max + min) to each channel: for 12, 16, 30 that is 213, which gives 225,
// 229, 243. Channels and alpha are clamped, an empty channel counts as 0, and a hex alpha of ff is
// dropped.
test.each([
  ['#FFF', '#000000'],
  ['#abcd', '#334455dd'],
  ['#0c101e80', '#e1e5f380'],
  ['#000000ff', '#ffffff'],
  ['rgba(12, 16, 30, 0.45)', 'rgba(225,229,243,0.45)'],
  ['rgb(300,-5,20)', 'rgb(255,0,20)'],
  ['RGBA(1,2,3)', 'rgb(252,253,254)'],
  ['rgb(1,2,3,.12345)', 'rgba(252,253,254,0.123)'],
  ['rgba(,0,1e0,7)', 'rgba(254,254,255,1)'],
])('the light toggle turns %s into %s', (token, expected) => {
  expect(toggleVisualUIColorToken(token)).toBe(expected)
})

test.each([
  '#12345',
  'rgb(100%,0%,0%)',
  'rgb(1 2 3)',
  'rgb(1,2,3,4,5)',
  'rgb(0x10,2,3)',
  'rgb(1e999,2,3)',
  'transparent',
])('%s stays as written', (token) => expect(toggleVisualUIColorToken(token)).toBe(token))

test('toggling twice gives the colour back, in every sector of hue', () => {
  const tokens = ['#c8641e', '#64c81e', '#1ec864', '#1e64c8', '#641ec8', '#c81e64']
  expect(tokens.map(toggleVisualUIColorToken).map(toggleVisualUIColorToken)).toEqual(tokens)
})

// Lightness becomes 0.92 - 0.76 × lightness, so white lands on 0.16, or 41 (#29) in each channel.
// On the way back #fafaff is lighter than the paper and clamps to black; the last row shows what
// rounding costs.
test.each([
  ['#000', 'to-spring-book', '#ebebeb'],
  ['#fff', 'to-spring-book', '#292929'],
  ['rgba(255,0,0,.5)', 'to-spring-book', 'rgba(20,196,255,0.5)'],
  ['#7fd4c8', 'to-spring-book', '#9e4135'],
  ['rgba(7, 16, 24, 0.96)', 'to-spring-book', 'rgba(240,231,205,0.96)'],
  ['#ebebeb', 'to-dark', '#000000'],
  ['#292929', 'to-dark', '#ffffff'],
  ['#fafaff', 'to-dark', '#000000'],
  ['#001122', 'to-dark', '#ffffff'],
  ['rgb(20,196,255)', 'to-dark', 'rgb(255,1,1)'],
] as const)('%s %s is %s', (token, direction, expected) => {
  expect(transformVisualUIColorTokenForSpringBook(token, direction)).toBe(expected)
})

// A property name has to end in "shadow" to be spared, so `--shadow-tint` changes.
test.each([
  [
    'box-shadow: 0 0 2px #fff, 0 0 4px #fff; border: 1px solid #fff',
    'box-shadow: 0 0 2px #fff, 0 0 4px #fff; border: 1px solid #000000',
  ],
  [
    'filter: Drop-Shadow(0 0 2px rgba(0,0,0,.5)); color: #fff',
    'filter: Drop-Shadow(0 0 2px rgba(0,0,0,.5)); color: #000000',
  ],
  ['--card-Shadow : #fff; &:hover { color: #fff }', '--card-Shadow : #fff; &:hover { color: #000000 }'],
  ['text-shadow: none; --shadow-tint: #fff', 'text-shadow: none; --shadow-tint: #000000'],
])('custom CSS keeps only its shadows: %s', (customCss, expected) => {
  expect(toggleElementPreset(templateElement('rect', { style: { customCss } })).style).toEqual({ customCss: expected })
})

test('only texts under colour keys change, in the children too', () => {
  const kept = {
    text: 'Ticket #fff',
    fillImageMode: '#fff',
    menuShadowColor: '#fff',
    textShadows: [{ color: '#fff' }],
    opacity: 50,
  }
  // The key nearest to the text may be `0` or `value`; a colour key further up the path is enough.
  const colored = (color: string) => ({
    thumbFill: color,
    colors: [color],
    textFill: { stops: [{ value: color }] },
    frameDecoration: { borderTop: `1px solid ${color}` },
  })
  const tree = (color: string) =>
    templateElement('group', {
      name: '#fff',
      children: [templateElement('text', { props: { ...kept, ...colored(color) } })],
    })
  expect(toggleElementPreset(tree('#fff'))).toEqual(tree('#000000'))
})
