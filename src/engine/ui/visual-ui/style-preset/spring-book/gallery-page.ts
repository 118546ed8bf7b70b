/*
 * Turns a stored gallery page into the spring-book design in three steps. Patches first restyle
 * the known elements, hide a few and make the left footer a back button. Each of the three
 * galleries then gets the sub-templates it lacks, and last come the drawn extras such as rules,
 * key hints and unlock counts. Extras from an earlier run are dropped before new ones are added,
 * so the design can be applied again without doubling them.
 */
import { ownValue } from '@engine/base/records'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { SPRING_BOOK_DECORATION_ID } from '../spring-book-decoration'
import { appendMissingSpringBookSubTemplates } from './complete-widget'
import { applyElementPatches, type ElementPatch, type ElementPatches, rect, text } from './elements'
import { LATIN_SERIF, PAPER_SERIF } from './fonts'
import { closeButtonPatch } from './paper-look'

/**
 * Also the target of the tab links below, which tie each unlock count to one tab index.
 */
const TABS_ID = 'gallery-tabs'
const BACK_BUTTON_ID = 'footer-left'
const ACCENT = '#e77c69'
/**
 * The three galleries take the same place, one for each tab. With a gap of 32, two rows leave (608
 * - 32) / 2 = 288 for each card, the height of the fragment card template.
 */
const GALLERY_RECT = { x: 84, y: 334, w: 1748, h: 608 }

/**
 * A key is both the id of an element and the component name handed to the template builder.
 * Missing templates are appended in the order given here.
 */
const TEMPLATE_KINDS: Readonly<Record<string, readonly string[]>> = {
  'cg-gallery': ['cg-item', 'cg-detail', 'cg-pagination', 'cg-scrollbar'],
  'music-gallery': ['music-item', 'music-player', 'music-pagination'],
  'fragment-gallery': ['fragment-item', 'fragment-pagination', 'fragment-scrollbar'],
}

/**
 * The pieces form a single background declaration, so only the first names the property and only
 * the last ends with a semicolon. CSS paints the first layer on top, so the opaque gradient must
 * stay last or it would hide the others.
 */
const GROUND_CSS = [
  'background: repeating-linear-gradient(8deg, rgba(111,96,76,.018) 0 1px, transparent 1px 5px)',
  'repeating-linear-gradient(98deg, rgba(255,255,255,.08) 0 1px, transparent 1px 7px)',
  'radial-gradient(circle at 15% 10%, rgba(255,255,255,.56), transparent 34%)',
  'radial-gradient(circle at 87% 18%, rgba(255,255,255,.4), transparent 32%)',
  'linear-gradient(180deg, #f8f2e8, #f5efe5);',
].join(', ')

/**
 * Unlike the ground above, these are complete rules, so they are joined with spaces. The hover
 * turn applies to the element itself, while border and colour change on the button inside it.
 */
const CLOSE_CSS = [
  'font-weight: 200; transition: transform 260ms ease;',
  '& .vui-text-button { border-style: dashed !important; transition: border-color 180ms ease, color 180ms ease; }',
  '&:hover { transform: rotate(90deg); }',
  `&:hover .vui-text-button { border-color: ${ACCENT} !important; color: ${ACCENT}; }`,
].join(' ')

/**
 * The indicator gets both a left and a right inset, and its width must be auto for the right one
 * to count. The diamond marks the active tab through a pseudo-element, so the tab labels stay free
 * of it.
 */
const TABS_CSS = [
  '& [data-visual-ui-tabs-bar] { justify-content: flex-start !important; border-bottom: 1px dotted rgba(138,128,112,.36) !important; }',
  '& [data-visual-ui-tabs-item] { padding: 0 40px 10px 0 !important; }',
  `& [data-visual-ui-tabs-active="true"]::before { content: "◆"; margin-right: 13px; color: ${ACCENT}; font-size: 16px; }`,
  '& [data-visual-ui-tabs-indicator] { right: 22px !important; left: 0 !important; width: auto !important; }',
  '& [data-visual-ui-tabs-glow] { display: none; }',
].join(' ')

const COUNT_STYLE = { fontSize: 20, color: '#686864', fontFamily: PAPER_SERIF, textAlign: 'right' }
/**
 * Same numbers as the rect of 'footer-right' in the patches. The three counts lie on one spot and
 * take turns by tab, so a move must change both places.
 */
const COUNT_ROW = [1470, 997, 360, 32] as const

/**
 * An undefined customCss removes the stored CSS, where leaving the key out would keep it. Unwanted
 * elements are hidden and not deleted, so they stay in the document. The call to closeButton runs
 * while this constant is being built, so the constants it reads must be declared above.
 */
const PATCHES: ElementPatches = {
  mask: { style: { fill: '#f7f1e7', backdropBlur: 0, customCss: GROUND_CSS } },
  [SPRING_BOOK_DECORATION_ID]: { style: { opacity: 72 } },
  'grid-overlay': { hidden: true },
  eyebrow: {
    rect: { x: 88, y: 48, w: 360, h: 28 },
    style: {
      fontSize: 20,
      color: '#b09d82',
      fontFamily: LATIN_SERIF,
      fontWeight: 400,
      letterSpacing: 11,
      customCss: undefined,
    },
    props: { text: '❧  GALLERY' },
  },
  title: {
    rect: { x: 88, y: 94, w: 360, h: 96 },
    style: {
      fontSize: 82,
      color: '#414344',
      fontFamily: PAPER_SERIF,
      fontWeight: 500,
      letterSpacing: 12,
      customCss: undefined,
    },
    props: { text: '鉴赏' },
  },
  status: { hidden: true },
  'close-btn': closeButton(),
  [TABS_ID]: {
    rect: { x: 88, y: 229, w: 1740, h: 72 },
    style: {
      fontSize: 27,
      color: '#4c4d4a',
      fill: 'transparent',
      borderColor: 'rgba(138,128,112,.36)',
      borderWidth: 0,
      radius: 0,
      letterSpacing: 5,
      customCss: TABS_CSS,
    },
    props: {
      tabs: ['CG', '音乐  ▶', '剧情片段  ▶'],
      accentColor: ACCENT,
      inactiveColor: '#666763',
      hoverColor: '#4e504e',
      hoverOffsetY: -2,
      transitionMs: 280,
      containerBorderColor: 'transparent',
      barBorderColor: 'rgba(138,128,112,.36)',
      barFill: 'transparent',
      contentFill: 'transparent',
      indicatorFill: 'linear-gradient(90deg, #e77c69, #f1a091)',
      indicatorInset: 0,
      indicatorOffsetY: -2,
      indicatorHeight: 4,
      indicatorRadius: 2,
      indicatorFlowerText: '',
      indicatorFlowerSize: 18,
      indicatorFlowerFill: '#f7f1e7',
      indicatorFlowerColor: '#e77d68',
      gap: 40,
      stretch: false,
      barHeight: 72,
      activeFontWeight: 400,
    },
  },
  'tab-hint': { hidden: true },
  'cg-gallery': {
    rect: GALLERY_RECT,
    style: { radius: 4 },
    props: {
      cols: 4,
      rows: 2,
      gap: 32,
      accentColor: ACCENT,
      navigationMode: 'pagination',
      cardHoverLift: -4,
      cardHoverScale: 1,
      cardTransitionMs: 220,
      cardHoverBorderColor: 'rgba(231,124,105,0.72)',
      cardHoverShadow: '0 15px 34px rgba(94,74,61,0.1)',
      imageHoverScale: 1.025,
      imageHoverSaturation: 1.04,
      imageHoverBrightness: 1.03,
      imageTransitionMs: 420,
      overlayTransitionMs: 180,
    },
  },
  'music-gallery': {
    rect: GALLERY_RECT,
    props: { layoutMode: 'grid', cols: 2, rows: 3, gap: 24, accentColor: ACCENT, showArtist: true },
  },
  'fragment-gallery': {
    rect: GALLERY_RECT,
    props: { cols: 3, rows: 2, gap: 32, navigationMode: 'pagination', accentColor: ACCENT },
  },
  [BACK_BUTTON_ID]: {
    type: 'button',
    rect: { x: 84, y: 1008, w: 160, h: 30 },
    style: {
      fontSize: 18,
      color: 'transparent',
      fill: 'transparent',
      borderWidth: 0,
      fontFamily: PAPER_SERIF,
      customCss: undefined,
    },
    props: { text: '' },
    events: { onClick: { type: 'ui.close' } },
  },
  'footer-right': {
    rect: { x: 1470, y: 997, w: 360, h: 32 },
    tab: { of: TABS_ID, index: 0 },
    style: COUNT_STYLE,
    props: { text: '已解锁  6 / 12' },
  },
}

/**
 * These elements are the same for every document, and their order is the drawing order. The footer
 * keycap and label span x 84 to 244, exactly the rect of the back button (84 + 160), so the whole
 * drawn hint can be clicked.
 */
const ADDED: readonly VisualUIElement[] = [
  rect('spring-book-gallery-header-rule', '标题分隔线', [88, 200, 290, 1], {
    fill: 'rgba(146,132,110,.38)',
    borderWidth: 0,
  }),
  rect('spring-book-gallery-header-diamond', '标题分隔线菱形', [371, 197, 7, 7], {
    fill: '#c6b59b',
    borderWidth: 0,
    rotation: 45,
  }),
  text('spring-book-gallery-tabs-flower', '页签栏花纹', '✿', [1815, 294, 13, 16], {
    fontSize: 13,
    color: '#c6b497',
    fontFamily: PAPER_SERIF,
    textAlign: 'right',
  }),
  rect('spring-book-gallery-footer-keycap', '返回键帽', [84, 1008, 48, 30], {
    fill: 'transparent',
    borderColor: 'rgba(101,101,97,.68)',
    borderWidth: 1,
    radius: 4,
  }),
  text('spring-book-gallery-footer-esc', '返回键帽文字', 'ESC', [84, 1008, 48, 30], {
    fontSize: 16,
    color: '#686966',
    fontFamily: LATIN_SERIF,
    textAlign: 'center',
  }),
  text('spring-book-gallery-footer-label', '返回文字', '返回', [146, 1008, 98, 30], {
    fontSize: 21,
    color: '#686966',
    fontFamily: PAPER_SERIF,
    letterSpacing: 3,
  }),
  text('spring-book-music-unlock', '音乐解锁统计', '已解锁  6 / 6', COUNT_ROW, COUNT_STYLE, { of: TABS_ID, index: 1 }),
  text('spring-book-fragment-unlock', '片段解锁统计', '已解锁  4 / 6', COUNT_ROW, COUNT_STYLE, {
    of: TABS_ID,
    index: 2,
  }),
]
/**
 * Elements with these ids are rebuilt on each run, so changes stored on them do not last.
 */
const ADDED_IDS = new Set(ADDED.map(({ id }) => id))

/**
 * Keeps the shared close button patch but sets a font size and CSS of its own. The style is taken
 * apart first, because spreading only the outer patch and then giving a style would drop the
 * shared one.
 */
function closeButton(): ElementPatch {
  const { style, ...patch } = closeButtonPatch(1794, 44, 74)
  return { ...patch, style: { ...style, fontSize: 44, customCss: CLOSE_CSS } }
}

/** The unseen back button lies on top, or the drawn key under it would take its clicks. */
export function springBookGallery(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  // Filtering by id must come before the extras are appended, or a page that already has the
  // design would hold each of them twice.
  const patched = applyElementPatches(document.elements, PATCHES)
    .filter(({ id }) => !ADDED_IDS.has(id))
    .map((element) => {
      // Finds nothing for elements other than the three galleries, which then pass through as they
      // are.
      const kinds = ownValue(TEMPLATE_KINDS, element.id)
      return kinds ? appendMissingSpringBookSubTemplates(element, element.id, kinds, assetFolder) : element
    })
  const isBackButton = ({ id }: VisualUIElement) => id === BACK_BUTTON_ID
  const others = patched.filter((element) => !isBackButton(element))
  // With stored elements [mask, footer-left, title] the result is [mask, title, the extras,
  // footer-left]. A page without the back button gets none, as the last filter is then empty.
  return { ...document, elements: [...others, ...ADDED, ...patched.filter(isBackButton)] }
}
