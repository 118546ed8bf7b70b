// The colours of a glossary's states. They follow its own text and accent colours, which differ from look to look.
import { contrastRatio, parseCssColor } from '@engine/base/css-color'
import { fadeColor } from '../../styles/fade-color'

const DARK_INK = '#0c1218'
const LIGHT_INK = '#f4f8fb'

export const idleTitleColor = (textColor: string) => fadeColor(textColor, 0.78)
export const idleCategoryColor = (textColor: string) => fadeColor(textColor, 0.62)

/** The colour of a text on a ground that is filled with the accent. */
export function inkOn(accent: string): string {
  const [ground, dark, light] = [accent, DARK_INK, LIGHT_INK].map(parseCssColor)
  const prefersLight = ground && dark && light && contrastRatio(light, ground) > contrastRatio(dark, ground)
  return prefersLight ? LIGHT_INK : DARK_INK
}
