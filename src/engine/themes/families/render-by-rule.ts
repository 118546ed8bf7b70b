import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { applyPersonalizationShellThemePrototype } from './design-family'

/** Dresses an unthemed page by the rules of the theme's family, for pages that the theme brings no document for. */
export function renderLegacyCanonicalDocument(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
): VisualUIDocument {
  return applyPersonalizationShellThemePrototype(document, themeId)
}
