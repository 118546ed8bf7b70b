/*
 * Dresses the gallery page by editing the stock elements: it drops some captions, adds a rule
 * after the title, and restyles the frame, the tabs, three galleries and the parts of their
 * templates. Shared edits from the system page are spread in first where this page adjusts them,
 * so the order within `change` matters. The text styles below leave out the font size, which is
 * added at each use or left as the element has it.
 */
import type { VisualUIProps, VisualUIRect } from '@engine/types/visual-ui'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { BODY_FONT, HEADING_FONT, LATIN_FONT, PALETTE } from './look'
import { CARD, PAGE_FRAME, PAGER, SCROLLBAR, SMALL_BUTTON, TAB_BAR, TITLE_RULE } from './system-page'

/**
 * The three galleries lie on this same rectangle. It starts 30 below the tab bar, which ends at y
 * 282 (222 + 60), and is as wide as the bar.
 */
const WIDGET_RECT: VisualUIRect = { x: 120, y: 312, w: 1680, h: 690 }

const TITLE = { fontFamily: HEADING_FONT, fontWeight: 400, color: '#fbf4e4', letterSpacing: 1 }
/**
 * `track-index` uses this as it stands and so keeps its own font size, because styles are merged
 * member by member.
 */
const FIGURES = { fontFamily: LATIN_FONT, fontWeight: 400, color: PALETTE.accent }
/**
 * The status texts put a stronger colour after the spread, which replaces the muted one.
 */
const NOTE = { fontFamily: BODY_FONT, fontWeight: 400, color: PALETTE.textMuted }

/**
 * The caller's props come last and can override the two set here. The music gallery passes no gap,
 * so it keeps the one it has.
 */
function widget(emptyText: string, props?: VisualUIProps): ElementEdit {
  return { rect: WIDGET_RECT, style: { radius: 2 }, props: { emptyText, accentColor: PALETTE.accent, ...props } }
}

/**
 * `surface` styles that part in every template. The more exact "cg-detail/surface" is applied
 * after it, wherever it is written, and its `customCss: undefined` takes the card's CSS away
 * again. Replacing `props` on a spread frame edit drops all props of the shared edit, not just the
 * text. The pager and the scrollbar are spread last, so their keys would replace equal ones above.
 */
export const galleryScreen: ThemePageDesign = {
  drop: ['grid-overlay', 'status', 'tab-hint', 'footer-left', 'footer-right'],
  place: [
    {
      after: 'title',
      elements: [{ id: 'grassland-gallery-rule', type: 'rect', name: '标题装饰线', ...TITLE_RULE }],
    },
  ],
  change: {
    ...PAGE_FRAME,
    eyebrow: { ...PAGE_FRAME.eyebrow, props: { text: 'GALLERY' } },
    title: { ...PAGE_FRAME.title, props: { text: '鉴赏' } },
    'close-btn': { ...PAGE_FRAME['close-btn'], props: { text: '✕' } },
    'gallery-tabs': {
      ...TAB_BAR,
      rect: { x: 120, y: 222, w: 1680, h: 60 },
      props: { ...TAB_BAR.props, tabs: ['图片', '音乐', '回想'], gap: 24, barHeight: 60 },
    },
    'cg-gallery': widget('云海之上，还没有点亮的画面', { gap: 28 }),
    'music-gallery': widget('风里还没有传来旋律'),
    'fragment-gallery': widget('还没有可以回想的故事', { gap: 28 }),

    surface: CARD,
    'cg-image': { rect: { x: 8, y: 8, w: 304, h: 162 }, style: { radius: 0 } },
    'cg-title': { rect: { x: 14, y: 173, w: 236, h: 30 }, style: { ...TITLE, fontSize: 17 } },
    'cg-index': {
      rect: { x: 250, y: 175, w: 56, h: 26 },
      style: { ...FIGURES, fontSize: 15, textAlign: 'right' },
      props: { text: '{{item.index}}' },
    },
    'cg-detail/surface': { style: { fill: 'rgba(14,18,30,.97)', customCss: undefined } },
    'cg-detail-title': { style: { ...TITLE, fontSize: 22 } },
    'cg-detail-close': { style: { ...SMALL_BUTTON.style, fontSize: 17 } },
    'cg-character-tabs/cg-character-tabs': {
      style: { color: PALETTE.onAccent, fontFamily: BODY_FONT, radius: 2 },
      props: {
        activeFill: PALETTE.accent,
        inactiveFill: 'rgba(40,49,73,.7)',
        hoverFill: 'rgba(227,200,143,.22)',
        inactiveColor: PALETTE.textMuted,
        hoverColor: PALETTE.text,
        containerBorderColor: 'rgba(201,169,110,.4)',
        activeFontWeight: 500,
      },
    },

    'track-index': { style: FIGURES },
    'track-title': { style: { ...TITLE, fontSize: 18 } },
    'track-artist': { style: { ...NOTE, fontSize: 15 } },
    'track-status': { style: { ...NOTE, color: PALETTE.accentStrong } },
    'player-eyebrow': { style: { ...FIGURES, fontSize: 14, letterSpacing: 2 } },
    'player-title': { style: { ...TITLE, fontSize: 22 } },
    'player-description': { style: { ...NOTE, fontSize: 15 } },
    'player-previous': SMALL_BUTTON,
    'player-next': SMALL_BUTTON,
    'player-toggle': SMALL_BUTTON,
    'player-waveform-bar': { style: { fill: PALETTE.accent, radius: 0 } },

    'fragment-image': { rect: { x: 8, y: 8, w: 344, h: 148 }, style: { radius: 0 } },
    'fragment-index': {
      rect: { x: 20, y: 16 },
      style: { ...FIGURES, fontSize: 14 },
      props: { text: '{{item.index}}' },
    },
    'fragment-status': { style: { ...NOTE, fontSize: 15, color: PALETTE.accentStrong } },
    'fragment-title': { style: { ...TITLE, fontSize: 19 } },
    'fragment-description': { style: { ...NOTE, fontSize: 15 } },
    ...PAGER,
    ...SCROLLBAR,
  },
}
