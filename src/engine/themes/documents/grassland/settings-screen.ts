/*
 * Computes the settings page from a few measures: card tops and heights stack up, rows hang from
 * the card tops, and each setting yields one edit for its label and one for its control. The table
 * of settings gives a row position and a kind of control, and inRow merges that position into the
 * shared edit of the kind. The results are spread into the final page together with cards, titles,
 * tabs and buttons. Since all this runs while the module loads, constants have to stand above the
 * code that reads them.
 */
import { editEach, SETTINGS_PARTS } from '../alike'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { BODY_FONT, FINE_TEXT_CSS, HEADING_FONT, LATIN_FONT, PALETTE, PLAIN_STYLE } from './look'
import { lozengeImage } from './ornaments'
import { CARD, PAGE_FRAME, plateCss, TAB_BAR, TITLE_RULE } from './system-page'

const CARD_X = 120
const CARD_WIDTH = 1680
const CARD_TOP = 316
const CARD_GAP = 20
/** Of a card with four rows below its title. */
const TALL_CARD = 536
/** Of one with a title and one row. */
const TITLED_CARD = 196
/** Of one with a row and no title. */
const LOW_CARD = 104

/**
 * From the top of one row to the next: a row of 56 and a space of 48.
 */
const ROW_STEP = 104
const ROW_HEIGHT = 56
/**
 * Rows 0 to 3 begin at 416, 520, 624 and 728. Settings on different cards may share an index,
 * because the three titled cards begin at the same CARD_TOP.
 */
const row = (index: number) => CARD_TOP + 100 + ROW_STEP * index
/**
 * 316 + 196 + 20 = 532, right below the display card. The voice card follows at 532 + 104 + 20 =
 * 656.
 */
const LANGUAGE_CARD_Y = CARD_TOP + TITLED_CARD + CARD_GAP
const VOICE_CARD_Y = LANGUAGE_CARD_Y + LOW_CARD + CARD_GAP
/**
 * Centres a row in a card without a title: (104 - 56) / 2 = 24 below the card's top.
 */
const inLowCard = (cardY: number) => cardY + (LOW_CARD - ROW_HEIGHT) / 2

/**
 * Labels end at 176 + 420 = 596, which leaves 24 before the controls.
 */
const CONTROL_X = 620

const LABEL: ElementEdit = {
  rect: { x: 176, w: 420, h: ROW_HEIGHT },
  style: { ...PLAIN_STYLE, fontSize: 26, letterSpacing: 2, color: '#ece3ce', customCss: FINE_TEXT_CSS },
}
/**
 * The thumb is a drawn stone, stretched evenly from 14 to 28. Its border radius has to go, or a
 * round thumb would cut off the points.
 */
const SLIDER: ElementEdit = {
  rect: { x: CONTROL_X, w: 1110, h: ROW_HEIGHT },
  style: {
    fill: 'rgba(227,200,143,.2)',
    borderColor: PALETTE.accent,
    color: PALETTE.accentStrong,
    fontSize: 24,
    customCss: `& [data-visual-ui-slider-thumb] { background: ${lozengeImage()} center / 100% 100% !important; border-radius: 0 !important; }`,
  },
  props: {
    trackHeight: 4,
    trackRadius: 0,
    thumbSize: 28,
    thumbShadow: 'none',
    valueFontFamily: LATIN_FONT,
    valueGap: 28,
  },
}
const SELECT: ElementEdit = {
  rect: { x: CONTROL_X, w: 400, h: ROW_HEIGHT },
  style: {
    fill: 'rgba(20,26,42,.7)',
    borderColor: 'rgba(201,169,110,.6)',
    borderWidth: 1,
    radius: 2,
    fontFamily: BODY_FONT,
    fontSize: 23,
    color: PALETTE.text,
  },
  props: {
    menuFill: '#1d2438',
    menuBorderColor: PALETTE.borderStrong,
    menuHoverFill: 'rgba(227,200,143,.22)',
    menuSelectedFill: 'rgba(227,200,143,.12)',
  },
}
/**
 * Lower than a row, so inRow moves it down by (56 - 44) / 2 = 6: in row 0 it stands at 422.
 */
const SWITCH: ElementEdit = {
  rect: { x: CONTROL_X, w: 88, h: 44 },
  props: {
    trackOnFill: PALETTE.accent,
    trackOnBorderColor: PALETTE.accentStrong,
    trackOffFill: 'rgba(20,26,42,.7)',
    trackOffBorderColor: 'rgba(201,169,110,.6)',
    thumbOnFill: '#1d2438',
    thumbOffFill: PALETTE.borderStrong,
  },
}

/**
 * The keys serve twice, to pick the edit and as the ending of the element's id, as in
 * `skip-select`. Renaming one changes the ids that are edited.
 */
const CONTROLS = { slider: SLIDER, select: SELECT, switch: SWITCH }

/** The settings by what their elements' ids begin with. */
const ROWS: Readonly<Record<string, { y: number; control: keyof typeof CONTROLS }>> = {
  'vol-master': { y: row(0), control: 'slider' },
  'vol-bgm': { y: row(1), control: 'slider' },
  'vol-se': { y: row(2), control: 'slider' },
  'vol-voice': { y: row(3), control: 'slider' },
  speed: { y: row(0), control: 'slider' },
  'auto-speed': { y: row(1), control: 'slider' },
  skip: { y: row(2), control: 'select' },
  stopvoice: { y: row(3), control: 'switch' },
  display: { y: row(0), control: 'switch' },
  language: { y: inLowCard(LANGUAGE_CARD_Y), control: 'select' },
  voice: { y: inLowCard(VOICE_CARD_Y), control: 'select' },
}

/**
 * Gives pairs of id and edit for Object.fromEntries. Calling inRow above its declaration works
 * because function declarations are hoisted.
 */
const rows = Object.entries(ROWS).flatMap(([setting, { y, control }]) => [
  [`${setting}-label`, inRow(LABEL, y)],
  [`${setting}-${control}`, inRow(CONTROLS[control], y)],
])

/** In the middle of the row that begins at `rowY`. */
function inRow(edit: ElementEdit, rowY: number): ElementEdit {
  // An edit without a height counts as a full row, and one without a rect still gets its y and
  // height.
  const { h = ROW_HEIGHT, ...rect } = edit.rect ?? {}
  return { ...edit, rect: { ...rect, h, y: rowY + (ROW_HEIGHT - h) / 2 } }
}

function card(y: number, h: number): ElementEdit {
  // Replaces the whole rect of CARD and keeps its other edits.
  return { ...CARD, rect: { x: CARD_X, y, w: CARD_WIDTH, h } }
}

/** Fine lines between the four rows. */
const ROW_LINES_CSS = `& > div::after { content: ""; position: absolute; inset: 180px 56px auto; height: ${2 * ROW_STEP + 1}px; background: repeating-linear-gradient(180deg, rgba(227,200,143,.16) 0 1px, transparent 1px ${ROW_STEP}px); }`

function tallCard(): ElementEdit {
  const plain = card(CARD_TOP, TALL_CARD)
  // Appends to the card's CSS, which would otherwise be lost. The lines start 180 below the card's
  // top, at 496, halfway between row 0 (ends at 472) and row 1 (begins at 520). The extra pixel in
  // their height of 209 makes room for the third line, at offset 208.
  return { ...plain, style: { ...plain.style, customCss: `${plain.style?.customCss} ${ROW_LINES_CSS}` } }
}

const CARD_TITLE: ElementEdit = {
  rect: { x: 176, y: CARD_TOP + 28, w: 600, h: 44 },
  style: {
    ...PLAIN_STYLE,
    fontFamily: HEADING_FONT,
    fontSize: 32,
    letterSpacing: 6,
    color: PALETTE.accentStrong,
    customCss: FINE_TEXT_CSS,
  },
}

const PLATE = { width: 264, height: 76 }

function plateButton(x: number): ElementEdit {
  return {
    rect: { x, y: 912, w: PLATE.width, h: PLATE.height },
    style: {
      ...PLAIN_STYLE,
      fontFamily: HEADING_FONT,
      fontSize: 25,
      letterSpacing: 3,
      color: '#f8f1e2',
      textAlign: 'center',
      customCss: plateCss(PLATE),
    },
  }
}

/**
 * The two buttons on the right stand 16 apart and end at 1536 + 264 = 1800, flush with the cards,
 * while the reset button starts at their left edge.
 */
export const settingsScreen: ThemePageDesign = {
  change: {
    ...PAGE_FRAME,
    'title-accent': TITLE_RULE,
    'settings-tabs': {
      ...TAB_BAR,
      rect: { x: CARD_X, y: 222, w: CARD_WIDTH, h: 60 },
      props: { ...TAB_BAR.props, gap: 24, barHeight: 60 },
    },
    'vol-card': tallCard(),
    'text-card': tallCard(),
    'display-card': card(CARD_TOP, TITLED_CARD),
    'language-card': card(LANGUAGE_CARD_Y, LOW_CARD),
    'voice-card': card(VOICE_CARD_Y, LOW_CARD),
    ...editEach(SETTINGS_PARTS.cardTitles, CARD_TITLE),
    ...Object.fromEntries(rows),
    'reset-btn': plateButton(CARD_X),
    'button-mrvvgpma-1': plateButton(1256),
    'button-mrvvhi2h-2': plateButton(1536),
  },
}
