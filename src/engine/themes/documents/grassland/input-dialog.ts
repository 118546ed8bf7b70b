/*
 * Lays out a 960 by 540 dialog that asks for a text, as edits keyed by element id. The constants
 * fix the panel, the field and the plates, and the edits derive label, control, error and counter
 * from FIELD, so moving the field carries them along. A second layout, for plain questions, is
 * dressed through the selectors in PLAIN_LAYOUT_CSS, which is appended to the panel's own custom
 * CSS. The two layouts share FIELD_FILL and CLOSE, which keeps them alike.
 */
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { partCss } from '../part-css'
import type { ThemePageDesign } from '../theme-design'
import {
  centredText,
  cornerClose,
  DIALOG_TITLE,
  DIALOG_VEIL,
  dialogPanel,
  plateButton,
  quietButton,
} from './dialog-panel'
import { HEADING_FONT, LATIN_FONT, PALETTE, PLAIN_STYLE, UNTOUCHABLE_CSS } from './look'
import { drawnBackground, goldRule, hollowPlate } from './ornaments'
import { plateCss } from './system-page'

/**
 * Title, description and buttons are centred by hand on x = 480, half this width: the confirm
 * button is 330 + 300 / 2. Another width needs new numbers there, while the close button follows
 * through cornerClose.
 */
const PANEL = { w: 960, h: 540 }
const FIELD = { x: 120, y: 250, w: 720, h: 76 }
/**
 * Splits the field at x = 120 + 170 = 290, where the divider stands and the 550 wide control
 * begins. The label keeps 8 free on each side, from 128 to 282.
 */
const LABEL_WIDTH = 170
/**
 * Comes to 250 + 76 + 10 = 336. The error (x 120 to 600) and the counter (620 to 840) share this
 * line without touching, and their 28 of height end at 364, above the confirm button at 386.
 */
const NOTE_Y = FIELD.y + FIELD.h + 10
const FIELD_FILL = 'rgba(14,18,30,.62)'

/**
 * The size of the plain layout's buttons and of the plates drawn for them. Both must come from
 * here, since the drawings stretch to their element and would be distorted by another ratio.
 */
const PLATE = { width: 264, height: 70 }
const CLOSE = cornerClose(PANEL.w)

/** Questions for a number or for yes or no have a layout of their own, which takes no edits but these. */
const PLAIN_LAYOUT_CSS = [
  `& .vui-plain-dialog { padding: 50px 72px 36px; }`,
  `& .vui-plain-dialog-title { font: 400 40px/64px ${HEADING_FONT}; letter-spacing: 6px; text-indent: 6px; color: ${DIALOG_TITLE.color}; }`,
  `& .vui-plain-dialog-title::after { content: ""; display: block; height: 22px; background: ${goldRule(420)} center no-repeat; }`,
  `& .vui-plain-dialog-description { border: 0; font-size: 23px; letter-spacing: 1.5px; color: ${PALETTE.textMuted}; }`,
  '& :is(.vui-plain-dialog-box, .vui-plain-dialog-answers) { margin: 16px 48px 0; }',
  `& .vui-plain-dialog-box { background: ${FIELD_FILL}; }`,
  `& .vui-plain-dialog-label { font: 400 23px/38px ${HEADING_FONT}; color: ${PALETTE.accentStrong}; }`,
  '& .vui-plain-dialog-buttons { justify-content: center; gap: 24px; }',
  partCss(
    '.vui-plain-dialog-buttons > button',
    `width: ${PLATE.width}px; height: ${PLATE.height}px; border: 0 !important; font-size: 23px; font-weight: 500; letter-spacing: 6px; text-indent: 6px; color: ${PALETTE.accentStrong}; ${plateCss(PLATE)}`,
  ),
  `& .vui-plain-dialog-buttons > [type="button"]:not(:hover, :focus-visible) { color: ${PALETTE.textMuted} !important; ${drawnBackground(hollowPlate(PLATE))} }`,
  partCss(
    '.vui-plain-dialog-close',
    `left: ${CLOSE.rect?.x}px; top: ${CLOSE.rect?.y}px; width: ${CLOSE.rect?.w}px; height: ${CLOSE.rect?.h}px; border: 0 !important; font-weight: 400; color: ${PALETTE.accentStrong}; ${CLOSE.style?.customCss}`,
  ),
].join(' ')

/**
 * Kept in a constant because its style is both spread and extended below. A bare customCss in the
 * edit would replace the panel's own declarations.
 */
const panel = dialogPanel(PANEL)

export const inputDialog: ThemePageDesign = {
  firstTemplateId: 'mtxhmk1r-3171',
  change: {
    'input-dialog-mask': DIALOG_VEIL,
    'input-dialog-standard': {
      ...panel,
      style: { ...panel.style, customCss: `${panel.style?.customCss} ${PLAIN_LAYOUT_CSS}` },
    },
    'input-content': { rect: PANEL },
    'input-background': { rect: PANEL },
    'input-title-icon': { rect: rectOf([460, 24, 40, 30]), style: { color: PALETTE.accent } },
    'input-title': { rect: rectOf([80, 50, 800, 64]), style: DIALOG_TITLE },
    'input-close': CLOSE,
    'input-divider': {
      rect: rectOf([270, 120, 420, 22]),
      style: { ...PLAIN_STYLE, customCss: `${drawnBackground(goldRule(420))} ${UNTOUCHABLE_CSS}` },
    },
    'input-description': {
      rect: rectOf([100, 150, 760, 84]),
      style: { ...centredText(1.5, 'line-height: 1.6;'), fontSize: 23, color: PALETTE.textMuted },
    },
    'input-field-surface': {
      rect: FIELD,
      style: {
        fill: FIELD_FILL,
        borderColor: PALETTE.borderStrong,
        borderWidth: 1,
        radius: 2,
        customCss: '& > div { box-shadow: inset 0 2px 14px rgba(6,9,18,.6), 0 0 0 4px rgba(227,200,143,.08); }',
      },
    },
    'input-label': {
      rect: { ...FIELD, x: FIELD.x + 8, w: LABEL_WIDTH - 16 },
      style: { ...centredText(3), fontFamily: HEADING_FONT, fontSize: 23, color: PALETTE.accentStrong },
    },
    'input-label-divider': {
      rect: rectOf([FIELD.x + LABEL_WIDTH, FIELD.y + 18, 1, FIELD.h - 36]),
      style: { fill: 'rgba(227,200,143,.4)' },
    },
    'input-control': {
      rect: { ...FIELD, x: FIELD.x + LABEL_WIDTH, w: FIELD.w - LABEL_WIDTH },
      style: { ...PLAIN_STYLE, fontSize: 28, letterSpacing: 2, color: '#fffaf0' },
    },
    'input-error': {
      rect: rectOf([FIELD.x, NOTE_Y, 480, 28]),
      style: { ...PLAIN_STYLE, fontSize: 18, letterSpacing: 1, color: PALETTE.danger },
    },
    'input-counter': {
      rect: rectOf([FIELD.x + FIELD.w - 220, NOTE_Y, 220, 28]),
      style: {
        ...PLAIN_STYLE,
        fontFamily: LATIN_FONT,
        fontSize: 16,
        letterSpacing: 1,
        textAlign: 'right',
        color: PALETTE.textMuted,
      },
    },
    'input-confirm': plateButton({ rect: rectOf([330, 386, 300, 70]) }),
    'input-cancel': quietButton(rectOf([400, 458, 160, 44])),
  },
}
