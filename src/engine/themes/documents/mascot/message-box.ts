import type { ThemePageDesign } from '../theme-design'
import { PALETTE, withoutShadows } from './look'
import { BUTTON, CONFIRM_BUTTON, DIALOG_PANEL, VEIL } from './system-page'

const FAINT_WRITING = { style: { color: 'rgba(247,244,249,0.7)' } }

/** For messages and for questions. All tones look the same: no element that shows has the colour of the tone. */
export const messageBox: ThemePageDesign = {
  firstTemplateId: 'mtxhmjxd-310',
  change: withoutShadows({
    'message-box-mask': VEIL,
    'message-box-standard': DIALOG_PANEL,
    'message-content': {},
    'message-background': {},
    'message-title-icon': { style: { opacity: 0 } },
    'message-eyebrow': { style: { letterSpacing: 1, opacity: 0 } },
    'message-title': { style: { color: PALETTE.text } },
    'message-message': FAINT_WRITING,
    'message-description': FAINT_WRITING,
    'message-close': BUTTON,
    'message-cancel': { ...BUTTON, style: { ...BUTTON.style, letterSpacing: 1 } },
    'message-confirm': CONFIRM_BUTTON,
  }),
}
