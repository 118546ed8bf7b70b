// The dialogue box of a theme as a document of layers, for the tools that write a project. The player reads the
// project's own copy.
import { ownValue } from '@engine/base/records'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { EMPTY_DECORATION } from '@engine/ui/visual-ui/document/dialogue-layers'
import { applyPersonalizationShellTheme } from '../apply/apply-theme'
import { loadDocumentThemes } from '../apply/document-themes'
import { baseDocumentOfFile } from '../data/base-documents'
import { GALGAME_DIALOGUE_FONT } from '../data/fonts'
import { applyGalgameDialogueTheme } from '../data/galgame-dialogue'
import { BUILTIN_PRESETS } from './builtin-presets'
import { DIALOGUE_LOOKS, type DialogueLook, type GlyphLook } from './dialogue-looks'

/** The document shares parts with others: copy it before changing. */
export async function loadDialogueBoxDocument(themeId: PersonalizationShellThemeId): Promise<VisualUIDocument> {
  const look = ownValue<DialogueLook>(DIALOGUE_LOOKS, themeId)
  if (look) return writtenDialogueDocument(themeId, look)
  const documentThemes = await loadDocumentThemes([themeId])
  return (
    documentThemes[themeId]?.getDocument('dialogue-box') ??
    applyPersonalizationShellTheme(plainBox(), themeId, documentThemes)
  )
}

/** The default box without its film-subtitle glyphs, so that they do not count as an author's choice. */
function plainBox(): VisualUIDocument {
  const base = baseDocumentOfFile('dialogue-box')
  const elements = base.elements.map((element) => {
    const { type, style, props } = element
    if (type !== 'dialogue-name' && type !== 'dialogue-text') return element
    return {
      ...element,
      style: { ...style, fontFamily: GALGAME_DIALOGUE_FONT },
      props: { ...props, textShadows: [] },
    }
  })
  return { ...base, elements }
}

/** The theme's own look lies under the drawn one, for whoever puts the document into another theme. */
function writtenDialogueDocument(themeId: PersonalizationShellThemeId, look: DialogueLook): VisualUIDocument {
  const base = baseDocumentOfFile('dialogue-box')
  const own = { ...base, elements: base.elements.map((element) => ownLayer(element, look)) }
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

const CLEAR_SURFACE = { fill: 'transparent', borderColor: 'transparent', borderWidth: 0, radius: 0 }

/** As stored boxes have it, rounding error included. */
const CURSOR_RECT = { x: 1546.3999999999999, y: 965.6, w: 28, h: 28 }

const WAIT_CURSOR = {
  placement: 'anchored',
  fixedDefaultRect: CURSOR_RECT,
  textEndOffsetX: 0,
  textEndOffsetY: 0,
  textEndSize: 28,
  auto: {
    visible: true,
    source: 'legacy',
    text: 'Auto',
    imageAsset: '',
    shape: 'diamond',
    color: '#ffffff',
    accentColor: 'lightseagreen',
    size: 30,
    fontWeight: 700,
    letterSpacing: 0,
    glowBlur: 10,
    animation: 'none',
    durationMs: 2500,
  },
}

function ownLayer(element: VisualUIElement, look: DialogueLook): VisualUIElement {
  const { type, style, props } = element
  const { fontFamily, text, name, gradient, radius, decoration } = look
  const glyphs = (glyph: GlyphLook) => ({ ...style, ...CLEAR_SURFACE, fontFamily, ...glyphStyle(glyph) })
  switch (type) {
    case 'dialogue-frame': {
      const linearGradient = { enabled: true, ...gradient }
      const frameDecoration = { ...EMPTY_DECORATION, ...decoration }
      return { ...element, style: { ...style, radius }, props: { ...props, linearGradient, frameDecoration } }
    }
    case 'dialogue-text': {
      const { lineHeight, shadows: textShadows } = text
      return { ...element, style: glyphs(text), props: { ...props, lineHeight, textShadows } }
    }
    case 'dialogue-name':
      return {
        ...element,
        style: glyphs(name),
        props: { ...props, textShadows: name.shadows, hideBackgroundWhenEmpty: true },
      }
    case 'dialogue-wait-cursor':
      return { ...element, rect: CURSOR_RECT, props: { ...props, ...WAIT_CURSOR } }
    default:
      return element
  }
}

function glyphStyle({ fontSize, fontWeight, color, spacingPercent }: GlyphLook) {
  return { fontSize, fontWeight, color, letterSpacing: (spacingPercent * fontSize) / 100 }
}
