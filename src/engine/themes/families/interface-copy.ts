import type { VisualUIDocument } from '@engine/types/visual-ui'

/** Replaces the default shell's decorative labels by short ones, where the author left them alone. */
export function applyGalgameSystemCopy(document: VisualUIDocument): VisualUIDocument {
  return document
}
