// What the save page, the history, the settings and the gallery have in common.
import type { ElementEdit, ElementKey } from '../edit-page'
import { BUTTON_CSS, BUTTON_STATES, BUTTON_STYLE, MASCOT_FONT, PALETTE } from './look'

type Edits = Readonly<Record<ElementKey, ElementEdit>>

const FONT = { fontFamily: MASCOT_FONT, letterSpacing: 1 }

/** The white button in place of the page's own. Its size and its type size stay. */
export const BUTTON: ElementEdit = {
  style: { ...BUTTON_STYLE, textShadows: [], customCss: BUTTON_CSS },
  props: BUTTON_STATES,
}

/** The eyebrow keeps its place and its motion, but is not seen. */
export const PAGE_FRAME: Edits = {
  mask: { style: { fill: 'rgba(10,6,14,0.78)', backdropBlur: 16, textShadows: [], customCss: '' }, props: {} },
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
