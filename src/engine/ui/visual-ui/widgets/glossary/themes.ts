import { formatCssColor, hslToRgb, parseCssColor, rgbToHsl } from '@engine/base/css-color'
import type { VisualUIStylePreset } from '@engine/types/visual-ui'

interface GlossaryTheme {
  id: string
  /** The tooltip of its dot. */
  label: string
  accent: string
  panel: string
}

/** The first is marked as current while the variable names none. */
export const GLOSSARY_THEMES = [
  { id: 'jade', label: '玉青', accent: '#7fd4c8', panel: 'rgba(10, 18, 28, 0.72)' },
  { id: 'sakura', label: '绯樱', accent: '#f2a3b3', panel: 'rgba(26, 13, 20, 0.72)' },
  { id: 'amber', label: '琥珀', accent: '#e8b268', panel: 'rgba(24, 17, 8, 0.72)' },
  { id: 'wisteria', label: '紫藤', accent: '#b39ddb', panel: 'rgba(18, 13, 28, 0.72)' },
  { id: 'lazuli', label: '青金', accent: '#6fa8dc', panel: 'rgba(9, 15, 26, 0.72)' },
  { id: 'ink', label: '墨白', accent: '#c9cdd4', panel: 'rgba(14, 15, 17, 0.76)' },
] as const satisfies readonly GlossaryTheme[]

export function resolveGlossaryTheme(id: string): GlossaryTheme | undefined {
  return GLOSSARY_THEMES.find((theme) => theme.id === id)
}

/** The themes are made for dark pages. On a light one an accent darkens and a panel turns pale, in the same hue. */
export function glossaryThemeColors(
  { accent, panel }: GlossaryTheme,
  preset: VisualUIStylePreset,
): Pick<GlossaryTheme, 'accent' | 'panel'> {
  if (preset === 'dark') return { accent, panel }
  return { accent: inSameHue(accent, 0.6, 0.4), panel: inSameHue(panel, 0.9, 0.92) }
}

function inSameHue(text: string, saturationShare: number, lightness: number): string {
  const color = parseCssColor(text)
  if (!color) return text
  const { hue, saturation } = rgbToHsl(color)
  return formatCssColor({ ...color, ...hslToRgb({ hue, saturation: saturation * saturationShare, lightness }) })
}
