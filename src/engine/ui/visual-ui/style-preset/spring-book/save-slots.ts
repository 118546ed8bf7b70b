// The cards of the save grid. Stored pages get them too, so the parser of screen documents loads this file.
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { image, rect, templateGroup, templateRole, text } from './elements'
import { LATIN_SERIF, PAPER_SERIF } from './fonts'

export const SAVE_SLOT_ID = 'spring-book-save-slot-template'
/**
 * The constant assertion makes this a tuple of two numbers, which TypeScript needs to spread it
 * into the width and height parameters. The surfaces and the empty card's drawing repeat 559 and
 * 293 as literals and must follow a change here.
 */
export const SAVE_SLOT_CANVAS = [559, 293] as const

/**
 * Shared by filled and empty cards, so a slot keeps the same paper when it is first saved to.
 */
const SURFACE_STYLE: VisualUIStyle = {
  fill: 'rgba(250,247,240,.34)',
  borderColor: 'rgba(127,119,105,.3)',
  borderWidth: 1,
  radius: 14,
}
/**
 * The empty card spreads this and overrides the colour alone, so that its number is paler at the
 * same size.
 */
const INDEX_STYLE: VisualUIStyle = { fontSize: 47, color: '#3f4243', fontFamily: LATIN_SERIF, letterSpacing: 1 }
const FLOWER_STYLE: VisualUIStyle = { fontSize: 15, color: '#c9b69b' }
/**
 * The gradient draws dashes of 3 pixels with gaps of 3, along a rect just 1 pixel high.
 */
const RULE_STYLE: VisualUIStyle = {
  fill: 'rgba(130,120,104,.32)',
  customCss: 'background: repeating-linear-gradient(90deg, rgba(130,120,104,.35) 0 3px, transparent 3px 6px);',
}
const DETAIL_STYLE: VisualUIStyle = { fontSize: 17, color: '#8c8a84', fontFamily: LATIN_SERIF }
/**
 * Paler than the details of a filled card and slightly spaced, for text that merely holds the
 * place of a date or a duration.
 */
const PLACEHOLDER_STYLE: VisualUIStyle = { fontSize: 17, color: '#aaa8a2', fontFamily: LATIN_SERIF, letterSpacing: 1 }

/**
 * The template of a slot that holds a save. The picture spans x 18 to 254, and the column of texts
 * starts at 284 and ends at 534, which leaves 25 to the card's edge. The calendar and clock glyphs
 * are part of the same strings as the placeholders, so they share their style and move with them.
 */
export function springBookSaveSlotTemplate(): VisualUIElement {
  return templateGroup(SAVE_SLOT_ID, '春日书简 · 已有存档模板', 'save-slot', ...SAVE_SLOT_CANVAS, [
    templateRole(rect('spring-save-surface', '格子纸面', [0, 0, 559, 293], SURFACE_STYLE), 'surface'),
    templateRole(
      image('spring-save-image', '存档截图', '{{slot.image}}', [18, 18, 236, 248], { radius: 12, opacity: 100 }),
      'slot-image',
    ),
    templateRole(
      text('spring-save-index', '槽位编号', '{{slot.index}}', [284, 22, 100, 52], INDEX_STYLE),
      'slot-index',
    ),
    text('spring-save-flower', '槽位花标', '✿', [294, 72, 32, 24], FLOWER_STYLE),
    templateRole(
      text('spring-save-text', '存档文本', '{{slot.text}}', [284, 101, 250, 34], {
        fontSize: 22,
        color: '#4a4946',
        fontFamily: PAPER_SERIF,
        letterSpacing: 2,
      }),
      'slot-text',
    ),
    rect('spring-save-rule', '存档虚线', [284, 147, 250, 1], RULE_STYLE),
    templateRole(
      text('spring-save-time', '存档时间', '▦  {{slot.time}}', [284, 182, 250, 28], DETAIL_STYLE),
      'slot-time',
    ),
    templateRole(
      text('spring-save-duration', '游戏时长', '◷  {{slot.duration}}', [284, 220, 250, 28], DETAIL_STYLE),
      'slot-duration',
    ),
  ])
}

/**
 * Repeats the places of the index, flower and rule from the filled card, so a grid that mixes both
 * kinds stays aligned. Only the index is filled from the slot; date and duration are fixed dashes.
 * The folder is joined with a slash, so 'ui/presets/spring-book' gives
 * 'ui/presets/spring-book/empty-save-card-decor.svg'. The drawing covers the whole card and
 * therefore comes after the surface and before the texts.
 */
export function springBookEmptySaveSlotTemplate(assetFolder: string): VisualUIElement {
  return templateGroup(
    'spring-book-empty-save-slot-template',
    '春日书简 · 空存档模板',
    'save-empty-slot',
    ...SAVE_SLOT_CANVAS,
    [
      templateRole(rect('spring-empty-save-surface', '空档纸面', [0, 0, 559, 293], SURFACE_STYLE), 'surface'),
      templateRole(
        image(
          'spring-empty-save-decoration',
          '空档花印与植物线稿',
          `${assetFolder}/empty-save-card-decor.svg`,
          [0, 0, 559, 293],
          { opacity: 100 },
        ),
        'slot-empty-decoration',
      ),
      templateRole(
        text('spring-empty-save-index', '空档槽位编号', '{{slot.index}}', [284, 22, 100, 52], {
          ...INDEX_STYLE,
          color: 'rgba(143,141,135,.48)',
        }),
        'slot-index',
      ),
      text('spring-empty-save-flower', '空档花标', '✿', [294, 72, 32, 24], FLOWER_STYLE),
      templateRole(
        text('spring-empty-save-label', '空槽提示', '空存档位', [284, 101, 250, 36], {
          fontSize: 23,
          color: '#aaa8a2',
          fontFamily: PAPER_SERIF,
          letterSpacing: 2,
        }),
        'slot-empty',
      ),
      rect('spring-empty-save-rule', '空档虚线', [284, 147, 250, 1], RULE_STYLE),
      templateRole(
        text(
          'spring-empty-save-date',
          '空档日期占位',
          '▦  -- / -- / --   --:--',
          [284, 181, 250, 28],
          PLACEHOLDER_STYLE,
        ),
        'slot-empty-date',
      ),
      templateRole(
        text('spring-empty-save-duration', '空档时长占位', '◷  --:--:--', [284, 220, 250, 28], PLACEHOLDER_STYLE),
        'slot-empty-duration',
      ),
    ],
  )
}
