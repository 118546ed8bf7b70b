import type { VisualUIDocument } from '@engine/types/visual-ui'
import { baseDocument, hasBaseDocument } from '../data/base-documents'
import { detectVisualUIThemePage } from '../data/page-kind'

/** The default shell's page of the same kind. Loading pages and pages of no known kind have none. */
export function selectedThemeReferenceDocument(document: VisualUIDocument): VisualUIDocument | undefined {
  const page = detectVisualUIThemePage(document.elements)
  return hasBaseDocument(page) ? baseDocument(page) : undefined
}
