import { type CssColor, formatColorToken, parseFunctionalColor, parseHexColor, rgbToHsl } from '@engine/base/css-color'
import { clamp01 } from '@engine/base/numbers'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { isThemeBackdrop } from '../data/document-tools'
import type { ShellPalette, ShellRecipe } from '../data/shell-recipe'

/** The first two alternatives are strings and addresses: their "#" and "rgb(" are no colours. */
const COLOR_TOKENS = /"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'|url\([^"')]*\)|(#[\da-f]{3,8}\b|rgba?\([^)]*\))/gis

const OPAQUE_ALPHA = 0.999

/** Difference of the strongest and the weakest channel, of 255. The default shell's greys stay below, its accents above. */
const WEAKEST_HUE = 43

/** How a page is recoloured. */
export interface Recoloring extends ShellRecipe {
  /**
   * Takes a bluish black for black, and a warm white for white, and keeps text apart from its ground. Else panels and
   * the text on them both get the accent.
   * Pages that other programs stored were made without it.
   */
  readonly ignoresTints?: boolean
}

function parseColor(token: string): CssColor<string> | null {
  return parseHexColor(token) ?? parseFunctionalColor(token)
}

/** Replaces each colour of a text that can be read. */
export function replaceColorTokens(text: string, replace: (color: CssColor<string>) => string): string {
  return text.replace(COLOR_TOKENS, (match, token: string | undefined) => {
    const color = token && parseColor(token)
    return color ? replace(color) : match
  })
}

/** Half of the source's transparency is half of the target's. A target that can't be parsed stays as written. */
export function colorWithSourceAlpha(target: string, sourceAlpha: number): string {
  const color = parseColor(target)
  if (!color) return target
  const alpha = clamp01(color.alpha * sourceAlpha)
  return formatColorToken(
    alpha >= OPAQUE_ALPHA ? { ...color, alpha: 1, notation: 'hex' } : { ...color, alpha, notation: 'rgba' },
  )
}

/** What stands in the palette for a colour under a key of the element. */
export function targetColor(
  color: CssColor<string>,
  key: string,
  element: VisualUIElement,
  { palette, ignoresTints }: Recoloring,
): string {
  const seen = ignoresTints ? withoutTint(color) : color
  return colorWithSourceAlpha(palette[paletteRole(seen, key.toLowerCase(), element)], color.alpha)
}

function withoutTint(color: CssColor<string>): CssColor<string> {
  const { red, green, blue } = color
  const strongest = Math.max(red, green, blue)
  const weakest = Math.min(red, green, blue)
  if (strongest - weakest >= WEAKEST_HUE) return color
  const grey = (strongest + weakest) / 2
  return { ...color, red: grey, green: grey, blue: grey }
}

/** The first rule whose word is part of the key holds. */
function paletteRole(color: CssColor<string>, key: string, element: VisualUIElement): keyof ShellPalette {
  const { red, green, blue, alpha } = color
  const { lightness, saturation } = rgbToHsl(color)
  const isRed = red > green * 1.18 && red > blue * 1.12
  if (/danger|error|warning|invalid/.test(key) || (isRed && /color|text|foreground/.test(key))) return 'danger'
  if (key.includes('shadow')) return 'sunken'
  if (key.includes('border')) {
    if (saturation > 0.22) return 'accent'
    return alpha > 0.5 ? 'borderStrong' : 'border'
  }
  if (/focus|accent|selected|active/.test(key)) return alpha < 0.35 ? 'accentMuted' : 'accent'
  if (/fill|background|surface|overlay|gradient/.test(key)) {
    if (isThemeBackdrop(element)) return 'overlay'
    if (saturation > 0.24) return alpha < 0.32 ? 'accentMuted' : 'accent'
    if (lightness < 0.08) return 'sunken'
    if (lightness < 0.28) return 'surface'
    return lightness < 0.62 ? 'muted' : 'subtle'
  }
  if (/color|text|foreground/.test(key)) {
    if (saturation > 0.24) return 'accentStrong'
    if (lightness > 0.72) return 'text'
    return lightness > 0.34 ? 'textMuted' : 'onAccent'
  }
  if (saturation > 0.24) return 'accent'
  if (lightness > 0.65) return 'text'
  return lightness < 0.2 ? 'surface' : 'textMuted'
}
