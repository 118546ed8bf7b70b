/*
 * Turns the title menu into a column of cards and hides the decoration around it by opacity, so
 * those elements stay in the document. The menu edit is a function of the index, from which each
 * card gets its place: the cards start at y 412, 503, 594 and so on, and at a height of 72 they
 * leave gaps of 19.
 */
import { TITLE_MENU_IDS } from '../../data/document-tools'
import { editEach, TITLE_MENU_NUMBERS } from '../alike'
import type { ThemePageDesign } from '../theme-design'
import { BUTTON_CSS, BUTTON_STATES, BUTTON_STYLE, MASCOT_FONT, PALETTE, withoutShadows } from './look'

const FAINT = 'rgba(247,244,249,0.38)'
const FONT_CSS = `font-family: ${MASCOT_FONT};`
const TAG = { letterSpacing: 1, customCss: `text-transform: uppercase; ${FONT_CSS}` }

/** White cards on the open scene. What else the page has is there, but not seen. */
export const titleScreen: ThemePageDesign = {
  change: withoutShadows({
    vignette: { style: { customCss: 'pointer-events: none;' }, props: {} },
    'top-line': { style: { color: 'rgba(247,244,249,0.14)', opacity: 0 } },
    'version-tag': { style: { ...TAG, color: FAINT, opacity: 0 } },
    'studio-tag': { style: { ...TAG, color: PALETTE.accentStrong, opacity: 0 } },
    copyright: { style: { ...TAG, color: FAINT } },
    ...editEach(TITLE_MENU_NUMBERS, {
      style: { color: FAINT, letterSpacing: 1, opacity: 0, customCss: FONT_CSS },
    }),
    ...editEach(TITLE_MENU_IDS, (index) => ({
      rect: { x: 173, y: 412 + 91 * index, w: 590, h: 72 },
      style: {
        ...BUTTON_STYLE,
        fontSize: 28,
        customCss: `${BUTTON_CSS} & [data-visual-ui-button-body] { justify-content: flex-start; box-sizing: border-box; padding-inline-start: 30px; }`,
      },
      props: BUTTON_STATES,
    })),
  }),
}
