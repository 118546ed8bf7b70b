/*
 * Dresses the gallery page as a photo album with white prints, a cassette player and
 * paper-coloured buttons. The design is plain data: drop names elements to take out, place puts
 * new ones beside an anchor, and change restyles elements by id. Small helpers above it build the
 * repeated styles, and the parts of a card or of the player are placed in that card's or player's
 * own coordinates. Several rects repeat the same numbers on purpose, so they have to be changed
 * together.
 */
import type { VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { cgCharacterTabsAppearance } from '@engine/ui/visual-ui/templates/trees/cg-character-tabs'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { CAMPUS_NOTES_SHELL_RECIPE } from '../../data/authored-theme-recipes'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { buttonCss, closeButton, gridPaper, INK, LATIN_FONT, PAGE_FONT, pageBackground, writing } from './look'
import { CLEAR_MASK, PAGE_TABS, pageHeading } from './page-parts'
import { templatePart } from './template-part'

/**
 * The three galleries take turns in this one area under the tabs, so they share its rect.
 */
const WIDGET_RECT = rectOf([262, 268, 1430, 716])
/**
 * Coordinates inside one card, not on the page. The card and its surface both take this rect.
 */
const PHOTO: RectRow = [0, 0, 336, 300]
/**
 * Leaves a margin of 14 at the left, top and right (14 + 308 = 322 of 336) and 300 - 236 = 64 at
 * the bottom, where the title and the number stand. The image and both locked parts use it, so a
 * locked photo covers the same spot as a real one.
 */
const PICTURE: RectRow = [14, 14, 308, 222]

/** The white border of a photograph. */
const PRINT: VisualUIStyle = {
  fill: '#fffdf7',
  borderColor: 'rgba(107,84,52,.22)',
  borderWidth: 1,
  radius: 3,
}
/**
 * The shadow goes on the inner fill element, not on the part itself.
 */
const PRINT_CSS = '& .vui-fill { box-shadow: 0 8px 16px rgba(74,47,22,.24); }'

/**
 * The weight comes after the spread, so 400 wins over whatever writing returns.
 */
const note = (size: number, color = '#62696b'): VisualUIStyle => ({ ...writing({ size, color }), fontWeight: 400 })
/**
 * Numerals in gold by default. Callers that need another colour spread this first and set color
 * after it, as the page label does.
 */
const figures = (size: number): VisualUIStyle => ({
  fontFamily: LATIN_FONT,
  fontSize: size,
  fontWeight: 400,
  color: INK.gold,
})

/** Prints lie a little askew until the pointer lifts them. The gallery's own cards are dark, with a frame. */
const ALBUM_CSS = `
& .vui-gallery-card { overflow: visible; border: 0; background: none; box-shadow: none; rotate: -.7deg; transition: rotate 180ms ease, translate 180ms ease; }
& .vui-gallery-card:nth-child(3n + 2) { rotate: .8deg; }
& .vui-gallery-card:nth-child(4n) { rotate: .4deg; }
& .vui-gallery-card:enabled:hover, & .vui-gallery-card:focus-visible { rotate: 0deg; translate: 0 -4px; }
& .vui-gallery-card:focus-visible { outline: 3px solid ${INK.tabRed}; outline-offset: 4px; }
& .vui-gallery-picture-failed { background: ${gridPaper('rgba(107,84,52,.16)', '#efe6d3')}; }`

/** The place of a photograph that is still to be taken. */
const LOCKED_PHOTO: readonly VisualUIElement[] = [
  templatePart({
    id: 'campus-gallery-lock-surface',
    type: 'rect',
    name: '未解锁相片',
    role: 'cg-lock-surface',
    at: PICTURE,
    style: { fill: '#efe6d3', borderColor: 'transparent', borderWidth: 0, radius: 1 },
  }),
  templatePart({
    id: 'campus-gallery-lock-label',
    type: 'text',
    name: '未解锁问号',
    role: 'cg-lock-label',
    at: PICTURE,
    style: { fontFamily: LATIN_FONT, fontSize: 72, color: '#b8a98a', textAlign: 'center' },
    props: { text: '?' },
  }),
]

/**
 * The caller's style is spread last, which is how the reels get a border although the default is
 * none. In the player, 360 wide, the shell leaves 42 on both sides (42 + 276 = 318). The reels
 * span 68 to 104 and 256 to 292, on either side of the window at 122 to 238.
 */
const cassettePart = (id: string, name: string, at: RectRow, style: VisualUIStyle): VisualUIElement =>
  templatePart({
    id: `campus-cassette-${id}`,
    type: 'rect',
    name: `磁带_${name}`,
    role: `player-cassette-${id}`,
    at,
    style: { borderColor: 'transparent', borderWidth: 0, radius: 0, ...style },
  })

/** Lower than that of the base page, so that the content fills it. */
const PLAYER = { x: 0, y: 0, w: 360, h: 470 }

/** The status stands on its label, and the waveform moves in its window. */
const CASSETTE = [
  cassettePart('shell', '外壳', [42, 66, 276, 172], { fill: INK.navy, radius: 12 }),
  cassettePart('label', '标签', [56, 79, 248, 42], { fill: '#f7edda', radius: 4 }),
  cassettePart('window', '窗口', [122, 134, 116, 94], { fill: '#fffdf7', radius: 6 }),
  ...[68, 256].map((x, index) =>
    cassettePart(`reel-${index + 1}`, `转轴${index + 1}`, [x, 168, 36, 32], {
      fill: '#fffdf7',
      borderColor: INK.gold,
      borderWidth: 6,
      radius: 999,
    }),
  ),
]

/**
 * Worked out once at load. The change entry below takes its props unchanged and overrides font
 * size, weight and radius in its style.
 */
const characterTabs = cgCharacterTabsAppearance('dark', {
  recipe: CAMPUS_NOTES_SHELL_RECIPE,
  accentColor: INK.navy,
  fontFamily: PAGE_FONT,
})

/** The list draws each track on a card of its own, in these colours. */
const TRACKS_CSS = [
  '--selected-shell-card-fill: transparent; --selected-shell-card-border: transparent;',
  `--selected-shell-card-active-fill: #fffdf7; --selected-shell-card-active-border: ${INK.tabRed};`,
].join(' ')

/**
 * Added to the CSS of the three galleries by widget, so the empty message looks the same in them.
 */
const EMPTY_CSS = `& .vui-gallery-empty { border-color: rgba(46,64,83,.3); background: rgba(255,253,247,.45); font: 700 25px ${PAGE_FONT}; }`
/** The gallery's own colours are for dark pages. */
const EMPTY_TEXTS = { emptyMark: { color: INK.gold }, empty: { color: INK.navy } }

/**
 * The caller's props are spread last and can replace the defaults. The music list passes none and
 * so sets no gap here, while the two picture galleries ask for 30.
 */
const widget = (emptyText: string, customCss: string, props: VisualUIProps = {}): ElementEdit => ({
  rect: WIDGET_RECT,
  style: { radius: 3, customCss: `${customCss} ${EMPTY_CSS}` },
  props: { emptyText, accentColor: INK.tabRed, textAppearances: EMPTY_TEXTS, ...props },
})

/**
 * The previous and next buttons use this object whole. The play button and the detail view's close
 * button copy just its style and override parts of it, such as radius 7 in place of 999, so a rect
 * or props added here would not reach those two. The hover colours sit in the custom CSS and are
 * carried along with the style.
 */
const roundButton: ElementEdit = {
  style: {
    fill: 'rgba(250,246,237,.9)',
    borderColor: INK.navy,
    borderWidth: 2,
    radius: 999,
    color: INK.navy,
    customCss: buttonCss({
      easedMs: { color: 150, 'border-color': 150, transform: 150 },
      raised: `color: ${INK.tabRed}; border-color: ${INK.tabRed}; outline: none; transform: translateY(-2px);`,
      pressed: 'transform: translateY(1px) scale(.97);',
    }),
  },
}

/**
 * Has no fill or border, so the arrow answers the pointer by size alone: at scale 1.12 the 40px
 * glyph looks about 45px high.
 */
const pageArrow: ElementEdit = {
  style: {
    fontFamily: LATIN_FONT,
    fontSize: 40,
    color: INK.tabRed,
    fill: 'transparent',
    borderColor: 'transparent',
    borderWidth: 0,
    customCss: buttonCss({
      easedMs: { transform: 150 },
      raised: 'outline: none; transform: scale(1.12);',
      pressed: 'transform: scale(.94);',
    }),
  },
}

/**
 * The close button is taken out and a new one placed under the same id, so what refers to
 * close-btn still finds it. The tab labels follow the order of the three galleries: photos, music,
 * memories. The eyebrow of the player has the same rect as the cassette label, [56, 79, 248, 42],
 * and must move with it. PLAYER is set on both the player and its surface to keep them the same
 * size. PAGE_TABS.props is spread before tabs, so the labels are replaced and its other props
 * stay.
 */
export const galleryScreen: ThemePageDesign = {
  name: '鉴赏 · 放课后纪事',
  drop: ['grid-overlay', 'status', 'close-btn', 'tab-hint', 'footer-left', 'footer-right'],
  place: [
    {
      at: 'back',
      elements: [
        pageBackground({
          id: 'campus-notes-gallery-background',
          name: '鉴赏装饰背景',
          file: 'gallery-background.png',
        }),
      ],
    },
    { before: 'gallery-tabs', elements: [closeButton({ id: 'close-btn', at: [1701, 80] })] },
    { after: 'cg-image', elements: LOCKED_PHOTO },
    { after: 'music-player/surface', elements: CASSETTE },
  ],
  change: {
    mask: CLEAR_MASK,
    ...pageHeading('MEMORY ALBUM', '鉴赏'),
    'gallery-tabs': { ...PAGE_TABS, props: { ...PAGE_TABS.props, tabs: ['相片', '音乐', '回忆'] } },
    'cg-gallery': widget('相册还是空的，去故事里拍下第一张吧', ALBUM_CSS, { gap: 30 }),
    'music-gallery': widget('还没有听过的旋律', TRACKS_CSS),
    'fragment-gallery': widget('还没有写下的回忆', ALBUM_CSS, { gap: 30 }),

    surface: { style: { ...PRINT, customCss: PRINT_CSS } },
    'cg-item': { rect: rectOf(PHOTO) },
    'cg-item/surface': { rect: rectOf(PHOTO) },
    'cg-image': { rect: rectOf(PICTURE), style: { radius: 1 } },
    'cg-title': {
      rect: rectOf([18, 246, 236, 42]),
      style: writing({ size: 21, color: INK.navy, spacing: 1 }),
    },
    'cg-index': {
      rect: rectOf([254, 248, 64, 38]),
      style: { ...figures(19), textAlign: 'right' },
      props: { text: '{{item.index}}' },
    },
    'cg-detail/surface': { style: { fill: '#fffdf7', customCss: undefined } },
    'cg-detail-title': { style: writing({ size: 24, color: INK.navy, spacing: 2 }) },
    'cg-detail-close': { style: { ...roundButton.style, radius: 7, ...writing({ size: 17, color: INK.navy }) } },

    'cg-character-tabs/cg-character-tabs': {
      style: { ...characterTabs.style, fontSize: 18, fontWeight: 700, radius: 6 },
      props: characterTabs.props,
    },

    'track-index': { style: figures(19) },
    'track-title': { style: writing({ size: 21, color: INK.navy, spacing: 1 }) },
    'track-artist': { style: note(14) },
    'track-status': { style: note(14, INK.tabRed) },
    'music-player': { rect: PLAYER },
    'music-player/surface': { rect: PLAYER },
    'player-eyebrow': {
      rect: rectOf([56, 79, 248, 42]),
      style: writing({ size: 17, color: INK.tabRed, spacing: 5, align: 'center' }),
    },
    'player-title': { style: writing({ size: 24, color: INK.navy, spacing: 2, align: 'center' }) },
    'player-description': { style: note(14) },
    'player-previous': roundButton,
    'player-next': roundButton,
    'player-toggle': { style: { ...roundButton.style, fill: INK.navy, color: '#f6d58c' } },
    'player-waveform-bar': { style: { fill: INK.tabRed } },

    'fragment-image': { rect: rectOf([12, 12, 336, 140]), style: { radius: 1 } },
    'fragment-index': {
      rect: rectOf([20, 20, 44, 26]),
      style: {
        ...figures(17),
        color: INK.navy,
        textAlign: 'center',
        customCss: 'background: rgba(255,253,247,.9); border-radius: 3px;',
      },
      props: { text: '{{item.index}}' },
    },
    'fragment-status': { style: note(14, INK.tabRed) },
    'fragment-title': { style: writing({ size: 21, color: INK.navy, spacing: 1 }) },
    'fragment-description': { style: note(14) },

    'pagination-previous': pageArrow,
    'pagination-next': pageArrow,
    'pagination-label': { style: { ...figures(19), color: '#303b42', letterSpacing: 2 } },
    'scrollbar-track': { style: { fill: 'rgba(20,50,87,.18)', borderWidth: 0 } },
    'scrollbar-thumb': { style: { fill: INK.navy } },
  },
}
