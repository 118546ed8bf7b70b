// The dialogue boxes of the built-in themes, as a project stores them. themes.mjs loads this module.
import { BUILTIN_PRESETS } from '@engine/themes/data/builtin-presets'
import { loadDialogueBoxDocument } from '@engine/themes/presets/dialogue-documents'
import type { DialoguePreset } from '@engine/types/project-meta'
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'

const drawn = PERSONALIZATION_SHELL_THEME_IDS.map(async (themeId): Promise<DialoguePreset> => {
  const { id, name, dialogueBox } = BUILTIN_PRESETS[themeId]
  return { id, name, dialogueBox, dialogueBoxVisualUI: await loadDialogueBoxDocument(themeId) }
})

/** Settings without layers. Only here do the lines themselves show the handwriting font. */
const handwritten: DialoguePreset = {
  id: 'spring-book-letter',
  name: '春日书简（手写）',
  dialogueBox: BUILTIN_PRESETS['spring-book'].dialogueBox,
}

export const presetDialogueBoxes: DialoguePreset[] = [...(await Promise.all(drawn)), handwritten]
