/*
 * Checks the recolouring of single elements and of whole pages. The first tests send one style
 * value at a time through `transformElement` and compare it with a role of the campus-notes
 * palette. Later ones cover custom CSS, type, corners and shadows. The last renders small pages in
 * all recipes and measures the contrast between text and ground.
 */
import { contrastRatio, parseCssColor } from '@engine/base/css-color'
import { VISUAL_UI_DOCUMENT_VERSION, type VisualUIElement } from '@engine/types/visual-ui'
import { DEFAULT_VISUAL_UI_TEXT_COLOR } from '@engine/ui/visual-ui/styles/text-style'
import { expect, test } from 'vitest'
import { collectElementsById } from '../data/document-tools'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '../data/theme-recipes'
import { renderCanonicalThemeSemantics, transformElement } from './recolor-element'

const recipe = PERSONALIZATION_SHELL_THEME_RECIPES['campus-notes']
const { palette, typography, shape, elevation } = recipe

/**
 * A line has neither typography nor elevation, so what changes in its style comes from recolouring
 * alone, unless `fields` brings another type or a font.
 */
function recolor(fields: Partial<VisualUIElement>): VisualUIElement {
  return transformElement({ id: 'a', type: 'line', rect: { x: 0, y: 0, w: 1, h: 1 }, ...fields }, recipe)
}

// The key decides as much as the colour does: `#fff` becomes `text` under `color`, `subtle` under
// `background`, and stays as it is under `name`. Tokens that can't be parsed stay as written, and
// so do paths of pictures. A source alpha of .5 carries over to the palette's colour.
test.each([
  ['color', '#d03030', palette.danger],
  ['color', '#fff', palette.text],
  ['color', 'rgba(255, 255, 255, .5)', 'rgba(38,49,61,0.5)'],
  ['color', 'rgb(10 20 30) #12345 rgb(10%, 2%, 3%) transparent', 'rgb(10 20 30) #12345 rgb(10%, 2%, 3%) transparent'],
  ['fill', '#000000', palette.sunken],
  ['fill', 'rgba(227,166,75,0.2)', 'rgba(244,212,201,0.2)'],
  ['borderColor', 'rgba(255,255,255,0.3)', 'rgba(198,184,158,0.3)'],
  ['boxShadow', '0 2px 4px #00ff00', `0 2px 4px ${palette.sunken}`],
  ['backgroundImage', 'ui/bg#001.png', 'ui/bg#001.png'],
  ['background', "url('bg#001.png') #fff", `url('bg#001.png') ${palette.subtle}`],
  ['name', '#fff', '#fff'],
])('%s: %s becomes %s', (key, color, expected) => {
  expect(recolor({ style: { [key]: color } }).style?.[key]).toBe(expected)
})

// `#0e1420` has channels 14, 20 and 32. Its saturation of 0.39 makes it an accent, but the
// channels differ by 18, below the limit of 43, so without its tint it is a grey of 23 and becomes
// `surface`. In `#2e5a60` they differ by 50, so it stays an accent either way.
test.each([
  ['fill', '#0e1420', palette.accent, palette.surface],
  ['color', '#e8f1f0', palette.accentStrong, palette.text],
  ['color', '#2d1814', palette.danger, palette.onAccent],
  ['fill', '#2e5a60', palette.accent, palette.accent],
])('%s: %s becomes %s, or %s where tints are ignored', (key, color, tinted, plain) => {
  const line: VisualUIElement = { id: 'a', type: 'line', rect: { x: 0, y: 0, w: 1, h: 1 }, style: { [key]: color } }
  const colors = [recipe, { ...recipe, ignoresTints: true }].map((rules) => transformElement(line, rules).style?.[key])
  expect(colors).toEqual([tinted, plain])
})

/**
 * The address holds a semicolon, colours and a font declaration, none of which may be read as CSS
 * of the element.
 */
const PICTURE = `url("data:image/svg+xml;utf8,<svg fill='#fff' style='font-family: serif; color: #fff'/>")`

// The word `white` is no colour token and stays. A font dropped at the end of a block must leave
// its closing brace, and a semicolon inside quotes must not end the declaration. A custom property
// whose name merely ends in `font-family` is kept.
test.each([
  ['font-family: serif; color: white; color: #fff', `color: white; color: ${palette.text}`],
  ['&:hover { font-family: "a;b" } color: #fff;', `&:hover { } color: ${palette.text};`],
  ['--title-font-family: serif; opacity: 1', '--title-font-family: serif; opacity: 1'],
  [`background: #fff ${PICTURE}; top: 0`, `background: ${palette.subtle} ${PICTURE}; top: 0`],
])('the CSS %s', (css, expected) => {
  expect(recolor({ style: { customCss: css } }).style?.customCss).toBe(expected)
})

test('type, corners and shadows follow the recipe', () => {
  // 600 is the lowest weight that counts as a heading's, and a border width of 0 must stay 0.
  const style = { fontWeight: 600, letterSpacing: 9, radius: 9, borderWidth: 0, fill: '#000' }
  const button = recolor({
    type: 'button',
    style,
    children: [{ ...recolor({}), type: 'rect', style: { fill: '#000' } }],
  })
  expect(button.style).toMatchObject({
    fontFamily: typography.fontFamily,
    fontWeight: typography.headingWeight,
    letterSpacing: typography.letterSpacing,
    radius: shape.controlRadius,
    borderWidth: 0,
    customCss: expect.stringContaining(elevation.control),
  })
  expect(button.children?.[0]?.style?.customCss).toBe(`box-shadow: ${elevation.panel};`)
  // A weight given as a word is not mapped by number, and counts as set, so the body weight
  // doesn't replace it.
  expect(recolor({ type: 'text', style: { fontSize: 36, fontWeight: 'bold' } }).style).toMatchObject({
    fontFamily: typography.headingFontFamily,
    fontWeight: 'bold',
  })
})

/**
 * Both colours are too strong to pass for tinted greys. As fill and text they become `accent` and
 * `accentStrong`, which may lie too close together to read.
 */
const BLUE = '#1f4fd8'
const YELLOW = '#ffe14d'
/**
 * All parts have the same rectangle. A box with equal edges still counts as enclosing the text, so
 * it becomes its ground.
 */
const part = (id: string, type: string, style: object, more: Partial<VisualUIElement> = {}): VisualUIElement => ({
  id,
  type,
  rect: { x: 0, y: 0, w: 100, h: 40 },
  style: { ...style },
  ...more,
})

test.each([
  ['its own fill', [part('text', 'button', { fill: BLUE, color: YELLOW })]],
  ['its own fill, in the usual colour', [part('text', 'button', { fill: BLUE })]],
  ['a box below it', [part('box', 'rect', { fill: BLUE }), part('text', 'text', { color: YELLOW })]],
  [
    'the group around it',
    [part('box', 'group', { fill: BLUE }, { children: [part('text', 'text', { color: YELLOW })] })],
  ],
])('text that can be read on %s can be read in every theme', (_, elements) => {
  // Without `ignoresTints` the step that keeps text legible would not run.
  const contrasts = Object.values(PERSONALIZATION_SHELL_THEME_RECIPES).map((rules) => {
    const page = { version: VISUAL_UI_DOCUMENT_VERSION, canvas: { width: 1920, height: 1080 }, elements }
    const shown = collectElementsById(renderCanonicalThemeSemantics(page, { ...rules, ignoresTints: true }).elements)
    // Where there is no box, the button is its own ground.
    const [text, ground] = [shown.get('text'), shown.get('box') ?? shown.get('text')]
    const color = parseCssColor(String(text?.style?.color ?? DEFAULT_VISUAL_UI_TEXT_COLOR))
    const fill = parseCssColor(String(ground?.style?.fill))
    // A colour that can't be parsed counts as no contrast and fails the test.
    return color && fill ? contrastRatio(color, fill) : 0
  })
  expect(Math.min(...contrasts)).toBeGreaterThanOrEqual(3)
})
