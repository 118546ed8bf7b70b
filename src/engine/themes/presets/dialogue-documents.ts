// The dialogue box of a theme as a document of layers, for the tools that write a project. The player reads the
// project's own copy.
import { ownValue } from '@engine/base/records'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { applyPersonalizationShellTheme } from '../apply/apply-theme'
import { loadFinishedPages } from '../apply/finished-pages'
import { baseDocumentOfFile } from '../data/base-documents'
import { BUILTIN_PRESETS } from '../data/builtin-presets'
import { DIALOGUE_LOOKS, type DialogueLook } from '../data/dialogue-looks'
import { applyGalgameDialogueTheme } from '../data/galgame-dialogue'
import { recipeBase } from '../documents/recipe-base'
import { dialogueLayerIn } from './dialogue-layer'

/** The document shares parts with others: copy it before changing. */
export async function loadDialogueBoxDocument(themeId: PersonalizationShellThemeId): Promise<VisualUIDocument> {
  const look = ownValue<DialogueLook>(DIALOGUE_LOOKS, themeId)
  if (look) return writtenDialogueDocument(themeId, look)
  const pagesByTheme = await loadFinishedPages([themeId])
  // Without the film-subtitle glyphs of the default box, which would count as an author's choice.
  const elements = recipeBase('dialogue-box', 'scene-dialogue')
  return (
    pagesByTheme[themeId]?.getDocument('dialogue-box') ??
    applyPersonalizationShellTheme({ ...baseDocumentOfFile('dialogue-box'), elements }, themeId, pagesByTheme)
  )
}

/** The theme's own look lies under the drawn one, for whoever puts the document into another theme. */
function writtenDialogueDocument(themeId: PersonalizationShellThemeId, look: DialogueLook): VisualUIDocument {
  const base = baseDocumentOfFile('dialogue-box')
  const own = { ...base, elements: base.elements.map((element) => dialogueLayerIn(element, look)) }
  return {
    ...own,
    name: `对话框 · ${BUILTIN_PRESETS[themeId].name}`,
    themePreset: themeId,
    themeRecipeBase: { elements: own.elements },
    elements: applyGalgameDialogueTheme(own, themeId).elements.map(asStored),
  }
}

/** Stored boxes of these themes differ from newly themed ones in this. */
function asStored(element: VisualUIElement): VisualUIElement {
  const { props, ...layer } = element
  const style = { fontWeight: 400, ...element.style }
  return element.type === 'dialogue-backdrop' ? { ...layer, style } : { ...element, style }
}
