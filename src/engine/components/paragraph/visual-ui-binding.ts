import type { VisualUISupplementalProjection } from '@engine/types/dialogue-style'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import {
  type ParagraphVisualUIProjection,
  paragraphVisualUIToProjection,
} from '@engine/ui/visual-ui/style-projection/paragraph'
import {
  PLAIN_SUPPLEMENTAL_ELEMENT_TYPES,
  supplementalProjection,
} from '@engine/ui/visual-ui/style-projection/supplemental'

/** What a style document makes of the page: its paragraphs, and the elements drawn over them. */
export interface ParagraphVisualUIBinding {
  paragraph: ParagraphVisualUIProjection | null
  supplemental: VisualUISupplementalProjection | null
}

/** The components that work by themselves. Choices, prompts and progress bars need a request to answer. */
const SMART_ELEMENT_TYPES = [
  ...['toolbar', 'toolbar-button', 'save-grid', 'data-list', 'glossary', 'history-list'],
  ...['cg-gallery', 'cg-album', 'music-gallery', 'fragment-gallery'],
]

const PARAGRAPH_SUPPLEMENTAL_ELEMENT_TYPES: ReadonlySet<string> = new Set([
  ...PLAIN_SUPPLEMENTAL_ELEMENT_TYPES,
  ...SMART_ELEMENT_TYPES,
])

export function paragraphVisualUIBinding(document: VisualUIDocument | null): ParagraphVisualUIBinding | null {
  if (!document) return null
  return {
    paragraph: paragraphVisualUIToProjection(document),
    supplemental: paragraphSupplementalVisualUIToProjection(document),
  }
}

export function paragraphSupplementalVisualUIToProjection(
  document: VisualUIDocument,
): VisualUISupplementalProjection | null {
  return supplementalProjection(document, ({ type }) => PARAGRAPH_SUPPLEMENTAL_ELEMENT_TYPES.has(type))
}
