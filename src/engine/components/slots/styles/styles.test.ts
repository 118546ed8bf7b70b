import { deepMerge } from '@engine/base/records'
import {
  DEFAULT_CHOICE_V2_CONFIG,
  DEFAULT_DIALOGUE_BOX_V2_CONFIG,
  DEFAULT_INPUT_BOX_V2_CONFIG,
} from '@engine/ui/built-in/default-styles'
import { parseTextShadow } from '@engine/ui/text/text-shadow'
import { expect, test } from 'vitest'
import { DEFAULT_CHOICE_CONFIG, DEFAULT_DIALOGUE_BOX_CONFIG, DEFAULT_INPUT_BOX_CONFIG } from './default-configs'
import { dialogueV1ToV2, dialogueV2ToV1 } from './dialogue-style'
import { choiceV1ToV2, inputBoxV1ToV2, parseChoiceSpacing } from './prompt-styles'
import { collectLeftoverCss, parseLetterSpacing } from './text-styles'

test('the default styles lose nothing in the flat form', () => {
  expect(dialogueV1ToV2(DEFAULT_DIALOGUE_BOX_CONFIG)).toEqual(DEFAULT_DIALOGUE_BOX_V2_CONFIG)
  expect(choiceV1ToV2(DEFAULT_CHOICE_CONFIG)).toEqual(DEFAULT_CHOICE_V2_CONFIG)
  expect(inputBoxV1ToV2(DEFAULT_INPUT_BOX_CONFIG)).toEqual(DEFAULT_INPUT_BOX_V2_CONFIG)
})

test('an authored dialogue style converts, and survives the way back', () => {
  const style = dialogueV1ToV2({
    text_speed: 0,
    styles: {
      name_card: { text_styles: { fontFamily: 'brush', fontWeight: 'bold', fontStyle: 'oblique' } },
      dialogue: {
        box_size: '( 80% , 100% - 20px )',
        box_position: 'nonsense',
        text_styles: { fontFamily: 'serif', fontSize: 30, letterSpacing: '0.1em', textAlign: 'center', marginTop: 40 },
        background: { image: { uri: 'box.png', repeat: 'repeat-x' } },
        wait_cursor_placement: 'text-end',
        wait_cursor: { icon: { uri: ' next.png ' }, offset: '(-4px, 2px)' },
        speaker_portrait: { visible: true, size: -1, placement: 'right' },
      },
    },
  })
  const { layout } = DEFAULT_DIALOGUE_BOX_V2_CONFIG
  expect(style).toMatchObject({
    layout: {
      box: { size: ['80%', '100%-20px'], position: layout.box.position },
      text_padding: { ...layout.text_padding, top: 40 },
      wait_cursor: { placement: 'text-end', offset: ['-4px', '2px'] },
      speaker_portrait: { ...layout.speaker_portrait, visible: true, placement: 'right' },
    },
    appearance: {
      box: { background: { image: { asset_id: 'box.png', size: ['100%', '100%'], repeat: 'repeat-x' } } },
      text: { font_size: 30, letter_spacing: 3, text_align: 'center' },
      name_card: { text: { font_weight: 700, font_style: 'oblique' } },
      wait_cursor: { source: 'image', icon_asset_id: 'next.png' },
    },
    behavior: { text: { char_interval: 0 } },
  })
  expect(dialogueV1ToV2(dialogueV2ToV1(style))).toEqual(style)
})

test.each([
  ['null', 'legacy'],
  ['[]', 'legacy'],
  ['{"icon":{"uri":"  "}}', 'builtin'],
])('the wait cursor %s is drawn as %s', (json, source) => {
  const { appearance } = dialogueV1ToV2({ styles: { dialogue: { wait_cursor: JSON.parse(json) } } })
  expect(appearance.wait_cursor).toMatchObject({ source, icon_asset_id: '' })
})

test("disabled options take a game's own background unless they are given one", () => {
  const own = deepMerge(DEFAULT_CHOICE_CONFIG, { choice_background: { css: 'background: red;' } })
  expect(choiceV1ToV2(own).appearance.states.disabled.background).toEqual({ css: 'background: red;' })
  expect(choiceV1ToV2({ ...own, invalid_choice_background: {} }).appearance.states.disabled.background).toEqual({})
})

test.each([
  [3, 3],
  [' -1.5 ', -1.5],
  ['2px', 2],
  ['.5EM', 10],
  ...['1e2', '2 px', '+2px', '2rem', '', null, Infinity].map((value) => [value, 9]),
])('letter spacing %j is %d', (value, pixels) => expect(parseLetterSpacing(value, 20, 9)).toBe(pixels))

test.each([
  [0, 0],
  ['12px', 12],
  ['3%', '3%'],
  ['wide', 9],
])('choice spacing %j is %j', (value, spacing) => expect(parseChoiceSpacing(value, 9)).toBe(spacing))

test('text style keys without a field become CSS; custom properties stay as written', () => {
  expect(collectLeftoverCss({ fontSize: 28, margin: 0, whiteSpace: undefined })).toBeUndefined()
  expect(collectLeftoverCss({ borderRadius: 8, '--nameGlow': 'red' })).toBe('border-radius: 8px; --nameGlow: red;')
})

test.each([
  [
    '1px -2px 4px rgba(0, 0, 0, 0.5), red 0 .5px',
    [
      [1, -2, 4, 'rgba(0, 0, 0, 0.5)'],
      [0, 0.5, 0, 'red'],
    ],
  ],
  ['1em 1em red, 2px 2px', [[2, 2, 0, 'currentColor']]],
  ['none', []],
  [null, []],
])('the text shadow %j', (css, shadows) => expect(parseTextShadow(css).map(Object.values)).toEqual(shadows))
