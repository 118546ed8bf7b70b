import { fileURLToPath } from 'node:url'

/** The module that every `import()` of the built page goes through. */
const PRELOAD_HELPER = '\0vite/preload-helper.js'
const PRELOAD_FUNCTION = 'export const __vitePreload ='

const IMPORTER = fileURLToPath(new URL('../src/engine/base/late-code.ts', import.meta.url))

/**
 * Lets the built page fetch the files of late code before it imports them.
 * @returns {import('vite').Plugin}
 */
export function lateCode() {
  return {
    name: 'qev-late-code',
    apply: 'build',
    config: () => ({
      build: {
        // Vite names the files of an import only when there are several.
        modulePreload: { resolveDependencies: (file, files) => (files.length > 0 ? files : [file]) },
      },
    }),
    transform: {
      filter: { id: /preload-helper/ },
      handler(code, id) {
        if (id !== PRELOAD_HELPER) return undefined
        if (!code.includes(PRELOAD_FUNCTION)) throw new Error(`${PRELOAD_HELPER} no longer has "${PRELOAD_FUNCTION}".`)
        return [
          `import { checkLateCode } from ${JSON.stringify(IMPORTER)}`,
          code.replace(PRELOAD_FUNCTION, 'const preload ='),
          'export const __vitePreload = checkLateCode(preload)',
        ].join('\n')
      },
    },
  }
}
