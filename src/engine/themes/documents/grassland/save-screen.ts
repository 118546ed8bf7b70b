/*
 * Restyles the save page: its frame and title, the grid of slots, the parts of a slot, the pager
 * and the scrollbar. The frame, card, pager and scrollbar come ready-made from the system page, so
 * a change there also shows here. Spreads and single edits fill one object, in which a later entry
 * replaces an earlier one with the same id.
 */
import type { ThemePageDesign } from '../theme-design'
import { BODY_FONT, FINE_TEXT_CSS, HEADING_FONT, LATIN_FONT, PALETTE, PLAIN_STYLE } from './look'
import { wingedBackground } from './ornaments'
import { CARD, PAGE_FRAME, PAGER, SCROLLBAR, TITLE_RULE } from './system-page'

/**
 * Slot rects count from the slot's own corner and are mirrored about x = 180: the image runs from
 * 7 to 353, the texts from 16 to 344. The index lies on the image's corner and so brings its own
 * dark ground. On the empty slot, two wings of 96 leave 220 - 192 = 28 between them.
 */
export const saveScreen: ThemePageDesign = {
  firstTemplateId: 'mtxhmk1v-3455',
  change: {
    ...PAGE_FRAME,
    'title-accent': TITLE_RULE,
    'save-grid': {
      rect: { x: 120, y: 236, w: 1680, h: 772 },
      style: {
        radius: 2,
        customCss: `& > div { --vui-save-focus: ${PALETTE.accentStrong}; --vui-save-hover-border: ${PALETTE.accent}; }`,
      },
    },
    surface: CARD,
    'save-empty-slot/surface': { style: { fill: 'linear-gradient(180deg, rgba(43,52,80,.5), rgba(29,36,56,.5))' } },
    'slot-image': { rect: { x: 7, y: 7, w: 346, h: 160 }, style: { radius: 0 } },
    'slot-index': {
      rect: { x: 7, y: 7, w: 48, h: 24 },
      style: {
        ...PLAIN_STYLE,
        fontFamily: LATIN_FONT,
        fontSize: 17,
        letterSpacing: 1,
        color: PALETTE.accentStrong,
        textAlign: 'center',
        customCss: `background: rgba(20,26,42,.86); ${FINE_TEXT_CSS}`,
      },
      props: { text: '{{slot.index}}' },
    },
    'slot-text': {
      rect: { x: 16, y: 170, w: 328, h: 22 },
      style: { ...PLAIN_STYLE, fontFamily: BODY_FONT, fontSize: 20, color: '#fbf4e4', customCss: FINE_TEXT_CSS },
    },
    'slot-time': {
      rect: { x: 16, y: 193, w: 328, h: 17 },
      style: {
        ...PLAIN_STYLE,
        fontFamily: LATIN_FONT,
        fontSize: 16,
        letterSpacing: 1,
        color: PALETTE.accent,
        customCss: FINE_TEXT_CSS,
      },
    },
    'slot-empty': {
      rect: { x: 70, y: 94, w: 220, h: 32 },
      style: {
        ...PLAIN_STYLE,
        fontFamily: HEADING_FONT,
        fontSize: 26,
        color: PALETTE.textFaint,
        textAlign: 'center',
        customCss: wingedBackground(96),
      },
    },
    ...PAGER,
    ...SCROLLBAR,
  },
}
