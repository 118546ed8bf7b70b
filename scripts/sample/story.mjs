// Writes the sample game's chapters, their schedule and their variables: `npm run sample:story`.
// The files are committed.
import { rmSync } from 'node:fs'
import { ASSETS_FOLDER, updateJson, writeAsset } from './manifest.mjs'
import { arrival } from './story/1-arrival.mjs'
import { postOffice } from './story/2-post-office.mjs'
import { lighthouse } from './story/3-lighthouse.mjs'
import { reply } from './story/4-reply.mjs'
import { unseenCharacters } from './story/cast.mjs'

/**
 * The order here becomes the order of scheduledChapterIds under the linear strategy. The arrival
 * stays out because the schedule names it as its entry chapter.
 */
const SCHEDULED = [postOffice, lighthouse, reply]
const CHAPTERS = [arrival, ...SCHEDULED]

/** @type {import('@engine/types/project-meta').ProjectVariableDeclaration[]} */
const VARIABLES = [
  { name: 'name', type: 'string', defaultValue: '' },
  // Counts the times the traveller spoke up; two of three light the lamp again.
  { name: 'courage', type: 'number', defaultValue: 0 },
  { name: 'toldTruth', type: 'bool', defaultValue: false },
  { name: 'calledHome', type: 'bool', defaultValue: false },
  { name: 'snack', type: 'string', defaultValue: '' },
]

/**
 * Both the files written and the manifest's entries take their path from here, so the two cannot
 * drift apart: the id "arrival" gives chapters/arrival.json.
 */
const fileOf = (id = '') => `chapters/${id}.json`

// Clearing the folder first keeps the file of a renamed or dropped chapter from lingering; force
// lets a first run pass when there is no folder yet.
rmSync(new URL('chapters/', ASSETS_FOLDER), { recursive: true, force: true })
for (const chapter of CHAPTERS) writeAsset(fileOf(chapter.id), Buffer.from(`${JSON.stringify(chapter, null, 2)}\n`))

updateJson('manifest.json', (/** @type {import('@engine/types/project').PlayerManifest} */ manifest) => ({
  ...manifest,
  entryChapter: arrival.id,
  chapters: CHAPTERS.map(({ id, name }) => ({ id, name, file: fileOf(id) })),
  schedule: {
    id: 'one-evening',
    entryChapterIds: [arrival.id],
    scheduledChapterIds: SCHEDULED.map(({ id }) => id),
    strategy: { type: 'linear' },
  },
}))

// This script's own characters are filtered out by id before they are appended again, so a second
// run does not double them. Characters with other ids keep their entries.
updateJson('meta.json', (/** @type {import('@engine/types/project-meta').ProjectMeta} */ meta) => {
  const drawn = meta.characters?.characters?.filter(({ id }) => !unseenCharacters.some((own) => own.id === id)) ?? []
  return {
    ...meta,
    characters: { ...meta.characters, characters: [...drawn, ...unseenCharacters] },
    narrative: { variables: VARIABLES.map((variable) => ({ ...variable, kind: 'project' })) },
  }
})
console.log(`Wrote ${CHAPTERS.length} chapters.`)
