// Documents and templates are authored dark. The other presets are computed from that form, and back.
import { SPRING_BOOK_PROJECT_PRESET_DIR } from '@engine/themes/data/spring-book-assets'
import type { VisualUIDocument, VisualUIStylePreset } from '@engine/types/visual-ui'
import { toggleElementPreset, transformSpringBookValue } from './colors'
import {
  clearDialogueTextShadows,
  dialogueElementHasTextShadows,
  restoreDialogueTextShadowsFromBase,
} from './dialogue-shadows'
import { applySpringBookPrototype } from './spring-book/prototype'
import {
  insertSpringBookDecoration,
  patchSpringBookCompoundBackgrounds,
  removeSpringBookDecoration,
} from './spring-book-decoration'
import { markSmartTemplateAppearance } from './template-preset'

/** Edits to a light page come back inverted. Those to a spring-book page are dropped for its stored dark form. */
function normalizeStylePresetToDark(document: VisualUIDocument): VisualUIDocument {
  const { stylePreset = 'dark', stylePresetBase, ...fields } = document
  if (stylePreset === 'dark') return document
  if (stylePreset === 'spring-book' && stylePresetBase) return { ...fields, elements: stylePresetBase.elements }

  const undecorated = removeSpringBookDecoration(document.elements)
  const elements =
    stylePreset === 'light'
      ? restoreDialogueTextShadowsFromBase(undecorated.map(toggleElementPreset), stylePresetBase?.elements)
      : undecorated.map((element) =>
          patchSpringBookCompoundBackgrounds(transformSpringBookValue(element, [], 'to-dark'), true),
        )
  return { ...fields, elements }
}

/** Returns the document itself when it has the preset already. Every other switch passes through the dark form. */
export function applyVisualUIStylePreset(document: VisualUIDocument, preset: VisualUIStylePreset): VisualUIDocument {
  if ((document.stylePreset ?? 'dark') === preset) return document
  const dark = normalizeStylePresetToDark(document)
  if (preset === 'dark') return dark
  const page = preset === 'light' ? lightPage(dark) : springBookPage(dark)
  const elements = page.elements.map((root) => markSmartTemplateAppearance(clearDialogueTextShadows(root), preset))
  return { ...page, elements }
}

/** Inverting twice brings everything back but the cleared shadows, so only they call for a stored base. */
function lightPage({ stylePresetBase: _stale, ...dark }: VisualUIDocument): VisualUIDocument {
  return {
    ...dark,
    elements: dark.elements.map(toggleElementPreset),
    stylePreset: 'light',
    ...(dark.elements.some(dialogueElementHasTextShadows) && { stylePresetBase: { elements: dark.elements } }),
  }
}

function springBookPage(dark: VisualUIDocument): VisualUIDocument {
  const recolored = dark.elements.map((element) =>
    patchSpringBookCompoundBackgrounds(transformSpringBookValue(element, [], 'to-spring-book'), false),
  )
  const decorated = { ...dark, elements: insertSpringBookDecoration(dark, recolored) }
  return {
    ...applySpringBookPrototype(decorated, SPRING_BOOK_PROJECT_PRESET_DIR),
    stylePreset: 'spring-book',
    stylePresetBase: { elements: dark.elements },
  }
}
