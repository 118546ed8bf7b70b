import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'

/** Lays a page out in the design of the theme's family. The themes whose pages are only authored leave it as it is. */
export function applyPersonalizationShellThemePrototype(
  document: VisualUIDocument,
  _themeId: PersonalizationShellThemeId,
): VisualUIDocument {
  return document
}

/** The same for a single element, such as a template that stands alone. */
export function applyPersonalizationShellThemePrototypeToElement(
  element: VisualUIElement,
  _themeId: PersonalizationShellThemeId,
): VisualUIElement {
  return element
}
