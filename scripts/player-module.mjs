import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const ROOT = fileURLToPath(new URL('..', import.meta.url))

/**
 * Loads a TypeScript module into a script, with what it imports from the player. Afterwards the module can load no
 * others: what it needs, it must import or await while it is evaluated.
 * @template Module
 * @param {URL} file
 * @returns {Promise<Module>}
 */
export async function loadPlayerModule(file) {
  /** @type {{ module: Module }} */
  const { module } = await runnerImport(fileURLToPath(file), {
    root: ROOT,
    logLevel: 'warn',
    resolve: { tsconfigPaths: true },
  })
  return module
}
