import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { gzipSync } from 'node:zlib'
import { test } from 'vitest'
import { builtListing } from '../scripts/extensions/listing.mjs'
import { DEFAULT_SHELL_ID, findPackages, PROGRAM_PATH } from '../scripts/extensions/packages.mjs'
import { changeFile, setUpPlayer } from '../tests/e2e/player'
import { median, report } from './figures'
import { installProbe, watchFirstGlyphs, watchTitleAndStart } from './page-probe'
import { BENCH_PLAYER } from './places.mjs'

const LOADS = 5
/** An attribute that only the widgets' previews write. */
const PREVIEW_MARK = 'data-editor-only-preview'
const STEAM_PANEL_TEXT = 'In-game Steam panel'
const TRANSLATED_LABEL = 'Restore defaults'
const THEMING_TEXT = '内置主题 JSON 缺少合并基线'

const openPlayer = setUpPlayer()

/** Opens the sample with an empty cache and empty storage. */
async function loadSample(listing?: { extensions?: object[] }) {
  const { page, url } = await openPlayer()
  if (listing) await changeFile(page, 'extensions/manifest.json', listing)
  await page.addInitScript(installProbe)
  await page.addInitScript(watchFirstGlyphs)
  await page.addInitScript(watchTitleAndStart)
  await page.goto(url)
  await page.waitForFunction(() => probe.firstGlyphAtMs)
  const load = await page.evaluate(() => {
    const { gameViewAtMs = Number.NaN, titleAtMs = Number.NaN, firstGlyphAtMs = Number.NaN } = probe
    const fetched = performance.getEntriesByType('resource').filter(({ startTime }) => startTime < firstGlyphAtMs)
    return {
      gameViewAtMs,
      titleAtMs,
      firstGlyphAtMs,
      paths: fetched.map(({ name }) => new URL(name).pathname.slice(1)),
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
  const loads = []
  for (let load = 0; load < LOADS; load++) loads.push(await loadSample())
  report('start: page load to the game view', 'ms', ...loads.map(({ gameViewAtMs }) => gameViewAtMs))
  report('start: page load to the title', 'ms', ...loads.map(({ titleAtMs }) => titleAtMs))
  report('start: title to the first line', 'ms', ...loads.map((load) => load.firstGlyphAtMs - load.titleAtMs))
  report('start: page load to the first line', 'ms', ...loads.map(({ firstGlyphAtMs }) => firstGlyphAtMs))

  const files = readdirSync(BENCH_PLAYER, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => relative(BENCH_PLAYER, join(parentPath, name)).replaceAll('\\', '/'))
  const page = readFileSync(join(BENCH_PLAYER, 'index.html'), 'utf8')
  const fetched = new Set(loads.flatMap(({ paths }) => paths))
  const pageAnd = (isWanted: (file: string) => boolean) =>
    files.filter((file) => file === 'index.html' || isWanted(file))
  reportSize(
    'first chunk',
    pageAnd((file) => page.includes(file)),
  )
  reportSize(
    'needed for the first line',
    pageAnd((file) => fetched.has(file)),
  )
  const fetchedWith = (mark: string) =>
    [...fetched].filter((file) => files.includes(file) && readFileSync(join(BENCH_PLAYER, file), 'utf8').includes(mark))
  report('start: files with previews for authors', 'files', fetchedWith(PREVIEW_MARK).length)
  report('services: files of the Steam panel fetched', 'files', fetchedWith(STEAM_PANEL_TEXT).length)
  report('services: files of translations fetched', 'files', fetchedWith(TRANSLATED_LABEL).length)
  report('themes: files fetched without a theme', 'files', fetchedWith(THEMING_TEXT).length)
  reportSize("the shell's entry", [`extensions/${DEFAULT_SHELL_ID}/${PROGRAM_PATH}`])
  reportSize('whole player', files)
})

test('the sample with and without the add-ons', async () => {
  const shellAlone = builtListing(await findPackages()).extensions.filter(({ id }) => id === DEFAULT_SHELL_ID)
  const withMs = []
  const withoutMs = []
  // Both pass the listing through `changeFile`, which slows every request of the page.
  for (let load = 0; load < LOADS; load++) {
    withMs.push((await loadSample({})).firstGlyphAtMs)
    withoutMs.push((await loadSample({ extensions: shellAlone })).firstGlyphAtMs)
  }
  report('start: first line, with over without add-ons', 'x', median(withMs) / median(withoutMs))
})
