import type { PersonalizationShellThemeId } from '@engine/types/theme'
import { VISUAL_UI_DOCUMENT_VERSION, type VisualUIDocument, type VisualUIElement } from '@engine/types/visual-ui'
import { applyGalgameDialogueTheme } from '../data/galgame-dialogue'
import { detectVisualUIThemePage } from '../data/page-kind'
import { applyClassicShellTheme } from './classic'
import { applyCuratedShellTheme } from './curated-shell'
import { applyGalgameSystemTheme } from './galgame-system'
import { applySelectedDialogueTheme } from './selected-dialogue'
import { applySelectedSystemTheme } from './selected-shell'

/** Lays a page out in the design of the theme's family. The themes whose pages are only authored leave it as it is. */
export function applyPersonalizationShellThemePrototype(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
): VisualUIDocument {
  if (detectVisualUIThemePage(document.elements) !== 'dialogue') return applySystemDesign(document, themeId)
  switch (themeId) {
    case 'scene-original':
    case 'axis-original':
    case 'scene-vivid':
    case 'scene-electric':
      return applySelectedDialogueTheme(document, themeId)
    case 'cinematic':
    case 'cinematic-centered':
    case 'literary':
    case 'sharp':
    case 'handwritten':
      return applyGalgameDialogueTheme(document, themeId)
    default:
      return applySystemDesign(document, themeId)
  }
}

/** The same for a single element, such as a template that stands alone. */
export function applyPersonalizationShellThemePrototypeToElement(
  element: VisualUIElement,
  themeId: PersonalizationShellThemeId,
): VisualUIElement {
  const canvas = { width: 1920, height: 1080 }
  const page = { version: VISUAL_UI_DOCUMENT_VERSION, canvas, elements: [element] }
  // A design may add pictures and lines of its own to the page.
  return applySystemDesign(page, themeId).elements.find(({ id }) => id === element.id) ?? element
}

function applySystemDesign(document: VisualUIDocument, themeId: PersonalizationShellThemeId): VisualUIDocument {
  switch (themeId) {
    case 'classic':
      return applyClassicShellTheme(document)
    case 'spring-book':
    case 'campus-notes':
    case 'grassland':
    case 'mascot':
      return document
    case 'travel':
    case 'weave':
      return applyCuratedShellTheme(document, themeId)
    case 'scene-original':
    case 'axis-original':
    case 'scene-vivid':
    case 'scene-electric':
      return applySelectedSystemTheme(document, themeId)
    case 'cinematic':
    case 'cinematic-centered':
    case 'literary':
    case 'sharp':
    case 'handwritten':
      return applyGalgameSystemTheme(document, themeId)
  }
}
