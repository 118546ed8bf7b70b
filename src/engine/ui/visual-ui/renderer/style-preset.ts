import { PAGE_LOOKS, type PageLook } from '@engine/themes/data/page-looks'
import { THEME_LOOKS } from '@engine/themes/data/theme-looks'
import type { VisualUIDocument } from '@engine/types/visual-ui'

/** A theme decides over the document's own preset. */
export function pageLookOf({ themePreset, stylePreset = 'dark' }: VisualUIDocument): PageLook {
  return PAGE_LOOKS[themePreset ? THEME_LOOKS[themePreset].page : stylePreset]
}

/** Removes the shadows that the page's look does not draw. Returns undefined when the page keeps them all. */
export function shadowSuppressionCss(document: VisualUIDocument, pageId: string): string | undefined {
  const { shadows } = pageLookOf(document)
  if (shadows === 'all' || document.stylePresetEffects?.suppressShadows === false) return undefined
  const boxShadow = shadows === 'none' ? 'box-shadow: none !important;' : ''
  const page = `[data-visual-ui-page="${pageId}"]`
  return [
    `${page} *, ${page} ::before, ${page} ::after { text-shadow: none !important; ${boxShadow} }`,
    `${page} [data-visual-ui-drop-shadow] { filter: none !important; }`,
  ].join('\n')
}
