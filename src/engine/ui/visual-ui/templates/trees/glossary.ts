/*
 * Holds the default trees of a glossary: an entry, a category tab and two detail views. Entry and
 * tab use the exported idle looks, so code that resets a deselected one can use the same values.
 * Both detail views come from one function that takes only the measurements in which they differ.
 */
import { part, type RectRow, type TemplatePart, textPart } from './part'
import { TEMPLATE_TEAL } from './shared-styles'

/** The look of an entry or a category tab that is not selected. */
export const IDLE_ENTRY_SURFACE = { fill: 'rgba(120, 150, 180, 0.04)', borderColor: 'rgba(150, 180, 210, 0.08)' }
export const IDLE_CATEGORY_SURFACE = { fill: 'rgba(120, 150, 180, 0.08)', borderColor: 'rgba(150, 180, 210, 0.14)' }
export const IDLE_CATEGORY_LABEL = { color: 'rgba(232, 237, 242, 0.62)', fontWeight: 400 }

/**
 * The selection bar, lock and unread dot are present for every entry, and nothing here shows or
 * hides them by state. The title ends at x 446 and the subtitle at 454, so neither runs under the
 * lock, which starts at 454.
 */
export const GLOSSARY_ITEM_TREE = [
  part('rect', '条目背景', 'surface', [0, 0, 520, 72], { ...IDLE_ENTRY_SURFACE, borderWidth: 1, radius: 10 }),
  part('rect', '选中标记', 'selection', [0, 16, 3, 40], { fill: TEMPLATE_TEAL, radius: 2 }),
  textPart('词条标题', 'title', [16, 10, 430, 28], '{{item.title}}', {
    fontSize: 15,
    fontWeight: 600,
    color: '#e8edf2',
    letterSpacing: 0.3,
    textAlign: 'left',
  }),
  textPart('词条副标题', 'subtitle', [16, 39, 438, 20], '{{item.subtitle}}', {
    fontSize: 12,
    fontWeight: 400,
    color: 'rgba(232,237,242,0.45)',
    textAlign: 'left',
  }),
  textPart('未解锁标记', 'lock', [454, 11, 28, 28], '🔒', {
    fontSize: 11,
    color: 'rgba(232,237,242,0.6)',
    textAlign: 'center',
  }),
  part('rect', '未读标记', 'unread', [493, 20, 7, 7], { fill: TEMPLATE_TEAL, radius: 999 }),
]

export const GLOSSARY_CATEGORY_TREE = [
  part('rect', '页签背景', 'category-surface', [0, 0, 150, 36], {
    ...IDLE_CATEGORY_SURFACE,
    borderWidth: 1,
    radius: 999,
  }),
  textPart('分类名称', 'category-label', [14, 5, 122, 26], '{{category.label}}', {
    ...IDLE_CATEGORY_LABEL,
    fontSize: 14,
    letterSpacing: 0.8,
    textAlign: 'center',
  }),
]

/**
 * The horizontal measurements and the picture's place. Vertical positions of the texts are fixed
 * in detailTree and shared by both layouts, so a picture must be placed to suit them.
 */
interface DetailLayout {
  image: RectRow
  textLeft: number
  headingWidth: number
  bodyWidth: number
}

/**
 * Category, titles and accent line end above y 176, where the body starts. Only the body and the
 * two titles have a width that the layout can change.
 */
function detailTree({ image, textLeft: x, headingWidth, bodyWidth }: DetailLayout): TemplatePart[] {
  return [
    part('image', '词条图片', 'detail-image', image, { radius: 12 }, { asset: '{{item.image}}', fit: 'contain' }),
    textPart('详情分类', 'detail-category', [x, 28, 180, 28], '{{item.category}}', {
      fontSize: 12,
      color: TEMPLATE_TEAL,
      letterSpacing: 1.4,
      textAlign: 'left',
    }),
    textPart('详情标题', 'detail-title', [x, 64, headingWidth, 46], '{{item.title}}', {
      fontSize: 26,
      fontWeight: 650,
      color: '#e8edf2',
      letterSpacing: 0.8,
      textAlign: 'left',
    }),
    textPart('详情副标题', 'detail-subtitle', [x, 112, headingWidth, 28], '{{item.subtitle}}', {
      fontSize: 13.5,
      color: 'rgba(232,237,242,0.55)',
      letterSpacing: 0.5,
      textAlign: 'left',
    }),
    part('rect', '标题强调线', 'detail-accent', [x, 151, 46, 2], { fill: TEMPLATE_TEAL, radius: 1 }),
    textPart('详情正文', 'detail-body', [x, 176, bodyWidth, 316], '{{item.body}}', {
      fontSize: 15,
      fontWeight: 400,
      color: '#e8edf2',
      textAlign: 'left',
    }),
  ]
}

/**
 * The picture stands at the top right. Headings stop at x 480, 28 px before it, but the body may
 * run the full width to 732 because the picture ends at y 154 and the body starts at 176.
 */
export const GLOSSARY_TEXT_DETAIL_TREE = detailTree({
  image: [508, 28, 224, 126],
  textLeft: 28,
  headingWidth: 452,
  bodyWidth: 704,
})
/**
 * The picture fills the left column down to y 492, where the body also ends (176 + 316). Headings
 * and body share one width, since the picture stands beside all of them.
 */
export const GLOSSARY_PORTRAIT_DETAIL_TREE = detailTree({
  image: [28, 28, 258, 464],
  textLeft: 318,
  headingWidth: 414,
  bodyWidth: 414,
})
