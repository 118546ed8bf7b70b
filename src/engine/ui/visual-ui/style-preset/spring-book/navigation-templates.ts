// The pager and the scrollbar that the save grid and the galleries share.
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { button, rect, templateGroup, templateRole, text } from './elements'
import { ICON_FONT, LATIN_SERIF } from './fonts'

/**
 * Used by both arrows. A disabled arrow fades but keeps its place, so the page count between them
 * does not shift.
 */
const ARROW_STYLE: VisualUIStyle = {
  fontSize: 38,
  color: '#5b6061',
  fill: 'transparent',
  borderWidth: 0,
  fontFamily: ICON_FONT,
  customCss: '&:disabled { opacity: .25; }',
}

/**
 * The kind serves as the template kind and as part of the group's id: 'save-pagination' gives
 * 'spring-book-save-pagination-template'. The ids of the children do not depend on it. The count
 * is centred between the arrows, as 88 + 92 / 2 = 134 is half of 268.
 */
export function springBookPaginationTemplate(kind: string): VisualUIElement {
  return templateGroup(`spring-book-${kind}-template`, '春日书简 · 分页模板', kind, 268, 54, [
    templateRole(button('spring-page-prev', '上一页', '‹', [0, 0, 54, 54], ARROW_STYLE), 'pagination-previous'),
    text('spring-page-count', '页码', '{{pagination.current}} / {{pagination.total}}', [88, 0, 92, 54], {
      fontSize: 28,
      color: '#555858',
      fontFamily: LATIN_SERIF,
      textAlign: 'center',
    }),
    templateRole(button('spring-page-next', '下一页', '›', [214, 0, 54, 54], ARROW_STYLE), 'pagination-next'),
  ])
}

/**
 * Builds its id from the kind as the pager does. Track and thumb share the centre x = 12, and the
 * thumb starts at the track's top, y = 4, with a quarter of its length, 88 of 352.
 */
export function springBookScrollbarTemplate(kind: string): VisualUIElement {
  return templateGroup(`spring-book-${kind}-template`, '春日书简 · 滚动条模板', kind, 24, 360, [
    templateRole(
      rect('spring-scrollbar-track', '滚动条轨道', [10, 4, 4, 352], {
        fill: 'rgba(119,141,162,.2)',
        borderColor: 'rgba(119,141,162,.2)',
        borderWidth: 1,
        radius: 999,
      }),
      'scrollbar-track',
    ),
    templateRole(
      rect('spring-scrollbar-thumb', '滚动滑块', [7, 4, 10, 88], {
        fill: 'rgba(119,141,162,.82)',
        radius: 999,
        customCss: 'box-shadow: 0 3px 10px rgba(80,98,115,.18); transition: background 180ms ease;',
      }),
      'scrollbar-thumb',
    ),
  ])
}
