import type { VisualUIDocument } from '@engine/types/visual-ui'

/** Lays a recoloured and decorated page out in the spring-book design. No page has such a layout yet. */
export function applySpringBookPrototype(document: VisualUIDocument, _assetFolder: string): VisualUIDocument {
  return document
}
