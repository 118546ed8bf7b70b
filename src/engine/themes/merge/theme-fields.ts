import type { VisualUIDocument } from '@engine/types/visual-ui'

/** The document without the record of its theme. The author's pinned values stay. */
export function clearThemeMetadata(document: VisualUIDocument): VisualUIDocument {
  const { themePreset, themeRecipeBase, stylePreset, stylePresetBase, stylePresetEffects, ...rest } = document
  return rest
}
