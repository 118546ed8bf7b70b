/*
 * Dresses the gallery with its three widgets for pictures, music and scenes, which share one area
 * below the tabs. The base looks come from the theme's system page, and small style constants are
 * spread into the single parts, with differences written after the spread. Entries in the change
 * object replace earlier ones of the same key as a whole, so the order of its spreads matters.
 */
import type { VisualUIProps, VisualUIRect } from '@engine/types/visual-ui'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { BUTTON_CSS, MASCOT_FONT, PALETTE, ROSE } from './look'
import { BUTTON, PAGE_FRAME, PAGER, SCROLLBAR, TITLE_ACCENT } from './system-page'

/**
 * The tabs end at 248 + 48 = 296, 30 px above this area, and both run from 120 to 1800. The three
 * widgets hold this same object, so nothing may write to it.
 */
const WIDGET_RECT: VisualUIRect = { x: 120, y: 326, w: 1680, h: 680 }

/**
 * Goes to the bare surface key; the surface of the picture detail has a darker fill and no border
 * of its own.
 */
const CARD: ElementEdit = {
  style: { fill: 'rgba(24,18,30,0.72)', borderColor: PALETTE.border, borderWidth: 1, radius: 18 },
}
/**
 * Has no font size. Parts that need one add it, while the detail and player titles leave it unset.
 */
const TITLE = { fontFamily: MASCOT_FONT, color: PALETTE.text, fontWeight: 600 }
const FAINT = { fontFamily: MASCOT_FONT, color: PALETTE.textMuted }

/** White for the chosen one, like the theme's buttons. */
const PILLS: VisualUIProps = {
  variant: 'pill',
  activeFill: '#ffffff',
  inactiveFill: 'rgba(24,18,30,0.6)',
  hoverFill: 'rgba(251,113,133,0.28)',
  inactiveColor: PALETTE.textMuted,
  hoverColor: '#ffffff',
  containerBorderColor: PALETTE.border,
}

/**
 * The extra props come last and can override the accent colour or the empty text. Without them, as
 * for the music, the spread adds nothing.
 */
function widget(emptyText: string, props?: VisualUIProps): ElementEdit {
  return { rect: WIDGET_RECT, style: { radius: 18 }, props: { emptyText, accentColor: PALETTE.accentStrong, ...props } }
}

/**
 * PAGE_FRAME is spread first, and the title then spreads PAGE_FRAME.title again, because its own
 * entry would otherwise lose everything the frame sets. The undefined weight and customCss cancel
 * the frame's values in this edit. The close button does not spread the frame's entry, so only
 * what is written here applies. PAGER and SCROLLBAR come last and win over equal keys above them.
 */
export const galleryScreen: ThemePageDesign = {
  drop: ['grid-overlay', 'status', 'tab-hint', 'footer-left', 'footer-right'],
  place: [
    {
      after: 'title',
      elements: [
        {
          id: 'mascot-gallery-accent',
          type: 'rect',
          name: '标题短横线',
          rect: { x: 120, y: 212, w: 72, h: 4 },
          anchor: 'tl',
          style: { ...TITLE_ACCENT.style, radius: 999 },
        },
      ],
    },
  ],
  change: {
    ...PAGE_FRAME,
    // The heading and the way back stand where the other pages have them.
    title: {
      ...PAGE_FRAME.title,
      rect: { x: 118, y: 122, w: 800, h: 80 },
      style: { ...PAGE_FRAME.title?.style, fontSize: 56, fontWeight: undefined, customCss: undefined },
      props: { text: '鉴赏' },
    },
    'close-btn': {
      rect: { x: 1748, y: 118 },
      style: { ...BUTTON.style, fontSize: 22 },
      props: { ...BUTTON.props, text: '✕' },
    },
    'gallery-tabs': {
      rect: { x: 120, y: 248, w: 1680, h: 48 },
      style: {
        fontFamily: MASCOT_FONT,
        fontSize: 20,
        fontWeight: undefined,
        letterSpacing: 1,
        color: PALETTE.text,
        borderColor: PALETTE.accent,
        radius: 8,
        textShadows: [],
        customCss: undefined,
      },
      props: { tabs: ['图片', '音乐', '回想'], inactiveColor: 'rgba(247,244,249,0.55)', gap: 8, barHeight: 48 },
    },
    'cg-gallery': widget('还没有收集到图片', { gap: 28 }),
    'music-gallery': widget('还没有收集到音乐'),
    'fragment-gallery': widget('还没有可以回想的剧情', { gap: 28 }),

    surface: CARD,
    'cg-image': { rect: { x: 8, y: 8, w: 304, h: 160 }, style: { radius: 12 } },
    'cg-title': { rect: { x: 18, y: 173, w: 236, h: 30 }, style: { ...TITLE, fontSize: 16 } },
    'cg-index': {
      rect: { x: 256, y: 175, w: 48, h: 26 },
      style: { ...FAINT, color: PALETTE.accentStrong, fontSize: 15, textAlign: 'right' },
      props: { text: '{{item.index}}' },
    },
    'cg-detail/surface': { style: { fill: 'rgba(10,6,14,0.94)', borderWidth: 0, radius: 18 } },
    'cg-detail-title': { style: TITLE },
    'cg-detail-close': { ...BUTTON, style: { ...BUTTON.style, fontSize: 17 } },
    'cg-character-tabs/cg-character-tabs': {
      style: { color: ROSE, fontFamily: MASCOT_FONT, radius: 14 },
      props: PILLS,
    },

    'track-index': { style: { ...FAINT, color: PALETTE.accentStrong } },
    'track-title': { style: { ...TITLE, fontSize: 18 } },
    'track-artist': { style: { ...FAINT, fontSize: 15 } },
    'track-status': { style: { ...FAINT, color: PALETTE.accentStrong } },
    'player-eyebrow': { style: { ...FAINT, fontSize: 14, color: PALETTE.accentStrong, letterSpacing: 1 } },
    'player-title': { style: TITLE },
    'player-description': { style: { ...FAINT, fontSize: 15 } },
    'player-previous': roundButton(15),
    'player-next': roundButton(15),
    'player-toggle': {
      style: {
        fill: `linear-gradient(135deg, ${PALETTE.accent}, ${ROSE})`,
        borderWidth: 0,
        color: '#ffffff',
        customCss: 'box-shadow: 0 12px 30px rgba(225,29,72,0.35);',
      },
    },
    'player-waveform-bar': { style: { fill: PALETTE.accent } },

    'fragment-image': { rect: { x: 8, y: 8, w: 344, h: 148 }, style: { radius: 12 } },
    'fragment-index': { style: { ...TITLE, fontSize: 15 }, props: { text: '{{item.index}}' } },
    'fragment-status': { style: { ...TITLE, fontSize: 15 } },
    'fragment-title': { style: { ...TITLE, fontSize: 18 } },
    'fragment-description': { style: { ...FAINT, fontSize: 15 } },
    ...PAGER,
    ...SCROLLBAR,
  },
}

/**
 * Called above while galleryScreen is being built, which works because function declarations are
 * hoisted; a const arrow function here would throw when the module loads.
 */
function roundButton(fontSize: number): ElementEdit {
  // A radius of 999 is more than half the button, so CSS cuts it down to a full round. BUTTON is
  // copied, not altered, as other entries use it too.
  return { ...BUTTON, style: { ...BUTTON.style, radius: 999, fontSize, customCss: BUTTON_CSS } }
}
