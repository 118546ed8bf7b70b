import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { alignSelectedThemeReferenceIdentity } from '../merge/identity'
import { ensureSubTemplates } from '../merge/sub-templates'
import { byId } from '../merge/values'
import { selectedThemeReferenceDocument } from './base-page'
import { canvasScale, followCanvas } from './follow-canvas'

/** The default page that a page descends from, under the page's own ids. What differs between the two is an edit. */
export function defaultElementsOf(page: VisualUIDocument): VisualUIElement[] | undefined {
  const reference = selectedThemeReferenceDocument(page)?.elements.map(ensureSubTemplates)
  // Without the selector ids, the bars of a waveform share one role and would all count as the author's.
  return reference && alignSelectedThemeReferenceIdentity(reference, page.elements, { selectorIds: true })
}

/** The same for designs that follow the canvas. On another canvas than the default page's, lengths that do too are no edits. */
export function defaultElementsOnCanvasOf(page: VisualUIDocument): VisualUIElement[] | undefined {
  const elements = defaultElementsOf(page)
  const scale = canvasScale(page.canvas)
  if (!elements || scale === 1) return elements
  const authored = byId(page.elements)
  return elements.map((element) => followCanvas(element, authored.get(element.id), scale))
}
