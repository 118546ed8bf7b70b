import { isOneOf, readOneOf } from '@engine/content/read'
import type { VisualUIDocument, VisualUIStylePreset } from '@engine/types/visual-ui'

const LIGHT_THEMES = ['literary', 'handwritten', 'sharp']

/** A theme decides over the document's own preset. */
export function resolveStylePreset({ themePreset, stylePreset }: VisualUIDocument): VisualUIStylePreset {
  if (!themePreset) return readOneOf(stylePreset, ['light', 'spring-book'], 'dark')
  if (themePreset === 'spring-book') return themePreset
  return isOneOf(themePreset, LIGHT_THEMES) ? 'light' : 'dark'
}

/** Removes shadows, which look like dirt on a light page. Returns undefined when the page keeps them. */
export function shadowSuppressionCss(document: VisualUIDocument, pageId: string): string | undefined {
  const preset = resolveStylePreset(document)
  if (preset === 'dark' || document.stylePresetEffects?.suppressShadows === false) return undefined
  // The spring-book looks of the widgets draw their rings and paper edges with box shadows.
  const boxShadow = preset === 'light' ? 'box-shadow: none !important;' : ''
  const page = `[data-visual-ui-page="${pageId}"]`
  return [
    `${page} *, ${page} ::before, ${page} ::after { text-shadow: none !important; ${boxShadow} }`,
    `${page} [data-visual-ui-drop-shadow] { filter: none !important; }`,
  ].join('\n')
}
