/*
 * Recolours the input dialog with the shared veil, panel and buttons, and moves some of its inner
 * parts. All edits pass through withoutShadows, so even the two empty entries clear the text
 * shadows of their elements.
 */
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ThemePageDesign } from '../theme-design'
import { PALETTE, withoutShadows } from './look'
import { BUTTON, CONFIRM_BUTTON, DIALOG_PANEL, VEIL } from './system-page'

const WRITING = { color: PALETTE.text, letterSpacing: 1 }
/**
 * The style is spread again inside, since a style holding only the letter spacing would replace
 * the button's whole look.
 */
const DIALOG_BUTTON = { ...BUTTON, style: { ...BUTTON.style, letterSpacing: 1 } }

/**
 * The rect given to the panel replaces any that DIALOG_PANEL brings, so this edit sets only x and
 * width: 490 + 941 = 1431 leaves 489 at the right, centred to a pixel.
 */
export const inputDialog: ThemePageDesign = {
  firstTemplateId: 'mtxhmjxc-295',
  change: withoutShadows({
    'input-dialog-mask': VEIL,
    'input-dialog-standard': { ...DIALOG_PANEL, rect: { x: 490, w: 941 } },
    'input-content': {},
    'input-background': {},
    'input-title-icon': { style: { color: PALETTE.accentStrong, opacity: 0 } },
    'input-title': { rect: rectOf([0, 49, 1424, 74]), style: { ...WRITING, fontSize: 60 } },
    'input-close': { ...BUTTON, rect: rectOf([1331, 49, 62, 62]) },
    'input-description': { rect: rectOf([2, 166, 1422, 60]), style: WRITING },
    'input-divider': { style: { fill: 'rgba(253,164,175,0.36)' } },
    'input-field-surface': {
      style: {
        fill: 'rgba(24,18,30,0.55)',
        borderColor: PALETTE.accentStrong,
        customCss: 'box-shadow: inset 0 1px 12px rgba(0,0,0,0.2), 0 0 0 1px rgba(253,164,175,0.08);',
      },
    },
    'input-label': { rect: rectOf([170, 343, 230, 58]), style: WRITING },
    'input-label-divider': { style: { fill: 'rgba(253,164,175,0.26)' } },
    'input-control': { style: { color: PALETTE.text } },
    'input-error': { style: { color: PALETTE.accentStrong } },
    'input-counter': { style: { color: 'rgba(247,244,249,0.62)', letterSpacing: 1 } },
    'input-cancel': DIALOG_BUTTON,
    'input-confirm': CONFIRM_BUTTON,
  }),
}
