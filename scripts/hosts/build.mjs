import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { TEST_BUILD_SETTINGS } from '../build-settings.mjs'

const ROOT = fileURLToPath(new URL('../..', import.meta.url))
const PLAYER_FOR_HOSTS = fileURLToPath(new URL('../../dist/hosts', import.meta.url))

/** Builds the player for both stand-ins, with the test settings, apart from the build that is shipped. */
export async function buildPlayerForHosts(outDir = PLAYER_FOR_HOSTS) {
  Object.assign(process.env, TEST_BUILD_SETTINGS)
  await build({ root: ROOT, mode: 'desktop', logLevel: 'warn', build: { outDir, emptyOutDir: true } })
  return outDir
}
