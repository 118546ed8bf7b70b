// The cards that ask or tell something in the middle of the game. A card's template has its size, or the letters would be
// stretched.
import { buttonPart, element, FADE, LARGE, NORMAL, part, screen, template, textPart } from './elements.mjs'

/**
 * @import { VisualUIAnimation, VisualUIDocument, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
 * @import { Box, Look, Size } from './elements.mjs'
 */

/** @type {(size: Size) => Box} */
const centred = ([w, h]) => [(1920 - w) / 2, (1080 - h) / 2, w, h]

/** @type {VisualUIAnimation} */
const CARD_MOTION = { ...FADE, enter: { preset: 'rise', durationMs: 260, delayMs: 0 } }

const MESSAGE = /** @type {Size} */ ([1120, 560])

/** @type {(look: Look) => VisualUIDocument} */
export function message(look) {
  const [w, h] = MESSAGE
  const answer = h - 152
  return screen('消息', [
    ...look.veil,
    element('message', 'message-box', centred(MESSAGE), {
      style: { fontFamily: look.font, fontSize: NORMAL, color: look.text, ...(look.dialog ?? look.card) },
      animation: CARD_MOTION,
      props: { mode: 'alert', title: '提示', tone: 'info', dismissible: true, toneColors: look.tones },
      children: [
        template('message-content', 7, MESSAGE, {
          'message-title': textPart(look, [64, 48, w - 240, 88], '{{message.title}}', {
            fontSize: LARGE,
            fontWeight: 700,
          }),
          'message-close': buttonPart(look, [w - 140, 44, 96, 96], '×', { fontSize: LARGE }),
          'message-message': textPart(look, [64, 168, w - 128, 100], '{{message.message}}', { fontSize: 42 }),
          'message-description': textPart(look, [64, 276, w - 128, 96], '{{message.description}}', {
            fontSize: 34,
            color: look.muted,
          }),
          'message-cancel': buttonPart(look, [w - 664, answer, 288, 104], '{{message.cancel}}'),
          'message-confirm': buttonPart(look, [w - 352, answer, 288, 104], '{{message.confirm}}', look.mainButton),
        }),
      ],
    }),
  ])
}

const QUESTION = /** @type {Size} */ ([1160, 640])

/** @type {(look: Look) => VisualUIDocument} */
export function question(look) {
  const [w, h] = QUESTION
  return screen('提问', [
    ...look.veil,
    element('question', 'input-dialog', centred(QUESTION), {
      style: { fontFamily: look.font, fontSize: NORMAL, color: look.text, ...(look.dialog ?? look.card) },
      animation: CARD_MOTION,
      props: { accentColor: look.accent, showLabel: true, required: true },
      children: [
        template('input-content', 10, QUESTION, {
          'input-title': textPart(look, [64, 44, w - 128, 88], '{{input.title}}', {
            fontSize: LARGE,
            fontWeight: 700,
            textAlign: 'center',
          }),
          'input-description': textPart(look, [64, 144, w - 128, 72], '{{input.description}}', {
            fontSize: NORMAL,
            textAlign: 'center',
            color: look.muted,
          }),
          'input-field-surface': part([64, 252, w - 128, 120], 'rect', look.field),
          'input-label': textPart(look, [92, 252, 236, 120], '{{input.label}}', { fontSize: 34, color: look.muted }),
          'input-control': part([328, 252, w - 392, 120], 'rect', {
            fontFamily: look.font,
            fontSize: 46,
            color: look.text,
            fill: 'transparent',
          }),
          'input-counter': textPart(look, [w - 364, 384, 300, 52], '{{input.counter}}', {
            textAlign: 'right',
            color: look.muted,
          }),
          'input-error': textPart(look, [64, 384, w - 440, 52], '{{input.error}}', { color: look.tones.danger }),
          'input-cancel': buttonPart(look, [64, h - 160, 340, 108], '{{input.cancel}}'),
          'input-confirm': buttonPart(look, [w - 404, h - 160, 340, 108], '{{input.confirm}}', look.mainButton),
        }),
      ],
    }),
  ])
}

const OPTION = /** @type {Size} */ ([1120, 116])

/** @type {(look: Look & { option: { style: VisualUIStyle, props: VisualUIProps, textProps: VisualUIProps } }, top?: number) => VisualUIDocument} */
export function choice(look, top = 160) {
  const [w, h] = OPTION
  const x = (1920 - w) / 2
  const y = top + 140
  const ofList = { choiceListId: 'options' }
  return screen(
    '选项',
    [
      element('options', 'choice-list', [x - 4, top, w + 8, 560], {
        style: { fill: 'transparent', borderColor: 'transparent', borderWidth: 0 },
        animation: CARD_MOTION,
        props: { choiceTemplateSchema: 'qev.visual-ui.choice/v1', direction: 'vertical', gap: 24 },
      }),
      element('option', 'choice-item', [x, y, w, h], {
        style: look.option.style,
        props: { ...ofList, focusColor: look.accent, ...look.option.props },
      }),
      element('option-text', 'choice-text', [x + 48, y, w - 96, h], {
        style: { fontFamily: look.font, fontSize: 42, color: look.text, textAlign: 'center' },
        props: { ...ofList, lineHeight: 1.3, ...look.option.textProps },
      }),
    ],
    { transition: undefined },
  )
}
