// The player reads a style's document from the project's metadata. Run this after changing the sample's.
import { readFileSync } from 'node:fs'
import { ASSETS_FOLDER, updateJson } from './manifest.mjs'

const document = JSON.parse(readFileSync(new URL('../styles/dusk-dialogue.json', ASSETS_FOLDER), 'utf8'))
const preset = { id: 'dusk', name: document.name, dialogueBoxVisualUI: document }

updateJson('meta.json', (/** @type {import('@engine/types/project-meta').ProjectMeta} */ meta) => {
  const others = meta.personalization?.userSettings?.filter(({ id }) => id !== preset.id) ?? []
  return {
    ...meta,
    personalization: {
      ...meta.personalization,
      userSettings: [preset, ...others],
      activeDialogueBox: { source: 'user', ...preset },
    },
  }
})
