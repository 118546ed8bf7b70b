import { detectVisualUIThemePage } from '@engine/themes/data/page-kind'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { springBookChoice } from './choice-page'
import { springBookInput, springBookMessage } from './dialog-pages'
import { springBookDialogue } from './dialogue-page'
import { normalizeSpringBookFonts } from './fonts'
import { springBookGallery } from './gallery-page'
import { springBookHistory } from './history-page'
import { springBookSave } from './save-page'
import { springBookSettings } from './settings-page'
import { springBookTitle } from './title-page'
import { springBookToolbar } from './toolbar-page'

/** On any other canvas the design would leave buttons outside the screen, so its pages keep their author's layout. */
const DESIGN_CANVAS = { width: 1920, height: 1080 }

/** Lays a recoloured and decorated page out in the spring-book design. */
export function applySpringBookPrototype(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  return normalizeSpringBookFonts(layOut(document, assetFolder))
}

function layOut(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  const { width, height } = document.canvas
  if (width !== DESIGN_CANVAS.width || height !== DESIGN_CANVAS.height) return document
  // Paragraphs have no design of their own here. A toolbar beside them has.
  const designed = document.elements.filter(({ id }) => id !== 'paragraph')
  switch (detectVisualUIThemePage(designed)) {
    case 'title':
      return springBookTitle(document, assetFolder)
    case 'save':
      return springBookSave(document, assetFolder)
    case 'settings':
      return springBookSettings(document)
    case 'history':
      return springBookHistory(document, assetFolder)
    case 'gallery':
      return springBookGallery(document, assetFolder)
    case 'dialogue':
      return springBookDialogue(document, assetFolder)
    case 'toolbar':
      return springBookToolbar(document)
    case 'choice':
      return springBookChoice(document, assetFolder)
    case 'input':
      return springBookInput(document)
    case 'message':
      return springBookMessage(document, assetFolder)
    case 'paragraph':
    case 'loading':
    case 'unknown':
      return document
  }
}
