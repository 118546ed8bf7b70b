// Writes samples/showcase anew: `npm run sample:showcase`. It borrows the demo's pictures, sounds and cast, and adds
// the chapters of showcase/exhibits.mjs. The files are committed.
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { LISTING_PATH, sampleListing } from '../extensions/listing.mjs'
import { loadPlayerModule } from '../player-module.mjs'
import { ASSETS_FOLDER as DEMO_ASSETS } from './manifest.mjs'
import { EXHIBITS } from './showcase/exhibits.mjs'
import { handwritingAsset, handwritingFiles } from './showcase/handwriting.mjs'
import { chaptersOf, farewell, menuSchedule, welcome } from './showcase/menu.mjs'

const SHOWCASE = new URL('../../samples/showcase/', import.meta.url)
const GAME_ID = 'sample.showcase'
const BORROWED = ['bgm', 'images', 'se', 'thumbnails', 'voice']

/** @type {typeof import('@engine/content/display/cursor-recipes')} */
const { PETAL_POINTER_CURSOR_CSS } = await loadPlayerModule(
  new URL('../../src/engine/content/display/cursor-recipes.ts', import.meta.url),
)
const CURSOR = { mode: 'css', css: PETAL_POINTER_CURSOR_CSS, cssImageSize: { width: 28, height: 28 } }

/** Only a desktop shell reads it. */
const STEAM = { enabled: true, appId: '480000', cloud: true, overlay: true, screenshots: true, tools: true }

const readDemo = (file = '') => JSON.parse(readFileSync(new URL(file, DEMO_ASSETS), 'utf8'))
const fileOf = (chapterId = '') => `chapters/${chapterId}.json`

/** @type {(file: string, content: string | Uint8Array | object) => void} */
function write(file, content) {
  const target = new URL(file, SHOWCASE)
  const isRaw = typeof content === 'string' || content instanceof Uint8Array
  mkdirSync(new URL('.', target), { recursive: true })
  writeFileSync(target, isRaw ? content : `${JSON.stringify(content, null, 2)}\n`)
}

const chapters = [welcome, ...EXHIBITS.flatMap(chaptersOf), farewell]
const variables = EXHIBITS.flatMap((exhibit) => exhibit.variables ?? [])
const extensionIds = EXHIBITS.flatMap((exhibit) => exhibit.extensionIds ?? [])
const listing = extensionIds.length > 0 ? await sampleListing(extensionIds) : undefined
const baseMeta = {
  ...readDemo('meta.json'),
  narrative: { variables: variables.map((variable) => ({ ...variable, kind: 'project' })) },
}

rmSync(SHOWCASE, { recursive: true, force: true })
for (const folder of BORROWED) {
  cpSync(new URL(folder, DEMO_ASSETS), new URL(`assets/${folder}`, SHOWCASE), { recursive: true })
}
write('config.json', {
  ...readDemo('../config.json'),
  title: '功能展厅',
  gameId: GAME_ID,
  cursor: CURSOR,
  steam: STEAM,
})
const demoManifest = readDemo('manifest.json')
write('assets/manifest.json', {
  ...demoManifest,
  assets: Object.assign({}, demoManifest.assets, handwritingAsset, ...EXHIBITS.map(({ assets }) => assets)),
  gameId: GAME_ID,
  entryChapter: welcome.id,
  chapters: chapters.map(({ id, name }) => ({ id, name, file: fileOf(id) })),
  schedule: menuSchedule(EXHIBITS),
  systemBindings: Object.assign({}, ...EXHIBITS.map((exhibit) => exhibit.systemBindings)),
})
write(
  'assets/meta.json',
  EXHIBITS.reduce((meta, { extendMeta }) => extendMeta?.(meta) ?? meta, baseMeta),
)
if (listing) write(LISTING_PATH, listing)
for (const chapter of chapters) write(`assets/${fileOf(chapter.id)}`, chapter)
const files = [handwritingFiles, ...EXHIBITS.map((exhibit) => exhibit.files ?? {})]
for (const [file, content] of files.flatMap((byPath) => Object.entries(byPath))) write(file, content)
console.log(`Wrote ${chapters.length} chapters.`)
