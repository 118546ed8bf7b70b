/*
 * Builds the confirm and the alert box from one layout that differs in its buttons alone. The
 * messageBox function places the shared texts, the tone colours and the ornament under the title,
 * then adds the button edits its caller hands in. Colours that depend on the tone are written as a
 * placeholder instead of a fixed value.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit } from '../edit-page'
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
import { PALETTE, PLAIN_STYLE, UNTOUCHABLE_CSS } from './look'
import { drawnBackground, nameWing } from './ornaments'

const PANEL = { w: 880, h: 470 }
const MARGIN = 80
/**
 * 880 - 2 * 80 = 720, the width of the text lines, which keeps them centred on x = 440.
 */
const LINE_WIDTH = PANEL.w - 2 * MARGIN

const TONE_COLORS = { info: PALETTE.accentStrong, success: '#b9d8a4', warning: '#f2b872', danger: PALETTE.danger }
/**
 * Placeholder text, not a CSS colour: it has to be resolved before it can paint anything.
 */
const TONE_COLOR = '{{message.accent}}'

/** Both point at the stone between them, which has the colour of the tone. */
function ruleHalf(side: 'left' | 'right', x: number): VisualUIElement {
  // The wing is drawn 180 by 14, exactly the size of this rectangle, so its stone keeps its shape.
  // Its middle, 158 + 7 = 165, is also that of the title icon, 145 + 20.
  return {
    id: `grassland-message-rule-${side}`,
    type: 'rect',
    name: side === 'left' ? '标题装饰线_左' : '标题装饰线_右',
    rect: rectOf([x, 158, 180, 14]),
    anchor: 'c',
    style: { ...PLAIN_STYLE, customCss: `${drawnBackground(nameWing(side, 180))} ${UNTOUCHABLE_CSS}` },
  }
}

/**
 * The halves cover x 240 to 420 and 460 to 640, leaving the 40 between them to the title icon. The
 * buttons are spread last, so an edit there wins over a shared one with the same id.
 */
const messageBox = (buttons: Readonly<Record<string, ElementEdit>>): ThemePageDesign => ({
  firstTemplateId: 'mtxhmk1s-3223',
  place: [{ after: 'message-title', elements: [ruleHalf('left', 240), ruleHalf('right', 460)] }],
  change: {
    'message-box-mask': DIALOG_VEIL,
    'message-box-standard': { ...dialogPanel(PANEL), props: { toneColors: TONE_COLORS } },
    'message-content': { rect: PANEL },
    'message-background': { rect: PANEL },
    'message-eyebrow': {
      rect: rectOf([MARGIN, 50, LINE_WIDTH, 28]),
      style: { ...centredText(8), fontSize: 18, color: TONE_COLOR },
    },
    'message-title': { rect: rectOf([MARGIN, 84, LINE_WIDTH, 60]), style: DIALOG_TITLE },
    'message-title-icon': {
      rect: rectOf([420, 145, 40, 40]),
      style: { ...centredText(0), fontSize: 22, color: TONE_COLOR },
      props: { text: '◆' },
    },
    'message-message': {
      rect: rectOf([MARGIN, 186, LINE_WIDTH, 112]),
      style: { ...centredText(1, 'line-height: 1.6;'), fontSize: 24, color: '#f8f1e2' },
    },
    'message-description': {
      rect: rectOf([MARGIN, 298, LINE_WIDTH, 32]),
      style: { ...centredText(1), fontSize: 18, color: PALETTE.textMuted },
    },
    'message-close': cornerClose(PANEL.w),
    ...buttons,
  },
})

const CONFIRM_STYLE = { color: TONE_COLOR }

/**
 * Two plates of 264 with a gap of 24 take 552, which leaves (880 - 552) / 2 = 164 on either side.
 */
export const confirmBox = messageBox({
  'message-cancel': plateButton({ rect: rectOf([164, 360, 264, 70]), isHollow: true }),
  'message-confirm': plateButton({ rect: rectOf([452, 360, 264, 70]), style: CONFIRM_STYLE }),
})

export const alertBox = messageBox({
  'message-confirm': plateButton({ rect: rectOf([308, 346, 264, 70]), style: CONFIRM_STYLE }),
  // Hidden, unless the page of a game also asks its questions.
  'message-cancel': quietButton(rectOf([360, 414, 160, 40])),
})
