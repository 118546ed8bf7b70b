/*
 * Arranges the settings page on a grid of fixed measures, from which small helpers work out the
 * place of each card, label and control. The volume settings get a master card and a card of three
 * columns, while the text and display settings use numbered rows of equal height. The exported
 * design combines the helpers' edits by element id and adds the captions, the master card and a
 * button back to the title. Changing a shared measure moves everything derived from it, but
 * several positions are written as plain numbers and have to be adjusted by hand.
 */
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import {
  buttonCss,
  campusPicture,
  closeButton,
  INK,
  LATIN_FONT,
  PAGE_FONT,
  PAPER_BUTTON,
  pageBackground,
  writing,
} from './look'
import { CLEAR_MASK, PAGE_TABS, pageHeading } from './page-parts'

const LEFT = 272
const WIDTH = 1408
/** Where labels begin and controls end. */
const INNER_LEFT = LEFT + 60
/**
 * Comes to 1620. Rows subtract a control's width from it, so sliders, selects and switches end on
 * the same line.
 */
const INNER_RIGHT = LEFT + WIDTH - 60
/**
 * Top of the first row and of the master volume card.
 */
const TOP = 272
/**
 * Row r starts at 272 + 140r, so row 3 runs from 692 to 832. The helpers centre their control in
 * it: a 68px select starts 36px down, a 54px switch 43px down.
 */
const ROW_HEIGHT = 140
/**
 * About 469.33, so columns after the first start at fractions of a pixel.
 */
const THIRD = WIDTH / 3

/**
 * Ties the added volume elements to the first tab. Without it they would not belong to the volume
 * settings.
 */
const VOLUME_TAB = { of: 'settings-tabs', index: 0 }
const RULE = 'rgba(112,103,87,.3)'

/**
 * `ruledCardCss` reads the fill again, because its `!important` background replaces the normal
 * one. There the fill comes last, the only layer of a CSS background that may be a plain colour.
 */
const CARD: VisualUIStyle = {
  fill: 'rgba(255,253,247,.94)',
  borderColor: 'rgba(107,100,86,.2)',
  borderWidth: 2,
  radius: 14,
  opacity: 100,
}
const CARD_SHADOW = 'box-shadow: 0 5px 12px rgba(65,55,40,.13);'

/** The lines are on the body, as its fill would cover what the box around it paints. */
const ruledCardCss = (lines: readonly string[]) =>
  `& > div { background: ${lines.map((line) => `${line} no-repeat`).join(', ')}, ${CARD.fill} !important; } ${CARD_SHADOW}`

/**
 * `more` is spread last, so a `customCss` in it replaces the shadow. That is why `ruledCardCss`
 * appends CARD_SHADOW itself.
 */
const card = (at: RectRow, more: VisualUIStyle = {}): ElementEdit => ({
  rect: rectOf(at),
  anchor: 'tl',
  style: { ...CARD, customCss: CARD_SHADOW, ...more },
})

/**
 * Leaves 8px free above and below, so neighbouring cards are 16px apart: row 0 covers 280 to 404
 * and row 1 starts at 420.
 */
const rowCard = (row: number) => card([LEFT, TOP + row * ROW_HEIGHT + 8, WIDTH, ROW_HEIGHT - 16])

const label = (x: number, y: number, size = 32): ElementEdit => ({
  rect: rectOf([x, y, 420, 60]),
  anchor: 'tl',
  style: writing({ size, color: INK.navy, spacing: 4 }),
})

/** In a row of its own, from the top of the page. */
const rowLabel = (row: number) => label(INNER_LEFT, TOP + row * ROW_HEIGHT + 40)

/** A pencil draws the value as a line. */
const slider = (at: RectRow, more: VisualUIElement['props'] = {}): ElementEdit => ({
  rect: rectOf(at),
  anchor: 'tl',
  style: { fontSize: 34, color: INK.navy, fill: 'rgba(46,64,83,.17)', borderColor: INK.tabRed },
  props: {
    trackHeight: 6,
    trackRadius: 3,
    thumbImage: campusPicture('slider-pencil.svg'),
    thumbSize: 120,
    thumbShadow: 'none',
    valueFontFamily: LATIN_FONT,
    valueWidth: 84,
    valueGap: 34,
    ...more,
  },
})

/**
 * Starts at 800, 48px after the label's box ends at 752, and is 820 wide.
 */
const rowSlider = (row: number) => slider([800, TOP + row * ROW_HEIGHT + 30, INNER_RIGHT - 800, 80])

const select = (row: number): ElementEdit => ({
  rect: rectOf([INNER_RIGHT - 380, TOP + row * ROW_HEIGHT + 36, 380, 68]),
  anchor: 'tl',
  style: {
    fontFamily: PAGE_FONT,
    fontSize: 25,
    fontWeight: 700,
    color: INK.navy,
    fill: 'rgba(250,246,237,.92)',
    borderColor: 'rgba(46,64,83,.5)',
    borderWidth: 2,
    radius: 8,
  },
  props: {
    menuFill: '#fffaf0',
    menuBorderColor: 'rgba(46,64,83,.4)',
    menuShadowColor: 'rgba(65,55,40,.26)',
    menuSelectedFill: 'rgba(207,81,65,.14)',
    menuHoverFill: 'rgba(46,64,83,.1)',
  },
})

const toggle = (row: number): ElementEdit => ({
  rect: rectOf([INNER_RIGHT - 108, TOP + row * ROW_HEIGHT + 43, 108, 54]),
  anchor: 'tl',
  style: { borderColor: INK.tabRed },
  props: {
    trackOffFill: 'rgba(46,64,83,.2)',
    trackOffBorderColor: 'rgba(46,64,83,.28)',
    thumbOnFill: '#fffdf6',
    thumbOffFill: '#fffdf6',
  },
})

/**
 * `name` has to match the template's ids, as in 'vol-bgm-label' and 'vol-bgm-slider'.
 */
const volume = (column: number, name: string): Record<string, ElementEdit> => {
  // Each column is inset by 44px, so column 2 starts at about 1254.67.
  const x = LEFT + column * THIRD + 44
  // The slider's box begins almost level with the label and is 200 high, which lets the value at
  // its top right share the label's line. A width of THIRD - 104 leaves 60px to the column's right
  // edge.
  return {
    [`vol-${name}-label`]: label(x, 574),
    [`vol-${name}-slider`]: slider([x, 576, THIRD - 104, 200], { valuePosition: 'top-right' }),
  }
}

interface Caption {
  id: string
  text: string
  /**
   * The top left corner, in page coordinates like the cards, not relative to a card.
   */
  at: readonly [x: number, y: number]
}

const volumeCaption = ({ id, text, at: [x, y] }: Caption): VisualUIElement => ({
  id,
  type: 'text',
  name: `文字_${text}`,
  rect: rectOf([x, y, 360, 26]),
  anchor: 'tl',
  tab: VOLUME_TAB,
  style: { fontFamily: LATIN_FONT, fontSize: 16, color: INK.gold, letterSpacing: 3, opacity: 100 },
  animation: {
    enter: { preset: 'fade', durationMs: 280, delayMs: 160 },
    exit: { preset: 'fade', durationMs: 160, delayMs: 0 },
  },
  props: { text },
})

/**
 * Buttons are 326 wide and set 348 apart, which leaves gaps of 22px: 486, 834, and then 1182 for
 * RETURN_BUTTON. The paper style comes first so that the smaller type replaces its size of 25.
 */
const footButton = (x: number): ElementEdit => ({
  rect: rectOf([x, 913, 326, 81]),
  anchor: 'tl',
  style: { ...PAPER_BUTTON, fontSize: 22, letterSpacing: 4, radius: 7 },
})

/**
 * Repeats the size of `footButton` by hand, so the two have to change together. The gradient is
 * `!important` in order to win over the plain navy fill.
 */
const RETURN_BUTTON: VisualUIElement = {
  id: 'campus-return-title-button',
  type: 'button',
  name: '按钮_✵  返回标题画面',
  rect: rectOf([1182, 913, 326, 81]),
  anchor: 'tl',
  style: {
    fontFamily: PAGE_FONT,
    fontSize: 22,
    fontWeight: 600,
    letterSpacing: 4,
    color: '#e6bc65',
    fill: INK.navy,
    borderColor: '#b8914c',
    borderWidth: 1,
    radius: 7,
    opacity: 100,
    customCss: buttonCss({
      rest: 'background: linear-gradient(95deg, #173655, #1e405f 56%, #183451) !important; box-shadow: inset 0 0 0 2px rgba(234,189,93,.18), 0 6px 14px rgba(37,42,45,.2);',
      easedMs: { filter: 160, transform: 180, 'box-shadow': 160 },
      raised:
        'filter: brightness(1.05); transform: translateY(-2px); color: #e6bc65; box-shadow: inset 0 0 0 2px rgba(234,189,93,.22), 0 10px 20px rgba(23,48,77,.22);',
      pressed: 'transform: translateY(0) scale(.985);',
    }),
  },
  animation: {
    enter: { preset: 'rise', durationMs: 360, delayMs: 210 },
    exit: { preset: 'sink', durationMs: 200, delayMs: 0 },
  },
  props: {
    text: '✵  返回标题画面',
    hoverScale: 100,
    pressedScale: 98,
    pressedOffsetY: 1,
    transitionMs: 160,
    hoverColor: '#e6bc65',
    focusRingColor: 'rgba(206,69,55,.34)',
    focusRingWidth: 3,
  },
  events: { onClick: { type: 'system.openSlot', slot: 'title' } },
}

/**
 * The template's 'close-btn' is dropped and a new button takes over its id. The captions' order
 * must follow the `volume` calls: MUSIC over bgm, SOUND EFFECTS over se, VOICE over voice. Row
 * numbers start again at 0 for the display settings, whose cards therefore occupy the same area as
 * the text card. The dashed lines are placed relative to their card, so the text card has them at
 * 140, 280 and 420, exactly between its four rows.
 */
export const settingsScreen: ThemePageDesign = {
  name: '系统设置 · 放课后纪事',
  drop: ['title-accent', 'close-btn', 'vol-title', 'text-title', 'display-title', 'button-mrvvhi2h-2'],
  place: [
    {
      at: 'back',
      elements: [
        pageBackground({
          id: 'campus-notes-settings-background',
          name: '系统设置装饰背景',
          file: 'settings-background.png',
        }),
      ],
    },
    {
      before: 'settings-tabs',
      elements: [closeButton({ id: 'close-btn', at: [1701, 80] })],
    },
    {
      after: 'vol-card',
      elements: [
        {
          id: 'campus-volume-master',
          type: 'rect',
          name: '矩形_主音量卡片',
          rect: rectOf([LEFT, TOP, WIDTH, 240]),
          anchor: 'tl',
          tab: VOLUME_TAB,
          style: { ...CARD, customCss: CARD_SHADOW },
          animation: {
            enter: { preset: 'rise', durationMs: 340, delayMs: 40 },
            exit: { preset: 'sink', durationMs: 200, delayMs: 0 },
          },
        },
        volumeCaption({ id: 'campus-volume-master-caption', text: 'MASTER VOLUME', at: [INNER_LEFT, 414] }),
        ...['MUSIC', 'SOUND EFFECTS', 'VOICE'].map((text, column) =>
          volumeCaption({ id: `campus-volume-caption-${column + 1}`, text, at: [LEFT + column * THIRD + 44, 632] }),
        ),
      ],
    },
    { at: 'front', elements: [RETURN_BUTTON] },
  ],
  change: {
    mask: CLEAR_MASK,
    ...pageHeading('SETTINGS'),
    'settings-tabs': PAGE_TABS,

    'vol-card': card([LEFT, 540, WIDTH, 290], {
      customCss: ruledCardCss(
        [1, 2].map(
          (column) =>
            `repeating-linear-gradient(0deg,${RULE} 0 6px,transparent 6px 12px) ${column * THIRD}px 36px / 2px 218px`,
        ),
      ),
    }),
    'vol-master-label': label(INNER_LEFT, 344, 44),
    'vol-master-slider': slider([700, 342, INNER_RIGHT - 700, 100]),
    ...volume(0, 'bgm'),
    ...volume(1, 'se'),
    ...volume(2, 'voice'),

    'text-card': card([LEFT, TOP, WIDTH, 4 * ROW_HEIGHT], {
      customCss: ruledCardCss(
        [1, 2, 3].map(
          (row) =>
            `repeating-linear-gradient(90deg,${RULE} 0 6px,transparent 6px 12px) 60px ${row * ROW_HEIGHT}px / ${WIDTH - 120}px 2px`,
        ),
      ),
    }),
    'speed-label': rowLabel(0),
    'speed-slider': rowSlider(0),
    'auto-speed-label': rowLabel(1),
    'auto-speed-slider': rowSlider(1),
    'skip-label': rowLabel(2),
    'skip-select': select(2),
    'stopvoice-label': rowLabel(3),
    'stopvoice-switch': toggle(3),

    'display-card': rowCard(0),
    'display-label': rowLabel(0),
    'display-switch': toggle(0),
    'language-card': rowCard(1),
    'language-label': rowLabel(1),
    'language-select': select(1),
    'voice-card': rowCard(2),
    'voice-label': rowLabel(2),
    'voice-select': select(2),

    'reset-btn': footButton(486),
    'button-mrvvgpma-1': footButton(834),
  },
}
