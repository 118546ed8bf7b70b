import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { applyPersonalizationShellTheme } from './apply-theme'
import { loadDocumentThemes } from './document-themes'

/** Dresses a page once the finished pages of its old and its new theme are there. */
export async function themePage(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
): Promise<VisualUIDocument> {
  return applyPersonalizationShellTheme(document, themeId, await loadDocumentThemes([themeId, document.themePreset]))
}
