/*
 * Defines the default parts of a pager and of a scrollbar as constant tables, each in its own
 * coordinates starting near zero.
 */
import { buttonPart, part, textPart } from './part'

export const PAGE_LABEL_TEXT = '{{pagination.current}} / {{pagination.total}}'

const pagerButtonStyle = {
  fill: 'rgba(255,255,255,0.035)',
  borderColor: 'rgba(150,180,210,0.16)',
  borderWidth: 1,
  radius: 7,
  fontSize: 18,
  color: 'rgba(220,232,242,0.85)',
}

/**
 * The three parts share the vertical centre 18 and keep gaps of 18 between them: 0 to 36, 54 to
 * 126, 144 to 180.
 */
export const PAGER_TREE = [
  buttonPart('上一页按钮', 'pagination-previous', [0, 3, 36, 30], '‹', pagerButtonStyle),
  textPart('页码', 'pagination-label', [54, 4, 72, 28], PAGE_LABEL_TEXT, {
    fontSize: 13,
    color: 'rgba(245,245,247,0.7)',
    letterSpacing: 2,
    textAlign: 'center',
  }),
  buttonPart('下一页按钮', 'pagination-next', [144, 3, 36, 30], '›', pagerButtonStyle),
]

/**
 * Track and thumb share the centre line x = 12, so the wider thumb overhangs by 2 on both sides.
 */
export const SCROLLBAR_TREE = [
  part('rect', '滚动条轨道', 'scrollbar-track', [8, 4, 8, 352], {
    fill: 'rgba(150,180,210,0.12)',
    borderColor: 'rgba(150,180,210,0.16)',
    borderWidth: 1,
    radius: 999,
  }),
  part('rect', '滚动滑块', 'scrollbar-thumb', [6, 4, 12, 72], { fill: 'rgba(220,232,242,0.72)', radius: 999 }),
]
