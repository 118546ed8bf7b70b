// What the save page, the history, the settings and the gallery have in common.
import type { ElementEdit, ElementKey } from '../edit-page'
import { BUTTON_CSS, BUTTON_STATES, BUTTON_STYLE, MASCOT_FONT, PALETTE, PANEL_SHADOW, ROSE } from './look'

type Edits = Readonly<Record<ElementKey, ElementEdit>>

const FONT = { fontFamily: MASCOT_FONT, letterSpacing: 1 }

/** The white button in place of the page's own. Its size and its type size stay. */
export const BUTTON: ElementEdit = {
  style: { ...BUTTON_STYLE, textShadows: [], customCss: BUTTON_CSS },
  props: BUTTON_STATES,
}

/** The button that agrees, in a dialog. */
export const CONFIRM_BUTTON: ElementEdit = {
  style: {
    ...BUTTON_STYLE,
    fill: ROSE,
    color: '#ffffff',
    letterSpacing: 1,
    customCss: `background: linear-gradient(135deg, ${PALETTE.accent}, ${ROSE}) !important;`,
  },
  props: BUTTON_STATES,
}

const PANEL_CSS = `& [data-visual-ui-smart] { box-shadow: inset 0 1px 0 rgba(255,255,255,0.08), ${PANEL_SHADOW}; }`

/** The box of a dialog. */
export const DIALOG_PANEL: ElementEdit = {
  style: {
    color: PALETTE.text,
    fill: PALETTE.overlay,
    borderColor: PALETTE.border,
    customCss: PANEL_CSS,
  },
}

/** What covers the scene, behind a page or a dialog. */
export const VEIL: ElementEdit = {
  style: { fill: 'rgba(10,6,14,0.78)', backdropBlur: 16, textShadows: [], customCss: '' },
  props: {},
}

/** The eyebrow keeps its place and its motion, but is not seen. */
export const PAGE_FRAME: Edits = {
  mask: VEIL,
  eyebrow: {
    style: {
      ...FONT,
      color: PALETTE.accentStrong,
      opacity: 0,
      textShadows: [],
      customCss: 'text-transform: uppercase; text-shadow: 0 0 12px rgba(253,164,175,0.4);',
    },
  },
  title: { style: { ...FONT, color: PALETTE.text, textShadows: [] } },
  'close-btn': BUTTON,
}

/** The bar under the title, on the pages that have one. */
export const TITLE_ACCENT: ElementEdit = { style: { fill: PALETTE.accent, textShadows: [], customCss: '' }, props: {} }

export const PAGER: Edits = {
  'pagination-previous': BUTTON,
  'pagination-next': BUTTON,
  'pagination-label': { style: { color: 'rgba(247,244,249,0.7)', letterSpacing: 1, textShadows: [] } },
}

export const SCROLLBAR: Edits = {
  'scrollbar-track': {
    style: { fill: 'rgba(253,164,175,0.12)', borderColor: 'rgba(253,164,175,0.16)', textShadows: [] },
  },
  'scrollbar-thumb': { style: { fill: 'rgba(247,244,249,0.72)', textShadows: [] } },
}
