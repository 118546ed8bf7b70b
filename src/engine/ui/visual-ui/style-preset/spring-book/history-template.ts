/*
 * Builds one row of the history list as a group of 1376 by 130, whose children sit at fixed
 * offsets inside it. The words are placeholders such as {{entry.speaker}}, and templateRole tags
 * the parts that stand for something in an entry, so the thin divider goes without a role.
 * Children are listed from the ground up: the transparent surface comes first and the texts and
 * the voice button follow.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import { button, rect, templateGroup, templateRole, text } from './elements'
import { LATIN_SERIF, PAPER_SERIF } from './fonts'

/** An entry of the history: one row, ruled below. */
export function springBookHistoryTemplate(): VisualUIElement {
  // The columns meet without overlap: index 34 to 194, flower 194 to 242, speaker 242 to 398,
  // divider at 398, text 442 to 1112, button 1154 to 1348. Widening one means moving those to its
  // right. The divider is centred by hand, 48 + 34 / 2 = 65, half of the row height.
  return templateGroup('spring-book-history-item-template', '春日书简 · 历史条目模板', 'history-item', 1376, 130, [
    templateRole(
      rect('spring-history-surface', '条目底板', [0, 0, 1376, 130], {
        fill: 'transparent',
        borderColor: 'rgba(119,141,162,.32)',
        borderWidth: 0,
        radius: 8,
        customCss: 'border-bottom: 1px solid rgba(119,141,162,.32);',
      }),
      'surface',
    ),
    templateRole(
      text('spring-history-index', '记录时间', '{{entry.index}}', [34, 0, 160, 130], {
        fontSize: 24,
        color: '#778da2',
        fontFamily: LATIN_SERIF,
        letterSpacing: 1,
        textAlign: 'left',
      }),
      'history-index',
    ),
    templateRole(
      text('spring-history-flower', '记录花标', '✿', [194, 0, 48, 130], {
        fontSize: 18,
        color: '#c4b8a7',
        textAlign: 'center',
      }),
      'history-marker',
    ),
    templateRole(
      text('spring-history-speaker', '说话人', '{{entry.speaker}}', [242, 0, 156, 130], {
        fontSize: 28,
        color: '#46494a',
        fontFamily: PAPER_SERIF,
        letterSpacing: 4,
        textAlign: 'left',
      }),
      'history-speaker',
    ),
    rect('spring-history-divider', '说话人分隔线', [398, 48, 1, 34], { fill: 'rgba(119,141,162,.52)' }),
    templateRole(
      text('spring-history-text', '历史正文', '{{entry.text}}', [442, 0, 670, 130], {
        fontSize: 25,
        color: '#46494a',
        fontFamily: PAPER_SERIF,
        letterSpacing: 2,
        textAlign: 'left',
        customCss: 'line-height: 1.7; overflow: hidden; text-overflow: ellipsis; white-space: nowrap;',
      }),
      'history-text',
    ),
    templateRole(
      button('spring-history-voice', '语音重播', '语音重放', [1154, 38, 194, 54], {
        fontSize: 20,
        color: '#778da2',
        fill: 'rgba(249,246,239,.48)',
        borderColor: '#778da2',
        borderWidth: 1,
        radius: 8,
        fontFamily: PAPER_SERIF,
        letterSpacing: 2,
      }),
      'history-voice',
    ),
  ])
}
