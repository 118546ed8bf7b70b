import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { alignSelectedThemeReferenceIdentity } from '../merge/identity'
import { ensureSubTemplates } from '../merge/sub-templates'
import { selectedThemeReferenceDocument } from './base-page'

/** The default page that a page descends from, under the page's own ids. What differs between the two is an edit. */
export function defaultElementsOf(page: VisualUIDocument): VisualUIElement[] | undefined {
  const reference = selectedThemeReferenceDocument(page)?.elements.map(ensureSubTemplates)
  // Without the selector ids, the bars of a waveform share one role and would all count as the author's.
  return reference && alignSelectedThemeReferenceIdentity(reference, page.elements, { selectorIds: true })
}
