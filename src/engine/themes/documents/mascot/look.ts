// What all pages of the theme share: type, the white button and its states.
import type { VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { MASCOT_SHELL_RECIPE } from '../../data/authored-theme-recipes'
import { GALGAME_DIALOGUE_FONT } from '../../data/fonts'
import type { ElementEdit, ElementKey } from '../edit-page'

export const MASCOT_FONT = GALGAME_DIALOGUE_FONT
export const NUMERAL_FONT = '"SFMono-Regular", Consolas, monospace'

/** Colours by role. */
export const PALETTE = MASCOT_SHELL_RECIPE.palette
export const ROSE = '#e11d48'
const FAINT_PLUM = '#746476'
export const CARD_SHADOW = MASCOT_SHELL_RECIPE.elevation.control
export const PANEL_SHADOW = MASCOT_SHELL_RECIPE.elevation.panel

/** A white card with dark writing. Buttons add their size of type and, where the page has one, a letter spacing. */
export const BUTTON_STYLE: VisualUIStyle = {
  color: PALETTE.onAccent,
  fill: 'rgba(255,255,255,0.9)',
  borderColor: 'transparent',
  borderWidth: 0,
  radius: 18,
  fontWeight: 600,
}

/** Buttons inside a widget carry their resting colour inline. */
export const BUTTON_CSS = [
  `box-shadow: ${CARD_SHADOW};`,
  'transition: background 120ms ease, color 120ms ease;',
  `&:hover { color: ${ROSE} !important; }`,
  `&:focus-visible { color: ${ROSE} !important; outline: 2px solid ${ROSE}; outline-offset: 3px; }`,
].join(' ')

/** What cards and buttons turn to in each state. */
export const CARD_STATES: VisualUIProps = {
  hoverFill: '#ffffff',
  pressedFill: '#ffe4e6',
  disabledFill: 'rgba(255,255,255,0.62)',
  focusColor: MASCOT_SHELL_RECIPE.elevation.focus,
  hoverBorderWidth: 0,
  pressedBorderWidth: 0,
  hoverBorderColor: 'transparent',
  pressedBorderColor: 'transparent',
}

export const TEXT_STATES: VisualUIProps = { hoverColor: ROSE, pressedColor: ROSE, disabledColor: FAINT_PLUM }

/** The props of every text button. */
export const BUTTON_STATES: VisualUIProps = {
  ...CARD_STATES,
  ...TEXT_STATES,
  pressedOffsetY: 0,
  pressedScale: 100,
  transitionMs: 120,
}

/** Texts cast no shadow, whatever an older theme left there. For pages that name all their elements. */
export function withoutShadows(edits: Readonly<Record<ElementKey, ElementEdit>>): Record<ElementKey, ElementEdit> {
  return Object.fromEntries(
    Object.entries(edits).map(([key, edit]) => [key, { ...edit, style: { ...edit.style, textShadows: [] } }]),
  )
}
