import { emptyRecord } from '@engine/base/records'
import type { VisualUISupplementalProjection } from '@engine/types/dialogue-style'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { findDialogueLayers } from '../document/dialogue-layers'

/** Shapes and controls, which may stand beside a dialogue box and a paragraph page alike. */
export const PLAIN_SUPPLEMENTAL_ELEMENT_TYPES = [
  ...['text', 'image', 'button', 'rect', 'line', 'group'],
  ...['select', 'switch', 'slider', 'checkbox', 'input', 'tabs'],
]

/** A further text or name element repeats the line or its speaker. */
export const DIALOGUE_SUPPLEMENTAL_ELEMENT_TYPES: ReadonlySet<string> = new Set([
  ...PLAIN_SUPPLEMENTAL_ELEMENT_TYPES,
  'dialogue-text',
  'dialogue-name',
])

/** The document reduced, at every depth, to the elements that pass the test; null when none does. */
export function supplementalProjection(
  document: VisualUIDocument,
  isKept: (element: VisualUIElement) => boolean,
): VisualUISupplementalProjection | null {
  const keep = (elements: VisualUIElement[]): VisualUIElement[] =>
    elements.filter(isKept).map((kept) => (kept.children ? { ...kept, children: keep(kept.children) } : kept))
  const elements = keep(document.elements)
  if (elements.length === 0) return null
  const zIndexByElementId = emptyRecord<number>()
  for (const [index, element] of document.elements.entries()) {
    if (isKept(element)) zIndexByElementId[element.id] = index + 1
  }
  return { document: { ...document, elements }, zIndexByElementId }
}

export function parsedDialogueSupplementalVisualUI(document: VisualUIDocument): VisualUISupplementalProjection | null {
  const coreLayers = new Set(Object.values(findDialogueLayers(document)))
  return supplementalProjection(
    document,
    (element) => !coreLayers.has(element) && DIALOGUE_SUPPLEMENTAL_ELEMENT_TYPES.has(element.type),
  )
}
