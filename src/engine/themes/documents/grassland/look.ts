// What all pages of the theme share: type, plain styles and the CSS that several elements carry.
import type { VisualUIStyle } from '@engine/types/visual-ui'
import { GRASSLAND_FONT, GRASSLAND_HEADING_FONT, GRASSLAND_SHELL_RECIPE } from '../../data/authored-theme-recipes'
import { BARE_BOX, CLEAR_CSS, PLAIN_GLYPHS } from '../../families/flat-look'

export const BODY_FONT = GRASSLAND_FONT
export const HEADING_FONT = GRASSLAND_HEADING_FONT
/** Figures: percentages, numbers, dates. */
export const LATIN_FONT = "'Cinzel', 'Trajan Pro', 'Times New Roman', serif"

/** Colours by role. */
export const PALETTE = GRASSLAND_SHELL_RECIPE.palette

/** An element that paints nothing but its text. Elements list every key, so that nothing of another theme stays. */
export const PLAIN_STYLE: VisualUIStyle = {
  ...BARE_BOX,
  ...PLAIN_GLYPHS,
  borderColor: 'transparent',
  opacity: 100,
  color: PALETTE.text,
  fontFamily: BODY_FONT,
  fontWeight: 400,
  letterSpacing: 0,
  italic: false,
  rotation: 0,
  textAlign: 'left',
}

/** Removes what the widget or an older theme paints around the element. */
export const BARE_CSS = CLEAR_CSS
/** The same for texts that cast a shadow of their own. */
export const BARE_TEXT_CSS = 'background-image: none; box-shadow: none; filter: none; backdrop-filter: none;'
export const FINE_TEXT_CSS = '-webkit-font-smoothing: antialiased; text-rendering: geometricPrecision;'
/** For ornaments, which must not take clicks. */
export const UNTOUCHABLE_CSS = 'pointer-events: none;'

interface TextShadow {
  offsetX: number
  offsetY: number
  blur: number
  color: string
}

export function shadowBelow(offsetY: number, blur: number, color: string): TextShadow {
  return { offsetX: 0, offsetY, blur, color }
}
