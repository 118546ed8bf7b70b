// The card and the large view of a CG. The older forms are kept to recognise them in stored pages.
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { button, image, rect, templateGroup, templateRole, text } from './elements'
import { ICON_FONT, LATIN_SERIF, PAPER_SERIF } from './fonts'

/** A template's button has its colours, and the transform that places it, as inline styles. */
const TURNING_GLYPH_CSS = [
  'transition: color 180ms ease, border-color 180ms ease;',
  '&:hover { border-color: #e77c69 !important; color: #e77c69 !important; }',
  '& .vui-template-action-content { transition: transform 220ms ease; }',
  '&:hover .vui-template-action-content { transform: rotate(90deg); }',
].join(' ')

/**
 * The radius is more than half of either close button, so the 52 by 52 one becomes a circle and
 * the 64 by 48 one a pill.
 */
const CLOSE_STYLE: VisualUIStyle = { radius: 999, fontFamily: ICON_FONT }

/**
 * Current and older cards share this id, name, role and size and differ only in their children. A
 * change here, or in a part they share, also changes the older forms, which then no longer
 * describe the pages they are there to recognise.
 */
function cgCard(children: VisualUIElement[]): VisualUIElement {
  return templateGroup('spring-book-cg-item-template', '春日书简 · CG 卡片模板', 'cg-item', 412, 288, children)
}

/**
 * The size is a parameter because the current view is laid out on 1920 by 1080 and the older one
 * on 960 by 600.
 */
function cgDetail(width: number, height: number, children: VisualUIElement[]): VisualUIElement {
  return templateGroup('spring-book-cg-detail-template', '春日书简 · CG 大图模板', 'cg-detail', width, height, children)
}

/**
 * The parts are functions so that each template gets elements of its own. The picture is inset by
 * one pixel (1 + 410 + 1 = 412), which leaves the border of the surface visible at the top and
 * sides.
 */
const cardPicture = (): VisualUIElement[] => [
  templateRole(
    rect('spring-cg-surface', 'CG 卡片纸面', [0, 0, 412, 288], {
      fill: 'rgba(250,247,240,.36)',
      borderColor: 'rgba(137,127,111,.24)',
      borderWidth: 1,
      radius: 4,
    }),
    'surface',
  ),
  templateRole(
    image('spring-cg-image', 'CG 图片', '{{item.image}}', [1, 1, 410, 231], { radius: 3, opacity: 100 }),
    'cg-image',
  ),
]

/**
 * The strip ends at 195 + 36 = 231, where the caption box begins. The label has the same rectangle
 * as the strip, so its centred text sits in the middle of it.
 */
const viewPrompt = (): VisualUIElement[] => [
  templateRole(
    rect('spring-cg-view-surface', '查看提示底色', [1, 195, 410, 36], {
      fill: 'rgba(231,124,105,.92)',
      borderWidth: 0,
      radius: 0,
    }),
    'cg-view-surface',
  ),
  templateRole(
    text('spring-cg-view-label', '查看提示', '点击查看', [1, 195, 410, 36], {
      fontSize: 20,
      color: '#fff9f1',
      fontFamily: PAPER_SERIF,
      letterSpacing: 3,
      textAlign: 'center',
    }),
    'cg-view-label',
  ),
]

/**
 * Runs from 231 to 287, one pixel short of the card's lower edge, so the outer border stays
 * visible. It is nearly opaque and has to come before the caption texts, since later children lie
 * on top.
 */
const captionBox = (): VisualUIElement =>
  templateRole(
    rect('spring-cg-meta-surface', 'CG 信息框', [1, 231, 410, 56], {
      fill: 'rgba(250,247,240,.96)',
      borderColor: 'rgba(231,124,105,.38)',
      borderWidth: 1,
      radius: 0,
    }),
    'cg-meta-surface',
  )

/**
 * The row keeps 14 pixels free on both sides: the index starts at 14 and the status ends at 316 +
 * 82 = 398 of 412. The status is fixed text without a template role, unlike the index and the
 * title, which hold placeholders.
 */
const cardCaption = (): VisualUIElement[] => [
  templateRole(
    text('spring-cg-index', 'CG 序号', '{{item.index}}', [14, 242, 54, 32], {
      fontSize: 18,
      color: '#888780',
      fontFamily: LATIN_SERIF,
    }),
    'cg-index',
  ),
  templateRole(
    text('spring-cg-title', 'CG 标题', '{{item.title}}', [68, 238, 250, 38], {
      fontSize: 21,
      color: '#686864',
      fontFamily: PAPER_SERIF,
      letterSpacing: 2,
    }),
    'cg-title',
  ),
  text('spring-cg-unlocked', '解锁状态', '已解锁 ✿', [316, 242, 82, 30], {
    fontSize: 15,
    color: '#e77c69',
    fontFamily: PAPER_SERIF,
    textAlign: 'right',
  }),
]

/**
 * The current card: picture, prompt over its lower edge, caption box, and the caption texts on
 * top.
 */
export function springBookGalleryItemTemplate(): VisualUIElement {
  return cgCard([...cardPicture(), ...viewPrompt(), captionBox(), ...cardCaption()])
}

/**
 * An older form, with the prompt but without the box behind the caption.
 */
export function springBookGalleryItemTemplateWithViewPrompt(): VisualUIElement {
  return cgCard([...cardPicture(), ...viewPrompt(), ...cardCaption()])
}

/**
 * The plainest older form, with neither prompt nor caption box.
 */
export function legacySpringBookGalleryItemTemplate(): VisualUIElement {
  return cgCard([...cardPicture(), ...cardCaption()])
}

/** Covers the screen, with a sheet of paper in its middle. */
export function springBookCGDetailTemplate(): VisualUIElement {
  // The sheet is centred: 430 + 1060 / 2 = 960 and 202 + 676 / 2 = 540. The picture keeps 28
  // pixels from its top and sides. The close button reaches 20 pixels beyond the upper right
  // corner of the sheet and overlaps the corner of the picture, so it comes last.
  return cgDetail(1920, 1080, [
    templateRole(
      rect('spring-cg-detail-surface', '大图纸面', [430, 202, 1060, 676], {
        fill: 'rgba(249,245,236,.97)',
        borderColor: 'rgba(133,122,105,.32)',
        borderWidth: 1,
        radius: 16,
        customCss: 'box-shadow: 0 28px 90px rgba(62,57,49,.24);',
      }),
      'surface',
    ),
    templateRole(
      image('spring-cg-detail-image', 'CG 大图', '{{item.image}}', [458, 230, 1004, 570], {
        radius: 10,
        opacity: 100,
      }),
      'cg-detail-image',
    ),
    templateRole(
      text('spring-cg-detail-title', '大图标题', '{{item.title}}', [466, 822, 700, 40], {
        fontSize: 27,
        fontWeight: 500,
        color: '#555956',
        fontFamily: PAPER_SERIF,
        letterSpacing: 5,
      }),
      'cg-detail-title',
    ),
    text('spring-cg-detail-kind', '大图类型', 'CG VIEW', [1240, 824, 214, 32], {
      fontSize: 15,
      color: '#e77c69',
      fontFamily: PAPER_SERIF,
      letterSpacing: 3,
      textAlign: 'right',
    }),
    templateRole(
      button(
        'spring-cg-detail-close',
        '关闭大图',
        '×',
        [1458, 182, 52, 52],
        {
          ...CLOSE_STYLE,
          fill: '#faf6ee',
          borderColor: 'rgba(126,117,103,.34)',
          borderWidth: 1,
          fontSize: 29,
          color: '#5c5e5e',
          customCss: TURNING_GLYPH_CSS,
        },
        { props: { hoverBorderColor: '#e77c69' } },
      ),
      'cg-detail-close',
    ),
  ])
}

/**
 * An older form, in which the sheet is the whole template and nothing around it is covered. It has
 * no kind label, and its button carries its own hover rules in place of the shared ones.
 */
export function legacySpringBookCGDetailTemplate(): VisualUIElement {
  // The picture is inset by 38 on both sides (38 + 884 = 922 of 960), and the close button ends at
  // the same 922.
  return cgDetail(960, 600, [
    templateRole(
      rect('spring-cg-detail-surface', '大图纸面', [0, 0, 960, 600], {
        fill: 'rgba(249,245,237,.98)',
        borderColor: 'rgba(137,127,111,.34)',
        borderWidth: 1,
        radius: 16,
        customCss:
          'background: repeating-linear-gradient(2deg, rgba(127,112,93,.018) 0 1px, transparent 1px 5px), linear-gradient(145deg, rgba(255,253,247,.98), rgba(244,238,228,.97)); box-shadow: 0 24px 64px rgba(55,62,66,.24);',
      }),
      'surface',
    ),
    templateRole(
      image('spring-cg-detail-image', 'CG 大图', '{{item.image}}', [38, 76, 884, 480], { radius: 10, opacity: 100 }),
      'cg-detail-image',
    ),
    templateRole(
      text('spring-cg-detail-title', '大图标题', '{{item.title}}', [42, 24, 750, 38], {
        fontSize: 24,
        color: '#555956',
        fontFamily: PAPER_SERIF,
        letterSpacing: 4,
      }),
      'cg-detail-title',
    ),
    templateRole(
      button('spring-cg-detail-close', '关闭大图', '×', [858, 14, 64, 48], {
        ...CLOSE_STYLE,
        fill: 'rgba(255,253,248,.56)',
        borderColor: 'rgba(137,127,111,.38)',
        borderWidth: 1,
        fontSize: 32,
        color: '#6e7475',
        customCss:
          'transition: color 180ms ease, border-color 180ms ease, transform 220ms ease; &:hover { color: #e77c69; border-color: #e77c69; transform: rotate(90deg); }',
      }),
      'cg-detail-close',
    ),
  ])
}
