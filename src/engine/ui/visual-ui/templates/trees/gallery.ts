/*
 * Holds the default trees of the gallery: a CG card, the enlarged CG view and a fragment card.
 * They start from shared styles and override single members after the spread, so the order inside
 * each style object matters.
 */
import { buttonPart, part, textPart } from './part'
import { mutedStyle, surfaceStyle, TEMPLATE_AMBER, titleStyle } from './shared-styles'

/** A "cg-album" takes its pictures from the gallery's current entry, so the CG trees hold no image token. */
export const CG_ITEM_TREE = [
  part('rect', '卡片背景', 'surface', [0, 0, 320, 210], surfaceStyle),
  part('cg-album', 'CG 图片', 'cg-image', [1, 1, 318, 208], { radius: 9 }, { fit: 'cover' }),
  textPart('CG 序号', 'cg-index', [14, 14, 86, 24], 'IMG-{{item.index}}', { ...mutedStyle, color: TEMPLATE_AMBER }),
  textPart('CG 标题', 'cg-title', [18, 166, 284, 30], '{{item.title}}', titleStyle),
]

/**
 * The picture keeps 40 px free at the left, right and bottom of the 960 by 600 view. The close
 * button ends at x 920, level with the picture's right edge, and the title stops at 800, well
 * before the button.
 */
export const CG_DETAIL_TREE = [
  part('rect', '大图背景', 'surface', [0, 0, 960, 600], { ...surfaceStyle, fill: 'rgba(4,8,14,.96)', radius: 0 }),
  part('cg-album', 'CG 大图', 'cg-detail-image', [40, 72, 880, 488], { radius: 10 }, { fit: 'contain' }),
  textPart('大图标题', 'cg-detail-title', [40, 22, 760, 34], '{{item.title}}', { ...titleStyle, fontSize: 20 }),
  buttonPart('关闭按钮', 'cg-detail-close', [856, 16, 64, 40], '关闭', {
    ...surfaceStyle,
    fontSize: 14,
    color: '#e8edf2',
  }),
]

/**
 * The replay status is fixed text without a token, so filling the template leaves it as it is. The
 * other texts and the cover take their values from the item.
 */
export const FRAGMENT_ITEM_TREE = [
  part('rect', '卡片背景', 'surface', [0, 0, 360, 260], surfaceStyle),
  part(
    'image',
    '片段封面',
    'fragment-image',
    [1, 1, 358, 150],
    { radius: 9 },
    { asset: '{{item.image}}', fit: 'cover' },
  ),
  textPart('片段序号', 'fragment-index', [14, 14, 90, 24], 'REC-{{item.index}}', { ...mutedStyle, color: '#e8edf2' }),
  textPart('播放状态', 'fragment-status', [268, 14, 76, 24], '重播中', {
    ...mutedStyle,
    color: TEMPLATE_AMBER,
    textAlign: 'right',
  }),
  textPart('片段标题', 'fragment-title', [18, 165, 324, 30], '{{item.title}}', titleStyle),
  textPart('片段说明', 'fragment-description', [18, 204, 324, 38], '{{item.description}}', mutedStyle),
]
