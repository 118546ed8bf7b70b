// The dialogue boxes of the built-in themes, as a project stores them. themes.mjs loads this module.
import { BUILTIN_PRESETS } from '@engine/themes/data/builtin-presets'
import { loadDialogueBoxDocument } from '@engine/themes/presets/dialogue-documents'
import type { DialoguePreset } from '@engine/types/project-meta'
import { PERSONALIZATION_SHELL_THEME_IDS, type PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIElement } from '@engine/types/visual-ui'

/** These boxes reach so far down that they would cover the words of the showcase's toolbar. */
const LOW_BOXES: PersonalizationShellThemeId[] = ['spring-book', 'campus-notes']

const raise = (element: VisualUIElement): VisualUIElement =>
  element.type === 'dialogue-backdrop' ? element : { ...element, rect: { ...element.rect, y: element.rect.y - 30 } }

async function loadBox(themeId: PersonalizationShellThemeId) {
  const document = await loadDialogueBoxDocument(themeId)
  return LOW_BOXES.includes(themeId) ? { ...document, elements: document.elements.map(raise) } : document
}

const drawn = PERSONALIZATION_SHELL_THEME_IDS.map(async (themeId): Promise<DialoguePreset> => {
  const { id, name, dialogueBox } = BUILTIN_PRESETS[themeId]
  return { id, name, dialogueBox, dialogueBoxVisualUI: await loadBox(themeId) }
})

const { styles, ...settings } = BUILTIN_PRESETS['spring-book'].dialogueBox

/** Settings without layers. Only here do the lines themselves show the handwriting font. */
const handwritten: DialoguePreset = {
  id: 'spring-book-letter',
  name: '春日书简（手写）',
  dialogueBox: {
    ...settings,
    // In its usual place, the wait cursor would lie on the showcase's toolbar.
    styles: { ...styles, dialogue: { ...styles?.dialogue, wait_cursor_placement: 'text-end' } },
  },
}

export const presetDialogueBoxes: DialoguePreset[] = [...(await Promise.all(drawn)), handwritten]
