// The dialogue boxes of the built-in themes, as a project stores them. themes.mjs loads this module.
import { BUILTIN_PRESETS } from '@engine/themes/presets/builtin-presets'
import { loadDialogueBoxDocument } from '@engine/themes/presets/dialogue-documents'
import type { DialoguePreset } from '@engine/types/project-meta'

const DRAWN = ['cinematic', 'literary', 'sharp', 'handwritten', 'scene-original', 'axis-original', 'travel'] as const

const drawn = DRAWN.map(async (themeId): Promise<DialoguePreset> => {
  const { id, name, dialogueBox } = BUILTIN_PRESETS[themeId]
  return { id, name, dialogueBox, dialogueBoxVisualUI: await loadDialogueBoxDocument(themeId) }
})

const { id, name, dialogueBox } = BUILTIN_PRESETS['spring-book']

export const presetDialogueBoxes: DialoguePreset[] = [...(await Promise.all(drawn)), { id, name, dialogueBox }]
