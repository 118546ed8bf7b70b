/*
 * Tests the classic theme on single elements built from templates. A table pins which CSS
 * declarations vanish and which text stays exactly as written. A second test checks that a tree
 * without gradients comes back equal.
 */
import { templateElement } from '@engine/testing/fixtures/templates'
import { expect, test } from 'vitest'
import { applyClassicShellThemeToElement } from './classic'

/**
 * The semicolon inside the string would break any code that cuts declarations at each `;`.
 */
const PICTURE = 'url("data:image/svg+xml;utf8,<svg/>")'

// An `undefined` second entry means unchanged output, because `expected` defaults to `css`. In the
// last row the gradient names stand only in a string and a comment.
test.each([
  ['color: red; background: linear-gradient(red, blue); border: 0', 'color: red;  border: 0'],
  [
    '& a { color: red; background : RADIAL-gradient(red, blue) } & b { color: red }',
    '& a { color: red; } & b { color: red }',
  ],
  ['background: repeating-conic-gradient(red 0 5%, blue 0 10%)', ''],
  [`background: ${PICTURE}, linear-gradient(red, blue); color: red`, ' color: red'],
  [`mask: ${PICTURE}; background: linear-gradient(red, blue);`, `mask: ${PICTURE}; `],
  ['&:hover { --wash: linear-gradient(red, blue); }', '&:hover {  }'],
  [`background: ${PICTURE}; content: "linear-gradient("; /* a linear-gradient() */`, undefined],
])('gradients go from "%s"', (css, expected = css) => {
  const { style } = applyClassicShellThemeToElement(templateElement('rect', { style: { customCss: css } }))
  expect(style?.customCss).toBe(expected)
})

test('whatever has no gradient and no frame stays as it is', () => {
  const element = templateElement('group', {
    style: { fill: '#123456' },
    props: { text: 'Hello' },
    children: [templateElement('text', { style: {} })],
  })
  // `toStrictEqual` also rejects added keys that hold `undefined`.
  expect(applyClassicShellThemeToElement(element)).toStrictEqual(element)
  const framed = templateElement('input', { props: { linearGradient: { enabled: true } } })
  expect(applyClassicShellThemeToElement(framed).props).toMatchObject({ linearGradient: { enabled: false } })
})
