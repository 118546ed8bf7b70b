import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ThemePageDesign } from '../theme-pages'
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
import { drawnBackground, goldRule } from './ornaments'

const PANEL = { w: 960, h: 540 }
const FIELD = { x: 120, y: 250, w: 720, h: 76 }
const LABEL_WIDTH = 170
const NOTE_Y = FIELD.y + FIELD.h + 10

export const inputDialog: ThemePageDesign = {
  firstTemplateId: 'mtxhmk1r-3171',
  change: {
    'input-dialog-mask': DIALOG_VEIL,
    'input-dialog-standard': dialogPanel(PANEL),
    'input-content': { rect: PANEL },
    'input-background': { rect: PANEL },
    'input-title-icon': { rect: rectOf([460, 24, 40, 30]), style: { color: PALETTE.accent } },
    'input-title': { rect: rectOf([80, 50, 800, 64]), style: DIALOG_TITLE },
    'input-close': cornerClose(PANEL.w),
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
        fill: 'rgba(14,18,30,.62)',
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
