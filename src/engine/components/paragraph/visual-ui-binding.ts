import type { VisualUISupplementalProjection } from '@engine/types/dialogue-style'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import {
  type ParagraphVisualUIProjection,
  paragraphVisualUIToProjection,
} from '@engine/ui/visual-ui/style-projection/paragraph'
import { standsBeside, supplementalProjection } from '@engine/ui/visual-ui/style-projection/supplemental'

/** What a style document makes of the page: its paragraphs, and the elements drawn over them. */
export interface ParagraphVisualUIBinding {
  paragraph: ParagraphVisualUIProjection | null
  supplemental: VisualUISupplementalProjection | null
}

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
  return supplementalProjection(document, (element) => standsBeside('paragraph', element))
}
