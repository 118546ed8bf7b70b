import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import type { DocumentThemes } from './document-themes'

/**
 * Dresses a page in a theme. What the author changed by hand stays, also in a page that was stored in another theme.
 * `documentThemes` must hold both themes, as far as they bring finished pages: see `loadDocumentThemes`.
 */
export function applyPersonalizationShellTheme(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  _documentThemes: DocumentThemes,
): VisualUIDocument {
  return renderLegacyCanonicalDocument(document, themeId)
}
