import { CURATED_SHELL_DESIGNS } from '../../data/curated-shell-designs'
import { TITLE_MENU_IDS } from '../../data/document-tools'
import { editEach } from '../alike'
import type { ThemePageDesign } from '../theme-pages'
import { NO_EFFECTS, STITCHES } from './stitches'

const { accent, wash } = CURATED_SHELL_DESIGNS.weave

/** The paper of a card is drawn inside the box that custom CSS styles, and would cover its colour and its corners. */
const cardCss = `
  ${NO_EFFECTS} ${STITCHES}
  white-space: nowrap;
  & [data-visual-ui-text-paint] { white-space: nowrap !important; }
  & [data-visual-ui-button-body] { border-radius: inherit !important; }
  &:hover { background: ${wash}; }
  &:hover [data-visual-ui-button-body] { background: inherit !important; }
  &:focus-visible { outline: 2px solid ${accent}; outline-offset: 2px; }
`

export const titleScreen: ThemePageDesign = {
  change: editEach(TITLE_MENU_IDS, { style: { opacity: undefined, customCss: cardCss } }),
}
