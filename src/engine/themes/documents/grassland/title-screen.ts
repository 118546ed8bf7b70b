// The scene stays open. The menu stands in one row on a dusk that rises from the lower edge.
import type { VisualUIElement } from '@engine/types/visual-ui'
import { TITLE_MENU_IDS } from '../../data/document-tools'
import { editEach, TITLE_MENU_NUMBERS } from '../alike'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { FINE_TEXT_CSS, HEADING_FONT, LATIN_FONT, PALETTE, PLAIN_STYLE, shadowBelow, UNTOUCHABLE_CSS } from './look'
import { drawnBackground, glint, pageFrame, pulse, wingedBackground } from './ornaments'

/** Opacity in percent by height in percent. It grows evenly to the eye, with no edge on a bright scene. */
const DUSK = [
  [0, 40],
  [7, 16],
  [18, 0],
  [46, 0],
  [56, 14],
  [65, 44],
  [74, 72],
  [86, 88],
  [100, 94],
]
/**
 * Each pair becomes one stop, so [7, 16] gives "rgb(18 24 38 / 16%) 7%". Keep the heights rising,
 * since CSS moves a stop that lies before its forerunner up to it. The two zero stops at 18% and
 * 46% leave the band between them clear.
 */
const DUSK_CSS = `background: linear-gradient(180deg, ${DUSK.map(([height, opacity]) => `rgb(18 24 38 / ${opacity}%) ${height}%`).join(', ')});`

const ENTRY = { w: 220, h: 60 }
const ENTRY_STEP = 248
/**
 * Centres a row of five: 4 * 248 + 220 = 1212 wide, and 960 - 606 = 354. It is written by hand, so
 * a new width, step or number of entries needs a new value here.
 */
const FIRST_ENTRY_X = 354
const ENTRY_Y = 860
/**
 * Read by position, like ENTRY_NUMBERS, so both must keep the order and length of TITLE_MENU_IDS.
 * An id past the end would get an undefined text.
 */
const ENTRY_TEXTS = ['开始', '读取', '鉴赏', '设置', '离开']
const ENTRY_NUMBERS = ['I', 'II', 'III', 'IV', 'V']
const LAST_ENTRY_DELAY_MS = 540
const HOVER_COLOR = '#f8dfa2'

/**
 * Counts back from the last entry, so the row finishes at the same moment however many entries it
 * has. Five ids give 300, 360, 420, 480 and 540 ms; more than ten would make the first delay
 * negative.
 */
const entryDelay = (index: number) => LAST_ENTRY_DELAY_MS - 60 * (TITLE_MENU_IDS.length - 1 - index)

const ENTRY_CSS = [
  'white-space: nowrap; justify-content: center; text-align: center;',
  `transition: color 180ms ease; ${FINE_TEXT_CSS}`,
  `&:hover { background: none; color: ${HOVER_COLOR}; }`,
  `&:focus-visible { outline: 2px solid ${PALETTE.accent}; outline-offset: 6px; }`,
].join(' ')

/**
 * The index alone sets column, text and delay: index 2 stands at 354 + 2 * 248 = 850 and enters
 * after 420 ms in a row of five. All leave together, without delay.
 */
function entry(index: number): ElementEdit {
  return {
    rect: { x: FIRST_ENTRY_X + ENTRY_STEP * index, y: ENTRY_Y, ...ENTRY },
    anchor: 'b',
    style: {
      ...PLAIN_STYLE,
      fontFamily: HEADING_FONT,
      fontSize: 31,
      letterSpacing: 5,
      color: '#fbf4e4',
      textAlign: 'center',
      textShadows: [shadowBelow(1, 2, 'rgba(10,16,34,.75)'), shadowBelow(3, 10, 'rgba(10,16,34,.45)')],
      customCss: ENTRY_CSS,
    },
    props: {
      text: ENTRY_TEXTS[index],
      hoverFill: 'transparent',
      hoverColor: HOVER_COLOR,
      pressedOffsetY: 1,
      pressedScale: 98,
      transitionMs: 180,
    },
    animation: {
      enter: { preset: 'rise', durationMs: 420, delayMs: entryDelay(index) },
      exit: { preset: 'fade', durationMs: 180, delayMs: 0 },
    },
  }
}

/**
 * The small writing of the numerals and of the three tags in the corners. Users spread it first
 * and put their own alignment, size or opacity after it.
 */
const TAG_STYLE = {
  ...PLAIN_STYLE,
  fontFamily: LATIN_FONT,
  fontSize: 15,
  letterSpacing: 3,
  color: PALETTE.accent,
  textShadows: [shadowBelow(1, 3, 'rgba(10,16,34,.7)')],
  customCss: FINE_TEXT_CSS,
}

/**
 * Shares x, width and delay with entry(), so a numeral stays centred over its label and appears
 * along with it. It spans 828 to 848, which leaves 12 px above the label.
 */
function entryNumber(index: number): ElementEdit {
  return {
    rect: { x: FIRST_ENTRY_X + ENTRY_STEP * index, y: ENTRY_Y - 32, w: ENTRY.w, h: 20 },
    anchor: 'b',
    style: { ...TAG_STYLE, fontSize: 15, letterSpacing: 2, textAlign: 'center' },
    props: { text: ENTRY_NUMBERS[index] },
    animation: {
      enter: { preset: 'fade', durationMs: 420, delayMs: entryDelay(index) },
      exit: { preset: 'fade', durationMs: 180, delayMs: 0 },
    },
  }
}

const RULE = { x: 360, y: 772, w: 1200, h: 14 }
/**
 * Also sets the gap in the rule: each wing gets 1200 / 2 - 72 / 2 = 564. The glint's y is 772 +
 * (14 - 72) / 2 = 743, so both have their middle at 779.
 */
const GLINT_SIZE = 72

/**
 * The part goes into the element's id, so it must be unique on this page.
 */
function ornament(part: string, { name, rect, anchor, css }: Ornament): VisualUIElement {
  return {
    id: `grassland-title-${part}`,
    type: 'rect',
    name,
    rect,
    anchor,
    style: { ...PLAIN_STYLE, customCss: `${css} ${UNTOUCHABLE_CSS}` },
    animation: {
      enter: { preset: 'fade', durationMs: 600, delayMs: 240 },
      exit: { preset: 'fade', durationMs: 180, delayMs: 0 },
    },
  }
}

/**
 * The css is joined to UNTOUCHABLE_CSS with only a space, so it has to close its last declaration
 * itself.
 */
interface Ornament extends Pick<VisualUIElement, 'name' | 'rect' | 'anchor'> {
  css: string
}

/**
 * Leaves 28 px on every side of the 1920 by 1080 canvas.
 */
const FRAME = { x: 28, y: 28, w: 1864, h: 1024 }

/**
 * The ornaments are placed after the vignette, the element that carries the dusk, and the glint
 * comes after the rule whose gap it fills. The corner tags keep 70 px from the left and right
 * edges.
 */
export const titleScreen: ThemePageDesign = {
  name: '标题画面 · 握草·原',
  drop: ['top-line'],
  place: [
    {
      after: 'vignette',
      elements: [
        ornament('frame', {
          name: '画框',
          rect: FRAME,
          anchor: 'c',
          css: drawnBackground(pageFrame({ width: FRAME.w, height: FRAME.h })),
        }),
        ornament('rule', {
          name: '菜单装饰线',
          rect: RULE,
          anchor: 'b',
          css: wingedBackground(RULE.w / 2 - GLINT_SIZE / 2),
        }),
        ornament('glint', {
          name: '星光',
          rect: {
            x: 960 - GLINT_SIZE / 2,
            y: RULE.y + (RULE.h - GLINT_SIZE) / 2,
            w: GLINT_SIZE,
            h: GLINT_SIZE,
          },
          anchor: 'b',
          css: `${drawnBackground(glint())} ${pulse('grassland-title-glint')}`,
        }),
      ],
    },
  ],
  change: {
    vignette: { style: { ...PLAIN_STYLE, customCss: `${DUSK_CSS} ${UNTOUCHABLE_CSS}` } },
    'version-tag': {
      rect: { x: 1500, y: 66, w: 350, h: 24 },
      style: { ...TAG_STYLE, textAlign: 'right', opacity: 70 },
    },
    'studio-tag': { rect: { x: 70, y: 992, w: 500, h: 24 }, style: { ...TAG_STYLE, opacity: 70 } },
    copyright: { rect: { x: 1500, y: 992, w: 350, h: 24 }, style: { ...TAG_STYLE, textAlign: 'right', opacity: 70 } },
    ...editEach(TITLE_MENU_NUMBERS, entryNumber),
    ...editEach(TITLE_MENU_IDS, entry),
  },
}
