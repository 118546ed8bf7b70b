import { cpSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { gzipSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { builtListing, LISTING_PATH, listingText } from '../scripts/extensions/listing.mjs'
import { DEFAULT_SHELL_ID, findPackages, PROGRAM_PATH } from '../scripts/extensions/packages.mjs'
import { SAMPLE_PROJECT } from '../scripts/project-folder.mjs'
import { PERSONALIZATION_SHELL_THEME_IDS, type PersonalizationShellThemeId } from '../src/engine/types/theme'
import { changeFile, setUpPlayer } from '../tests/e2e/player'
import { median, report } from './figures'
import { installProbe, watchFirstGlyphs, watchTitleAndStart } from './page-probe'
import { BARE_CANVASES, BENCH_PLAYER, PLAYER_WITHOUT_ADD_ONS } from './places.mjs'

const LOADS = 5
/** An attribute that only the widgets' previews write. */
const PREVIEW_MARK = 'data-editor-only-preview'
const STEAM_PANEL_TEXT = 'In-game Steam panel'
const TRANSLATED_LABEL = 'Restore defaults'
const THEMING_TEXT = '内置主题 JSON 缺少合并基线'
/** The chunk of a theme's own pages is named after it. */
const THEME_CHUNK = new RegExp(`^player/(?:${PERSONALIZATION_SHELL_THEME_IDS.join('|')})-[^/]{8}\\.js$`)

/** Only lets the engine travel early; the boot screen can do without. */
const ENGINE_LINK = /<link [^>]*fetchpriority="low"[^>]*>/

/** The first chunk of each feature that a title can do without. */
const UNUSED_FEATURES = [
  'apply-theme',
  'differential-portrait-runtime',
  'editor-page',
  'install-game-stats',
  'lens-catalogue',
  'live2d-portrait',
  'pack',
  'parser',
  'particle-displays',
  'player-steam-tools',
  'scene-preview',
  'spine-portrait-runtime',
  'transition-player',
]

const openPlayer = setUpPlayer()
const openBareCanvases = setUpPlayer(BARE_CANVASES, BARE_CANVASES)
const openWithoutAddOns = setUpPlayer(SAMPLE_PROJECT, PLAYER_WITHOUT_ADD_ONS)

interface LoadOptions {
  open?: typeof openPlayer
  theme?: PersonalizationShellThemeId
}

/** Opens the sample with an empty cache and empty storage. */
async function loadSample({ open = openPlayer, theme: id }: LoadOptions = {}) {
  const { page, url } = await open()
  if (id) {
    const personalization = { active: { shellTheme: { source: 'preset', id } } }
    await changeFile(page, 'assets/meta.json', { personalization })
  }
  await page.addInitScript(installProbe)
  await page.addInitScript(watchFirstGlyphs)
  await page.addInitScript(watchTitleAndStart)
  await page.goto(url)
  await page.waitForFunction(() => probe.firstGlyphAtMs)
  const load = await page.evaluate(() => {
    const { gameViewAtMs = Number.NaN, titleAtMs = Number.NaN, firstGlyphAtMs = Number.NaN } = probe
    const fetchedBy = (timeMs: number) =>
      performance
        .getEntriesByType('resource')
        .filter(({ startTime }) => startTime < timeMs)
        .map(({ name }) => new URL(name).pathname.slice(1))
    return {
      gameViewAtMs,
      titleAtMs,
      firstGlyphAtMs,
      titlePaths: fetchedBy(titleAtMs),
      paths: fetchedBy(firstGlyphAtMs),
    }
  })
  await page.close()
  return load
}

function reportSize(name: string, files: string[]): void {
  const contents = files.map((file) => readFileSync(join(BENCH_PLAYER, file)))
  const kilobytes = (parts: Buffer[]) => parts.reduce((sum, { length }) => sum + length, 0) / 1e3
  report(`size: ${name}`, 'kB', kilobytes(contents))
  report(`size: ${name}, gzip`, 'kB', kilobytes(contents.map((content) => gzipSync(content))))
}

test('the sample, from its address to its first line', async () => {
  const loads: Awaited<ReturnType<typeof loadSample>>[] = []
  for (let load = 0; load < LOADS; load++) loads.push(await loadSample())
  report('start: page load to the game view', 'ms', ...loads.map(({ gameViewAtMs }) => gameViewAtMs))
  report('start: page load to the title', 'ms', ...loads.map(({ titleAtMs }) => titleAtMs))
  report('start: title to the first line', 'ms', ...loads.map((load) => load.firstGlyphAtMs - load.titleAtMs))
  report('start: page load to the first line', 'ms', ...loads.map(({ firstGlyphAtMs }) => firstGlyphAtMs))

  const files = readdirSync(BENCH_PLAYER, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => relative(BENCH_PLAYER, join(parentPath, name)).replaceAll('\\', '/'))
  const page = readFileSync(join(BENCH_PLAYER, 'index.html'), 'utf8').replace(ENGINE_LINK, '')
  const fetched = new Set(loads.flatMap(({ paths }) => paths))
  const pageAnd = (isWanted: (file: string) => boolean) =>
    files.filter((file) => file === 'index.html' || isWanted(file))
  reportSize(
    'first chunk',
    pageAnd((file) => page.includes(file)),
  )
  // A slow load may have begun to fetch what only the story needs.
  const neededForTitle = (file: string) => loads.every(({ titlePaths }) => titlePaths.includes(file))
  reportSize(
    'script needed for the title',
    files.filter((file) => neededForTitle(file) && /\.m?js$/.test(file)),
  )
  reportSize(
    'needed for the first line',
    pageAnd((file) => fetched.has(file)),
  )
  const isUnused = (file: string) => UNUSED_FEATURES.some((name) => file.startsWith(`player/${name}-`))
  for (const name of UNUSED_FEATURES) expect(files).toContainEqual(expect.stringMatching(`^player/${name}-`))
  const fetchedInVain = files.filter((file) => isUnused(file) && neededForTitle(file))
  report('start: code of unused features at the title', 'files', fetchedInVain.length)
  const fetchedWith = (mark: string) =>
    [...fetched].filter((file) => files.includes(file) && readFileSync(join(BENCH_PLAYER, file), 'utf8').includes(mark))
  report('start: files with previews for authors', 'files', fetchedWith(PREVIEW_MARK).length)
  report('services: files of the Steam panel fetched', 'files', fetchedWith(STEAM_PANEL_TEXT).length)
  report('services: files of translations fetched', 'files', fetchedWith(TRANSLATED_LABEL).length)
  report('themes: files fetched without a theme', 'files', fetchedWith(THEMING_TEXT).length)
  reportSize("the shell's entry", [`extensions/${DEFAULT_SHELL_ID}/${PROGRAM_PATH}`])
  reportSize('whole player', files)
})

test('the sample, over a page that makes the same canvases and nothing else', async () => {
  const ratios = []
  for (let load = 0; load < LOADS; load++) {
    const { page, url } = await openBareCanvases()
    await page.addInitScript(installProbe)
    await page.addInitScript(watchFirstGlyphs)
    await page.goto(url)
    await page.waitForFunction(() => probe.gameViewAtMs)
    const bareMs = await page.evaluate(() => probe.gameViewAtMs ?? Number.NaN)
    await page.close()
    // In turns, so that a busy machine weighs on both alike.
    ratios.push((await loadSample()).gameViewAtMs / bareMs)
  }
  report('start: game view, over bare canvases', 'x', ...ratios)
})

test('the sample in a theme that brings its own pages', async () => {
  const { paths } = await loadSample({ theme: 'weave' })
  const fetched = paths.filter((path) => THEME_CHUNK.test(path))
  expect(fetched).toContainEqual(expect.stringContaining('weave'))
  report('themes: themes fetched for a game in one', 'files', fetched.length)
  const sizes = readdirSync(join(BENCH_PLAYER, 'player'))
    .filter((file) => THEME_CHUNK.test(`player/${file}`))
    .map((file) => gzipSync(readFileSync(join(BENCH_PLAYER, 'player', file))).length / 1e3)
  report("themes: a theme's own pages, gzip, the largest", 'kB', Math.max(...sizes))
})

test('the sample with and without the add-ons', async () => {
  const listing = builtListing(await findPackages())
  const extensions = listing.extensions.filter(({ id }) => id === DEFAULT_SHELL_ID)
  cpSync(BENCH_PLAYER, PLAYER_WITHOUT_ADD_ONS, { recursive: true })
  writeFileSync(join(PLAYER_WITHOUT_ADD_ONS, LISTING_PATH), listingText({ ...listing, extensions }))
  const withMs = []
  const withoutMs = []
  for (let load = 0; load < LOADS; load++) {
    withMs.push((await loadSample()).firstGlyphAtMs)
    withoutMs.push((await loadSample({ open: openWithoutAddOns })).firstGlyphAtMs)
  }
  report('start: first line, with over without add-ons', 'x', median(withMs) / median(withoutMs))
})
