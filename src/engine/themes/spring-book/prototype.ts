import { detectVisualUIThemePage } from '@engine/themes/data/page-kind'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { normalizeSpringBookFonts } from './fonts'
import { springBookSave } from './save-page'
import { springBookSettings } from './settings-page'
import { springBookTitle } from './title-page'

/** Lays a recoloured and decorated page out in the spring-book design. */
export function applySpringBookPrototype(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  return normalizeSpringBookFonts(layOut(document, assetFolder))
}

function layOut(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  switch (detectVisualUIThemePage(document.elements)) {
    case 'title':
      return springBookTitle(document, assetFolder)
    case 'save':
      return springBookSave(document, assetFolder)
    case 'settings':
      return springBookSettings(document)
    default:
      return document
  }
}
