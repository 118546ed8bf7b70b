import { contrastRatio, parseCssColor } from '@engine/base/css-color'

/** What WCAG asks of body text. */
const READABLE_CONTRAST = 4.5

/**
 * The preferred text colour when it reads well on the background, else the candidate, black or white that reads best.
 * Alpha is ignored. When a colour can't be parsed, nothing is known and the preferred one stays.
 */
export function readableText(background: string, preferred: string, candidates: readonly string[]): string {
  const ground = parseCssColor(background)
  if (!ground) return preferred
  let best = { color: preferred, contrast: 0 }
  for (const color of [preferred, ...candidates, '#000000', '#ffffff']) {
    const parsed = parseCssColor(color)
    if (!parsed) return preferred
    const contrast = contrastRatio(ground, parsed)
    if (color === preferred && contrast >= READABLE_CONTRAST) return preferred
    if (contrast > best.contrast) best = { color, contrast }
  }
  return best.color
}
