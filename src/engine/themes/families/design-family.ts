import type { PersonalizationShellThemeId } from '@engine/types/theme'
import { VISUAL_UI_DOCUMENT_VERSION, type VisualUIDocument, type VisualUIElement } from '@engine/types/visual-ui'
import { detectVisualUIThemePage } from '../data/page-kind'
import { THEMES } from '../themes'

/** Lays a page out in the design of the theme's family. The themes without one leave it as it is. */
export function applyPersonalizationShellThemePrototype(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
): VisualUIDocument {
  const layout = layoutOf(themeId)
  if (!layout) return document
  const isDialogue = detectVisualUIThemePage(document.elements) === 'dialogue'
  return isDialogue ? layout.dialogue(document) : layout.page(document)
}

/** The same for a single element, such as a template that stands alone. */
export function applyPersonalizationShellThemePrototypeToElement(
  element: VisualUIElement,
  themeId: PersonalizationShellThemeId,
): VisualUIElement {
  const canvas = { width: 1920, height: 1080 }
  const page = { version: VISUAL_UI_DOCUMENT_VERSION, canvas, elements: [element] }
  // A design may add pictures and lines of its own to the page.
  const elements = layoutOf(themeId)?.page(page).elements
  return elements?.find(({ id }) => id === element.id) ?? element
}

function layoutOf(themeId: PersonalizationShellThemeId) {
  const { painting } = THEMES[themeId]
  return painting.kind === 'paper' ? undefined : painting.layout
}
