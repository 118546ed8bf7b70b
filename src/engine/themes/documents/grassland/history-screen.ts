// Set like a play: who speaks stands left of a gold thread, and what they say right of it.
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ThemePageDesign } from '../theme-design'
import { BODY_FONT, HEADING_FONT, LATIN_FONT, PALETTE, PLAIN_STYLE, UNTOUCHABLE_CSS } from './look'
import { drawnBackground, lozengeImage } from './ornaments'
import { PAGE_FRAME, SMALL_BUTTON, TITLE_RULE } from './system-page'

/** Each row is as wide as the list without its padding, so that the template is not stretched. */
const ROW = { w: 1416, h: 92 }
/** As high as one line of text. A longer text grows downwards from here. */
const LINE = { y: 26, h: 40 }
/** A little lower, as what spans the text's height grows with it, and its writing would move down. */
const MARGIN_NOTE = { y: LINE.y + 1, h: LINE.h - 2 }
const THREAD_X = 370

const MARKED_SURFACE = ['choice', 'voice-playing']
  .map((mark) => `& [data-history-${mark}] [data-visual-ui-template-role="surface"] > div`)
  .join(', ')

const LIST_CSS = [
  '& [data-visual-ui-smart] { backdrop-filter: none; }',
  '& [data-visual-ui-smart] > [aria-hidden] { display: none; }',
  // Lines fade out at both ends instead of being cut.
  '& [data-visual-ui-smart] { mask-image: linear-gradient(transparent, #000 36px, #000 calc(100% - 36px), transparent); }',
  `${MARKED_SURFACE} { border: 0 !important; background: linear-gradient(90deg, transparent, rgba(227,200,143,.16) 24%, rgba(227,200,143,.1) 60%, transparent) !important; }`,
].join(' ')

export const historyScreen: ThemePageDesign = {
  firstTemplateId: 'mtxhmk1q-3128',
  drop: ['hint'],
  place: [
    {
      before: 'history-index',
      elements: [
        {
          id: 'grassland-history-thread',
          type: 'rect',
          name: '时间线',
          rect: { x: THREAD_X, y: 0, w: 1, h: ROW.h },
          anchor: 'c',
          style: { ...PLAIN_STYLE, fill: 'rgba(227,200,143,.34)' },
        },
        {
          id: 'grassland-history-stone',
          type: 'rect',
          name: '时间线菱形',
          rect: { x: THREAD_X - 6.5, y: LINE.y + LINE.h / 2 - 7, w: 14, h: 14 },
          anchor: 'c',
          style: { ...PLAIN_STYLE, customCss: `${drawnBackground(lozengeImage())} ${UNTOUCHABLE_CSS}` },
        },
      ],
    },
  ],
  change: {
    ...PAGE_FRAME,
    eyebrow: { ...PAGE_FRAME.eyebrow, props: { text: 'HISTORY' } },
    'title-accent': TITLE_RULE,
    'history-list': {
      rect: rectOf([220, 222, 1480, 800]),
      style: {
        ...PLAIN_STYLE,
        fontFamily: HEADING_FONT,
        fontSize: 26,
        letterSpacing: 4,
        customCss: LIST_CSS,
      },
      props: { accentColor: PALETTE.accent, gap: 0, textAppearances: { empty: { color: PALETTE.textMuted } } },
    },

    'history-item': { rect: ROW },
    /** Shows only behind a choice, and while a voice plays. */
    surface: {
      rect: rectOf([0, 6, ROW.w, ROW.h - 12]),
      style: { fill: 'transparent', borderColor: 'transparent', radius: 2 },
    },
    'history-index': {
      rect: { ...MARGIN_NOTE, x: 20, w: 52 },
      style: { color: 'rgba(227,200,143,.6)', fontFamily: LATIN_FONT, fontSize: 15, letterSpacing: 1 },
    },
    'history-speaker': {
      rect: { ...MARGIN_NOTE, x: 76, w: THREAD_X - 104 },
      style: {
        color: PALETTE.accentStrong,
        fontFamily: HEADING_FONT,
        fontSize: 24,
        fontWeight: 400,
        letterSpacing: 2,
        textAlign: 'right',
        // A long name has room for two lines.
        customCss: 'line-height: 1.15;',
      },
    },
    'history-text': {
      rect: rectOf([THREAD_X + 32, LINE.y, 880, LINE.h]),
      style: {
        color: '#f8f1e2',
        fontFamily: BODY_FONT,
        fontSize: 24,
        fontWeight: 400,
        letterSpacing: 1,
        customCss: `line-height: ${LINE.h}px;`,
      },
    },
    'history-voice': {
      rect: rectOf([1336, LINE.y - 2, 44, 44]),
      style: { ...SMALL_BUTTON.style, fontSize: 16 },
    },
  },
}
