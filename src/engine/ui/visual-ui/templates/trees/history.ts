/*
 * Holds the default tree of one line in the dialogue history: number, speaker, text and a replay
 * button.
 */
import { buttonPart, part, textPart } from './part'
import { mutedStyle, surfaceStyle, TEMPLATE_TEAL, titleStyle } from './shared-styles'

/**
 * The texts end at x 634 and the button starts at 656, so long lines do not run under it. The
 * button is a 42 px square whose large radius makes it a circle, centred in the 112 px height.
 */
export const HISTORY_ITEM_TREE = [
  part('rect', '条目背景', 'surface', [0, 0, 720, 112], surfaceStyle),
  textPart('记录序号', 'history-index', [14, 39, 52, 28], '{{entry.index}}', { ...mutedStyle, textAlign: 'center' }),
  textPart('说话人', 'history-speaker', [86, 16, 548, 22], '{{entry.speaker}}', {
    ...mutedStyle,
    color: TEMPLATE_TEAL,
    fontWeight: 700,
  }),
  textPart('对话内容', 'history-text', [86, 43, 548, 52], '{{entry.text}}', { ...titleStyle, fontSize: 17 }),
  buttonPart('语音重播', 'history-voice', [656, 35, 42, 42], '▶', {
    ...surfaceStyle,
    radius: 999,
    fontSize: 16,
    color: TEMPLATE_TEAL,
  }),
]
