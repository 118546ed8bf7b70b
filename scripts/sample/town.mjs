// Writes the town game's story, tables and settings to samples/town: `npm run sample:town`. It takes the look of the
// dialogue box and the guide from the game's package. The files are committed.
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import { LISTING_PATH, sampleListing } from '../extensions/listing.mjs'
import { assetId } from './manifest.mjs'
import { layoutSettings, stillExpressions } from './pictures/cast.mjs'
import { MOODS } from './town/cast/heroines.mjs'
import { writeMenus } from './town/menus.mjs'
import { sceneRecords } from './town/pictures.mjs'
import { projectDatabase, ROLES } from './town/records.mjs'
import { EXTENSION_ID } from './town/story/calls.mjs'
import { ending, map, studio } from './town/story/days.mjs'
import { events } from './town/story/events.mjs'
import { opening } from './town/story/opening.mjs'
import { visits } from './town/story/visits.mjs'

const SAMPLE = new URL('../../samples/town/', import.meta.url)
const ASSETS = new URL('assets/', SAMPLE)
const PACKAGE_PAGES = new URL(`../../extensions/${EXTENSION_ID}/ui/`, import.meta.url)
const GAME_ID = 'sample.town'
const FONT_FILE = `../extensions/${EXTENSION_ID}/assets/long-cang.woff`
const TYPES = { images: 'image', bgm: 'audio' }

const SCHEDULED = [map, studio, ending]
const CHAPTERS = [opening, ...SCHEDULED, events, visits]

/** @type {(file: string, content: object) => void} */
function write(file, content) {
  const target = new URL(file, SAMPLE)
  mkdirSync(new URL('.', target), { recursive: true })
  writeFileSync(target, `${JSON.stringify(content, null, 2)}\n`)
}

const readPage = (name = '') => JSON.parse(readFileSync(new URL(`${name}.json`, PACKAGE_PAGES), 'utf8'))
const fileOf = (chapterId = '') => `chapters/${chapterId}.json`

const drawnAndPlayed = Object.entries(TYPES).flatMap(([folder, type]) =>
  readdirSync(new URL(`${folder}/`, ASSETS), { recursive: true, encoding: 'utf8', withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(fileURLToPath(ASSETS), join(entry.parentPath, entry.name)).replaceAll('\\', '/'))
    .sort()
    .map((file) => ({ file, type })),
)

// Without a font in its manifest, the player does not link the project's sheet.
const assets = [...drawnAndPlayed, { file: FONT_FILE, type: 'font' }]

for (const folder of ['assets/chapters/', 'ui/']) rmSync(new URL(folder, SAMPLE), { recursive: true, force: true })
for (const chapter of CHAPTERS) write(`assets/${fileOf(chapter.id)}`, chapter)

write('config.json', {
  version: 1,
  title: '八天以后，试玩会',
  gameId: GAME_ID,
  assetsUrl: './assets/',
  resolution: { width: 1920, height: 1080 },
  backgroundColor: '#141414',
  graphicsRendering: { antialias: false },
})

write('assets/manifest.json', {
  version: 1,
  gameId: GAME_ID,
  entryChapter: opening.id,
  chapters: CHAPTERS.map(({ id, name }) => ({ id, name, file: fileOf(id) })),
  assets: Object.fromEntries(assets.map((asset) => [assetId(asset.file), asset])),
  meta: { file: 'meta.json' },
  schedule: {
    id: 'eight-days',
    entryChapterIds: [opening.id],
    scheduledChapterIds: SCHEDULED.map(({ id }) => id),
    strategy: { type: 'extension', target: `${EXTENSION_ID}/town-schedule` },
  },
})

/** The pages are set in the handwriting that the player's build puts into the package. */
const FONT_SHEET = `@font-face {
  font-family: 'Long Cang';
  font-display: swap;
  src: url('${FONT_FILE}') format('woff');
}
`
writeFileSync(new URL('fonts.css', ASSETS), FONT_SHEET)

const variable = (name = '') => ({ name, kind: 'project', type: 'string', defaultValue: '', persistence: 'slot' })

write('assets/meta.json', {
  characters: {
    characters: [
      ...Object.entries(ROLES).map(([id, { name }]) => ({ id, name, expressions: stillExpressions(id, MOODS) })),
      { id: 'producer', name: '我', expressions: [] },
    ],
    globalSettings: layoutSettings,
  },
  scenes: { scenes: sceneRecords },
  narrative: { variables: [variable('下一章节目的地'), variable('工作室名称')] },
  personalization: {
    activeDialogueStyle: {
      ref: { source: 'extension', extensionId: EXTENSION_ID, styleId: 'comic-dialogue' },
      dialogueBoxVisualUI: readPage('varnel-comic-dialogue'),
    },
  },
  projectDatabase: projectDatabase(),
})

write('ui/varnel-guide.json', readPage('varnel-guide'))
writeMenus(new URL('ui/', SAMPLE), readPage('varnel-map-hud'))
write(LISTING_PATH, await sampleListing([EXTENSION_ID]))
console.log(`Wrote ${CHAPTERS.length} chapters.`)
