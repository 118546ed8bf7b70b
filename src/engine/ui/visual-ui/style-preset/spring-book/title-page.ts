/*
 * Gives a title page the spring-book design. springBookTitle drops the older menu parts, patches
 * the remaining elements by id with the page and menu patches, and then builds the element list
 * anew. The order of that list is the stacking: background and wash at the back, then the
 * decoration, the page's other elements, and the heading in front. Elements with the ids of the
 * added parts are left out of the page's own, so a page that already has them gets no duplicates.
 */
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { SPRING_BOOK_DECORATION_ID } from '../spring-book-decoration'
import { applyElementPatches, type ElementPatches, image, rect, text } from './elements'
import { EDITORIAL_SANS, LATIN_SERIF, PAPER_SERIF } from './fonts'
import { titleMenuPatches, withoutOldMenuParts } from './title-menu'

/**
 * The first seven ids are hidden rather than removed, so the page keeps its elements. The separate
 * menu numbers are no longer needed because each menu entry draws its own.
 */
const PAGE_PATCHES: ElementPatches = {
  ...Object.fromEntries(
    ['vignette', 'top-line', 'menu-num-1', 'menu-num-2', 'menu-num-3', 'menu-num-4', 'menu-num-5'].map((id) => [
      id,
      { hidden: true },
    ]),
  ),
  'version-tag': {
    rect: { x: 118, y: 92, w: 420, h: 28 },
    style: {
      fontSize: 16,
      color: '#6a838e',
      letterSpacing: 4,
      textAlign: 'left',
      fontWeight: 600,
      fontFamily: EDITORIAL_SANS,
      customCss: 'text-transform: uppercase;',
    },
    props: { text: '—  SPRING EDITION · 01' },
  },
  'studio-tag': {
    rect: { x: 132, y: 1008, w: 520, h: 24 },
    style: { fontSize: 12, color: '#87979c', letterSpacing: 2, textAlign: 'left', fontFamily: EDITORIAL_SANS },
    props: { text: '▥  BGM 春风寄信   ·   VER. 1.0.0' },
  },
  copyright: {
    rect: { x: 1430, y: 1020, w: 400, h: 20 },
    style: {
      fontSize: 11,
      color: 'rgba(244,246,243,.82)',
      letterSpacing: 2,
      textAlign: 'right',
      fontFamily: LATIN_SERIF,
    },
    props: { text: 'SPRING LETTERS · ALL RIGHTS RESERVED' },
  },
}

/**
 * Shared by the title and its accent character, which must look like one line. Four full-width
 * characters of 108 plus 14 spacing take 488, so the text that starts at 118 ends near 606, just
 * before the accent at 622. Changing the size or the spacing means moving the accent too.
 */
const MAIN_TITLE_STYLE = {
  fontSize: 108,
  color: '#3d4245',
  fontFamily: PAPER_SERIF,
  fontWeight: 500,
  letterSpacing: 14,
}

/** In front of the menu. The title and the date are part of the design, not the project's. */
const HEADING = [
  text('spring-book-title-eyebrow', '标题眉题', 'A letter arrives with the sea breeze', [118, 162, 760, 32], {
    fontSize: 18,
    color: '#83979f',
    fontFamily: LATIN_SERIF,
    letterSpacing: 5,
    customCss: 'font-style: italic;',
  }),
  text('spring-book-title-main', '游戏标题', '未定名之', [118, 202, 520, 128], MAIN_TITLE_STYLE),
  text('spring-book-title-accent', '游戏标题强调字', '春', [622, 202, 150, 128], {
    ...MAIN_TITLE_STYLE,
    color: '#df8177',
  }),
  text('spring-book-title-subtitle', '标题副标', '──  SPRING LETTERS / 春日书简', [118, 342, 620, 34], {
    fontSize: 17,
    color: '#6a838e',
    fontFamily: LATIN_SERIF,
    letterSpacing: 5,
  }),
  rect('spring-book-date-chip', '春日日期标签底板', [1608, 92, 226, 44], {
    fill: 'rgba(70,94,106,.28)',
    borderColor: 'rgba(238,244,244,.68)',
    borderWidth: 1,
    radius: 24,
    backdropBlur: 14,
  }),
  text('spring-book-date-text', '春日日期', '春日  │  04.18 · 16:40', [1624, 101, 195, 28], {
    fontSize: 14,
    color: '#f8f5ed',
    fontFamily: LATIN_SERIF,
    letterSpacing: 2,
    textAlign: 'center',
  }),
]

/**
 * The colour comes from the two gradients in the custom CSS, so the fill itself stays transparent.
 */
const WASH = rect('spring-book-title-wash', '春日书简 · 标题综合色', [0, 0, 1920, 1080], {
  fill: 'transparent',
  customCss:
    'background: linear-gradient(90deg, rgba(245,241,231,.44) 0%, rgba(224,234,235,.08) 55%, rgba(29,48,59,.13) 100%), linear-gradient(180deg, rgba(246,209,179,.03), rgba(49,66,76,.08)); pointer-events: none;',
})

export function springBookTitle(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  const background = image(
    'spring-book-title-background',
    '春日书简 · 无人物标题背景',
    `${assetFolder}/spring-background.png`,
    [0, 0, 1920, 1080],
    {},
  )
  // The two sets share no id, so the order of the spreads does not matter.
  const patches = { ...PAGE_PATCHES, ...titleMenuPatches(assetFolder) }
  const patched = applyElementPatches(withoutOldMenuParts(document.elements), patches)
  // The decoration is taken from the page and not created here: a page without one gets none.
  const decoration = patched.filter(({ id }) => id === SPRING_BOOK_DECORATION_ID)
  // A stored element with one of these ids gives way to the fresh one. A stored
  // spring-book-title-main with another text, for example, is dropped and the text from HEADING
  // takes its place.
  const placed = new Set([background, WASH, ...decoration, ...HEADING].map(({ id }) => id))
  const others = patched.filter(({ id }) => !placed.has(id))
  return { ...document, elements: [background, WASH, ...decoration, ...others, ...HEADING] }
}
