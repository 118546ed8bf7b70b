// The cards of story fragments. The older form is kept to recognise it in stored pages, so no value may be tidied.
import type { VisualUIElement } from '@engine/types/visual-ui'
import { image, rect, templateGroup, templateRole, text } from './elements'
import { LATIN_SERIF, PAPER_SERIF } from './fonts'

/**
 * Both card forms below use these two styles. A change made for the current card would also change
 * the older one, and stored cards of that form would no longer match it.
 */
const INDEX_STYLE = { fontSize: 18, color: '#888780', fontFamily: LATIN_SERIF }
const TITLE_STYLE = { fontSize: 21, color: '#686864', fontFamily: PAPER_SERIF, letterSpacing: 2 }

/**
 * The two forms share their id, name, kind and height, so these cannot tell them apart. What
 * differs is the width and the parts inside.
 */
function fragmentCard(width: number, children: VisualUIElement[]): VisualUIElement {
  const id = 'spring-book-fragment-item-template'
  return templateGroup(id, '春日书简 · 剧情片段卡片', 'fragment-item', width, 288, children)
}

/**
 * The width fits the gallery page: three cards of 560 and two gaps of 32 come to 1744, within its
 * 1748. Two rows of 288 and one gap make 608, the full height there.
 */
export function springBookFragmentItemTemplate(): VisualUIElement {
  // Parts are listed from back to front. The image covers y 1 to 222, the play strip lies over its
  // last 36 from 186, and the information box follows from 222 to 287, which leaves 1 on each side
  // for the border of the surface. The unlocked text at the end carries no role, unlike the parts
  // before it.
  return fragmentCard(560, [
    templateRole(
      rect('spring-fragment-surface', '片段卡片纸面', [0, 0, 560, 288], {
        fill: 'rgba(250,247,240,.36)',
        borderColor: 'rgba(137,127,111,.2)',
        borderWidth: 1,
        radius: 4,
      }),
      'surface',
    ),
    templateRole(
      image('spring-fragment-image', '片段封面', '{{item.image}}', [1, 1, 558, 221], { radius: 3, opacity: 100 }),
      'fragment-image',
    ),
    templateRole(
      rect('spring-fragment-view-surface', '播放提示底色', [1, 186, 558, 36], {
        fill: 'rgba(231,124,105,.92)',
        borderWidth: 0,
        radius: 0,
      }),
      'fragment-view-surface',
    ),
    templateRole(
      text('spring-fragment-view-label', '播放提示', '播放片段', [1, 186, 558, 36], {
        fontSize: 20,
        color: '#fff9f1',
        fontFamily: PAPER_SERIF,
        letterSpacing: 3,
        textAlign: 'center',
      }),
      'fragment-view-label',
    ),
    templateRole(
      rect('spring-fragment-meta-surface', '片段信息框', [1, 222, 558, 65], {
        fill: 'rgba(250,247,240,.96)',
        borderWidth: 0,
        radius: 0,
      }),
      'fragment-meta-surface',
    ),
    templateRole(
      text('spring-fragment-index', '片段序号', '{{item.index}}', [14, 236, 54, 32], INDEX_STYLE),
      'fragment-index',
    ),
    templateRole(
      text('spring-fragment-title', '片段标题', '{{item.title}}', [68, 232, 350, 38], TITLE_STYLE),
      'fragment-title',
    ),
    text('spring-fragment-unlocked', '解锁状态', '已解锁 ✿', [430, 236, 116, 30], {
      fontSize: 15,
      color: '#e77c69',
      fontFamily: PAPER_SERIF,
      textAlign: 'right',
    }),
  ])
}

/**
 * Builds the older card, 412 wide. It has a status and a description where the current one has a
 * play strip, an information box and an unlocked text.
 */
export function legacySpringBookFragmentItemTemplate(): VisualUIElement {
  // These parts are a record to compare with and not a design to maintain: rects, texts, CSS and
  // even the order must stay as they are. The strings in double braces are placeholders that stay
  // literal here.
  return fragmentCard(412, [
    templateRole(
      rect('spring-fragment-surface', '片段卡片纸面', [0, 0, 412, 288], {
        fill: 'rgba(250,247,240,.42)',
        borderColor: 'rgba(137,127,111,.24)',
        borderWidth: 1,
        radius: 4,
        customCss:
          'box-shadow: 0 12px 30px rgba(88,77,62,.04); transition: border-color 180ms ease, transform 180ms ease;',
      }),
      'surface',
    ),
    templateRole(
      image('spring-fragment-image', '片段封面', '{{item.image}}', [1, 1, 410, 190], { radius: 3, opacity: 100 }),
      'fragment-image',
    ),
    templateRole(
      text('spring-fragment-index', '片段序号', '{{item.index}}', [14, 204, 54, 30], INDEX_STYLE),
      'fragment-index',
    ),
    templateRole(
      text('spring-fragment-title', '片段标题', '{{item.title}}', [68, 198, 278, 38], TITLE_STYLE),
      'fragment-title',
    ),
    templateRole(
      text('spring-fragment-status', '播放状态', '播放中…', [344, 202, 54, 30], {
        fontSize: 14,
        color: '#e77c69',
        fontFamily: PAPER_SERIF,
        textAlign: 'right',
      }),
      'fragment-status',
    ),
    templateRole(
      text('spring-fragment-description', '片段说明', '{{item.description}}', [68, 244, 330, 28], {
        fontSize: 14,
        color: '#99958d',
        fontFamily: PAPER_SERIF,
        letterSpacing: 1,
      }),
      'fragment-description',
    ),
  ])
}
