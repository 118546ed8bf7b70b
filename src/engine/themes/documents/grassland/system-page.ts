// What the save page, the history, the settings and the gallery have in common.
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { ElementEdit, ElementKey } from '../edit-page'
import {
  BARE_CSS,
  BODY_FONT,
  FINE_TEXT_CSS,
  HEADING_FONT,
  LATIN_FONT,
  PALETTE,
  PLAIN_STYLE,
  UNTOUCHABLE_CSS,
} from './look'
import { drawnBackground, type GoldPlate, goldPlate, lozengeImage, nameWing, nightSky } from './ornaments'

type Edits = Readonly<Record<ElementKey, ElementEdit>>

const CLOSE_PLATE: GoldPlate = { width: 76, height: 76, point: 31.5 }

/** A button on a gold plate, which lights up. */
export function plateCss(plate: GoldPlate, resting = goldPlate(plate)): string {
  return [
    drawnBackground(resting),
    FINE_TEXT_CSS,
    // The shadow lies in the drawing, below its middle. Buttons inside a widget have their text in an own layer.
    'padding-bottom: 7px; & > span { bottom: 7px; } transition: color 180ms ease;',
    `&:hover, &:focus-visible { ${drawnBackground(goldPlate({ ...plate, isLit: true }))} color: #fff3d2 !important; }`,
    // An outline would be a square around the pointed plate.
    `&:focus-visible { outline: none; filter: drop-shadow(0 0 6px ${PALETTE.accent}); }`,
    '&:active { filter: brightness(.9); }',
  ].join(' ')
}

/** A starry ground, a heading in gold at the left, and a way back at the right. */
export const PAGE_FRAME: Edits = {
  mask: { style: { ...PLAIN_STYLE, fill: PALETTE.canvas, customCss: nightSky() } },
  eyebrow: {
    rect: { x: 122, y: 72, w: 680, h: 28 },
    style: {
      ...PLAIN_STYLE,
      fontFamily: LATIN_FONT,
      fontSize: 17,
      letterSpacing: 7,
      color: PALETTE.accent,
      customCss: `text-transform: uppercase; ${FINE_TEXT_CSS}`,
    },
  },
  title: {
    rect: { x: 118, y: 100, w: 820, h: 76 },
    style: {
      ...PLAIN_STYLE,
      fontFamily: HEADING_FONT,
      fontSize: 56,
      letterSpacing: 8,
      color: '#fbf4e4',
      customCss: FINE_TEXT_CSS,
    },
  },
  'close-btn': {
    rect: { x: 1728, y: 86, w: CLOSE_PLATE.width, h: CLOSE_PLATE.height },
    style: {
      ...PLAIN_STYLE,
      fontSize: 30,
      color: PALETTE.accentStrong,
      textAlign: 'center',
      customCss: plateCss(CLOSE_PLATE),
    },
  },
}

/** The line under the heading. */
export const TITLE_RULE: Pick<VisualUIElement, 'rect' | 'anchor' | 'style'> = {
  rect: { x: 120, y: 184, w: 420, h: 14 },
  anchor: 'tl',
  style: { ...PLAIN_STYLE, customCss: `${drawnBackground(nameWing('right', 420))} ${UNTOUCHABLE_CSS}` },
}

/** A row of labels over a gold line, on which a stone marks the chosen one. */
export const TAB_BAR: ElementEdit = {
  style: {
    ...PLAIN_STYLE,
    fontFamily: HEADING_FONT,
    fontSize: 27,
    letterSpacing: 6,
    color: PALETTE.accentStrong,
    customCss: `& [data-visual-ui-tabs-glow] { display: none; } & [data-visual-ui-tabs-item] { overflow: visible !important; } & [data-visual-ui-tabs-indicator]::after { content: ""; position: absolute; top: -6px; left: 50%; width: 14px; height: 14px; margin-left: -7px; background: ${lozengeImage()}; }`,
  },
  props: {
    inactiveColor: PALETTE.textMuted,
    hoverColor: PALETTE.text,
    activeFontWeight: 400,
    barBorderColor: 'rgba(201,169,110,.34)',
    barFill: 'transparent',
    contentFill: 'transparent',
    containerBorderColor: 'transparent',
    indicatorFill: `linear-gradient(90deg, transparent, ${PALETTE.accent}, transparent)`,
    indicatorHeight: 2,
    indicatorInset: 0,
  },
}

/** A dark panel in a double gold frame. */
export const CARD: ElementEdit = {
  style: {
    fill: 'linear-gradient(180deg, #2b3450, #1d2438)',
    borderColor: 'rgba(201,169,110,.6)',
    borderWidth: 1,
    radius: 2,
    customCss: '& > div { box-shadow: inset 0 0 0 3px #1a2033, inset 0 0 0 4px rgba(227,200,143,.22); }',
  },
}

/** A small button inside a widget. */
export const SMALL_BUTTON: ElementEdit = {
  style: {
    fill: 'rgba(40,49,73,.9)',
    borderColor: 'rgba(227,200,143,.6)',
    borderWidth: 1,
    radius: 2,
    fontFamily: BODY_FONT,
    color: PALETTE.accentStrong,
    customCss: `transition: color 180ms ease; &:hover { color: #fff3d2 !important; } &:focus-visible { outline: 2px solid ${PALETTE.accent}; outline-offset: 3px; }`,
  },
}

export const PAGER: Edits = {
  'pagination-previous': SMALL_BUTTON,
  'pagination-next': SMALL_BUTTON,
  'pagination-label': {
    style: { color: PALETTE.textMuted, fontFamily: LATIN_FONT, fontSize: 15, letterSpacing: 2, customCss: BARE_CSS },
  },
}

export const SCROLLBAR: Edits = {
  'scrollbar-track': { style: { fill: 'rgba(227,200,143,.1)', borderColor: 'rgba(227,200,143,.2)', radius: 2 } },
  'scrollbar-thumb': { style: { fill: PALETTE.borderStrong, radius: 2 } },
}
