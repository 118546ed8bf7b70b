// npm run bench [-- EARLIER.json] [--only WORD]
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, relative, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { build } from 'vite'
import { startVitest } from 'vitest/node'
import { BUILD_TARGET } from '../scripts/build-settings.mjs'
import { BARE_CANVASES, BENCH_PLAYER, LAST_RUN } from './places.mjs'
import { formatTable } from './table.mjs'

/**
 * The optional positional is the JSON of an earlier run to compare with, and --only may be
 * repeated, which collects its words into an array of filters for the test files.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { only: { type: 'string', multiple: true } },
})
// npm runs scripts in the package's folder; the user meant the one they stand in.
const here = process.env.INIT_CWD ?? '.'
// Read now: it may be the file that this run replaces.
const earlier = positionals[0] ? JSON.parse(readFileSync(resolve(here, positionals[0]), 'utf8')).figures : undefined

console.error('Building the player and measuring. This takes a few minutes.')
await build({ logLevel: 'error', build: { outDir: BENCH_PLAYER } })
// configFile is off, so the settings of the player's build do not apply here and the needed ones
// are given in place. The output lies outside this root, where Vite empties a folder only when
// emptyOutDir asks for it.
await build({
  configFile: false,
  root: fileURLToPath(new URL('bare-canvases', import.meta.url)),
  base: './',
  logLevel: 'error',
  resolve: { tsconfigPaths: true },
  build: { outDir: BARE_CANVASES, emptyOutDir: true, target: BUILD_TARGET },
})

const vitest = await startVitest('test', values.only, { config: 'bench/vitest.config.ts', watch: false })
/**
 * Collects the figures that the tests left in their meta. Sorting by module with a fixed locale
 * keeps the rows in the same order from run to run.
 */
const figures = vitest.state
  .getTestModules()
  .toSorted((a, b) => a.moduleId.localeCompare(b.moduleId, 'en'))
  .flatMap((module) => [...module.children.allTests()])
  .flatMap((benchmark) => benchmark.meta().figures ?? [])
await vitest.close()

console.info(formatTable(figures, earlier))
// A failed benchmark sets the exit code, and the last complete result then stays on disk.
if (process.exitCode) {
  console.error('\nA benchmark failed: rows are missing, and nothing was written.')
} else {
  mkdirSync(dirname(LAST_RUN), { recursive: true })
  writeFileSync(LAST_RUN, `${JSON.stringify({ date: new Date(), figures }, null, 2)}\n`)
  console.info(`\nWritten to ${relative(here, LAST_RUN)}. bench/README.md explains the figures.`)
}
