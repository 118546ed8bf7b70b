/*
 * Checks the compiler through its public functions: what CSS comes out, which parts are refused,
 * and which results are shared between calls. The tables compare whole output strings, so spacing
 * and order count too. The cache tests compare object identity, since equal text would not show
 * whether a report was remembered or written again.
 */
import { expect, test } from 'vitest'
import { COMPILE_CACHE_LIMIT, compileVisualUICustomCss, compileVisualUICustomCssReportForScope } from './compile'

const compile = (css: string, lengthScale?: number) => compileVisualUICustomCssReportForScope('S', css, { lengthScale })

// Each row holds the source, the expected CSS and the refused parts as code plus text. Bare
// declarations come out first even when written last. A stray `}` at the top level costs all that
// follows, while an open `calc(` inside a block costs only its own declaration.
test.each([
  ['', '', []],
  ['a { top: 0 } color: red', 'S { color: red; }\nS a { top: 0; }', []],
  ['&:hover, .label,, & > & { top: 0 }', 'S:hover, S .label, S > S { top: 0; }', []],
  ['{ top: 0 } :is(a, b) {}', 'S { top: 0; }\nS :is(a, b) {  }', []],
  ['a { top: 0 } /* unfinished', 'S a { top: 0; }', []],
  ['a { top: 0/* } */1 } left: 0 /* unfinished', 'S { left: 0; }\nS a { top: 0/**/1; }', []],
  ['a { top: 0 } } b { top: 0 }', 'S a { top: 0; }', ['malformed } b { top: 0 }']],
  ['top: 0; content: "open', 'S { top: 0; }', ['malformed content: "open']],
  ['a { left: 0; top: calc(1 } b { top: 0 }', 'S a { left: 0; }\nS b { top: 0; }', ['malformed top: calc(1']],
  ['a { content: "x\n; top: 0 }', 'S a { top: 0; }', ['malformed content: "x']],
  ['@media (min-width: 1px) { a { top: 0 } }', '', ['unsupported-at-rule @media (min-width: 1px)']],
  ['@import "a.css"; top: 0', 'S { top: 0; }', ['unsupported-at-rule @import "a.css"']],
  ['@keyframes a b {}', '', ['unsupported-at-rule @keyframes a b']],
  ['@keyframes a { to { top: 0 } ) }', '', ['malformed @keyframes a { to { top: 0 } ) }']],
  ['a { b { top: 0 } }', '', ['nested-rule a { b { top: 0 } }']],
  [
    'BODY a, .body, [a=body], &:is(:root) { top: 0 }',
    'S .body, S [a=body] { top: 0; }',
    ['global-selector BODY a', 'global-selector &:is(:root)'],
  ],
])('%j', (css, expected, refused) => {
  const report = compile(css)
  expect(report.css).toBe(expected)
  // Cutting the source at the reported offsets checks `start` and `end` along with the code.
  expect(report.issues.map(({ code, start, end }) => `${code} ${css.slice(start, end)}`)).toEqual(refused)
})

// The refused rows include disguised addresses: `\75` is an escaped `u`, `\9` a tab inside the
// scheme, and a backslash counts as a slash.
test.each([
  ['url(ui/a.png)', true],
  ['url("#mask")', true],
  ['url(data:image/png;base64,AA==)', true],
  ['url("blob:a")', true],
  ['url(https://example.com/a.png)', false],
  ['url(https://example.com/\0)', false],
  [String.raw`\75rl("//example.com/a.png")`, false],
  [String.raw`url(" ht\9 tps://example.com")`, false],
  [String.raw`url("\\/example.com")`, false],
  ['url("data:text/html,a")', false],
  ['-webkit-image-set("a.png" 1x)', false],
])('%j is kept: %s', (value, isKept) => {
  // The trailing `top: 0` shows that a refusal drops one declaration and leaves its neighbour.
  const { css, issues } = compile(`background: ${value}; top: 0`)
  expect(css).toBe(isKept ? `S { background: ${value}; top: 0; }` : 'S { top: 0; }')
  expect(issues.map(({ code }) => code)).toEqual(isKept ? [] : ['external-resource'])
})

test('only the names in an animation are rewritten', () => {
  expect(
    compile('Animation: spin 2s steps(2, end) infinite, "a b" !important; animation-name: linear, inherit').css,
  ).toBe(
    'S { Animation: vui-custom-spin 2s steps(2, end) infinite, vui-custom-a_20_b !important; ' +
      'animation-name: vui-custom-linear, inherit; }',
  )
})

// The id itself contains `1px`, which must stay as it is while the declared length doubles. A
// scale of NaN counts as 1 and leaves even the spelling `1PX` alone.
test('lengths are scaled, but not the scope', () => {
  expect(compileVisualUICustomCss('a" 1px', 'top: 1px', { lengthScale: 2 })).toBe(
    String.raw`[data-visual-ui-id="a\22  1px"] .vui-css { top: 2px; }`,
  )
  expect(compile('top: 1PX', Number.NaN).css).toBe('S { top: 1PX; }')
})

// Two reports plus one per cell exceed the limit. The loop asks for scale 1 in every round, which
// keeps that report recent, so the one for scale 2 is the first to be dropped.
test('a text is parsed once for all scopes and scales, and recent reports are remembered', () => {
  const [used, unused] = [compile('left: 7px'), compile('left: 7px', 2)]
  for (let cell = 0; cell < COMPILE_CACHE_LIMIT; cell++) {
    compileVisualUICustomCss(`cell-${cell}`, 'left: 7px')
    compile('left: 7px')
  }
  expect(compile('left: 7px')).toBe(used)
  expect(compile('left: 7px', 2)).not.toBe(unused)
  // Each parse makes its own list of issues. A spy would miss a module that an earlier test file has loaded.
  expect(compile('left: 7px', 2).issues).toBe(used.issues)
  // Another text gets its own parse, hence another list, although both are empty.
  expect(compile('left: 8px').issues).not.toBe(used.issues)
})

// One report of just over 3,000,000 characters fits the budget of 4,000,000, but two do not.
// Opening page 2 therefore drops the report of page 1, which is then written anew.
test('an embedded picture is not kept for every page that has shown it', () => {
  const picture = `background: url(data:image/png;base64,${'A'.repeat(3_000_000)})`
  const openPage = (page: number) => compileVisualUICustomCssReportForScope(`page-${page}`, picture)
  const first = openPage(1)
  expect(openPage(1)).toBe(first)
  openPage(2)
  expect(openPage(1)).not.toBe(first)
})
