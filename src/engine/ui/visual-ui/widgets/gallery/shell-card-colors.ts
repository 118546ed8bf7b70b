import { readText } from '@engine/content/read'
import type { VisualUIStyle, VisualUIStylePreset } from '@engine/types/visual-ui'

/** A theme colors the cards of the music and the fragment gallery through custom properties in the element's CSS. */
export function usesShellCardColors(style: VisualUIStyle | undefined, preset: VisualUIStylePreset): boolean {
  return preset !== 'spring-book' && readText(style?.customCss).includes('--selected-shell-card-fill:')
}
