/*
 * Compiles small marked-up lines and checks the result against a real DOM: which glyphs there are,
 * where segments begin and end, and where controls sit. Some cases also compare the animated form
 * with the completed one, or make sure that typed text creates no elements or handlers.
 */
import { expect, test } from 'vitest'
import { compileCompletedDialogueFragment } from './completed-fragment'
import { dialogueContentParser } from './markup'
import { compileDialogueRevealProgram } from './reveal-program'

const compile = (text: string) => compileDialogueRevealProgram(dialogueContentParser.parse(text))
const textsOf = (root: ParentNode, selector: string) =>
  Array.from(root.querySelectorAll(selector), (element) => element.textContent)

// Even an empty text has one segment, and a wait at the very end opens another, empty one. A plain
// space is no glyph, but one on a background is. A ruby counts as a single glyph whose text
// includes its reading.
test.each([
  ['', [], [[0, 0]]],
  ['a b[br]你', ['a', 'b', '你'], [[0, 3]]],
  ['[bg=red][b]a b[/b][/bg]', ['a', ' ', 'b'], [[0, 3]]],
  ['[rt=かん]漢[/rt]字', ['漢かん', '字'], [[0, 2]]],
  [
    'a[wait]',
    ['a'],
    [
      [0, 1],
      [1, 1],
    ],
  ],
])('the glyphs and segments of "%s"', (text, glyphs, segments) => {
  const program = compile(text)
  expect(program.glyphTexts).toEqual(glyphs)
  expect(program.segments.map((segment) => [segment.startGlyphIndex, segment.endGlyphIndex])).toEqual(segments)
})

// The wait and the expression share glyph index 1, but the wait closes segment 0 and the
// expression already belongs to segment 1. A wait without a time is read as -1.
test('controls are pinned to their glyphs, and an element around a wait lies in both segments', () => {
  const { controls, fragment } = compile('[b]a[camera=k][wait=20][expression=sad]b[/b][wait]')
  expect(controls).toEqual([
    { glyphIndex: 1, segmentIndex: 0, control: { type: 'camera', key: 'k' } },
    { glyphIndex: 1, segmentIndex: 0, control: { type: 'wait', waitTime: 20 } },
    { glyphIndex: 1, segmentIndex: 1, control: { type: 'expression', expressionName: 'sad' } },
    { glyphIndex: 2, segmentIndex: 1, control: { type: 'wait', waitTime: -1 } },
  ])
  expect(textsOf(fragment, '.typewriter-segment > b')).toEqual(['a', 'b'])
})

test('both forms of a text have the same words and the same shaking glyphs', () => {
  const text = 'Oh, [shake=007]no 不[rt=x]y[/rt][/shake][wait=5][expression=sad]'
  // The completed form is built by another compiler, so both run through the same expectations.
  for (const fragment of [compile(text).fragment, compileCompletedDialogueFragment(text)]) {
    expect(fragment.textContent).toBe('Oh, no 不yx')
    expect(textsOf(fragment, '.typewriter-word')).toEqual(['Oh,', 'no'])
    const shaking = '[data-dialogue-inline-motion-glyph][data-dialogue-inline-motion-iterations="7"]'
    expect(textsOf(fragment, shaking)).toEqual(['n', 'o', '不', 'yx'])
  }
})

test('a control inside a ruby neither acts nor shows', () => {
  // The ruby is one glyph, so its inner tags are taken out instead of being recorded as controls.
  const { glyphTexts, controls } = compile('[rt=かんじ]漢[wait=5][expression=sad][camera=near]字[/rt]')
  expect([glyphTexts, controls]).toEqual([['漢字かんじ'], []])
})

// The rows place angle brackets and quotes in bare text, in tag values, in controls, and in values
// that are themselves split by a control.
test.each([
  '<img src=x onerror=alert(1)>',
  '[rt=<img src=x>]a[/rt]',
  '[link=a[wait=1]" onclick="x]a[/link]',
  '[expression=<img>][camera=a,"><img>]',
  '[c=[voice=]red" onclick="x]a',
])('typed text brings no HTML of its own: %s', (text) => {
  expect(compile(text).fragment.querySelector('img, [onclick], [onerror]')).toBeNull()
})
