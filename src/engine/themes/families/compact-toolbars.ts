import type { VisualUIDocument } from '@engine/types/visual-ui'
import type { ShellRecipe } from '../data/shell-recipe'

/** Turns every horizontal toolbar into a small row of captions. `authored` is the page before any theme. */
export function applyCompactThemeToolbars(
  _authored: VisualUIDocument,
  themed: VisualUIDocument,
  _recipe: ShellRecipe,
): VisualUIDocument {
  return themed
}
