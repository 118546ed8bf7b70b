/** The module whose chunk holds the engine. The page imports it on demand, at every start. */
const ENGINE_ENTRY = '/studio/player/start/start-engine.ts'

/**
 * Names the engine's chunk in the built page, so that it travels and is parsed while the page's own script starts.
 * @returns {import('vite').Plugin}
 */
export function enginePreload() {
  return {
    name: 'qev-engine-preload',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_, { bundle = {} }) {
        const engine = Object.values(bundle).find(
          (file) => file.type === 'chunk' && file.facadeModuleId?.replaceAll('\\', '/').endsWith(ENGINE_ENTRY),
        )
        if (!engine) throw new Error(`No chunk of the build begins with ${ENGINE_ENTRY}.`)
        // After the page's own script, which shows the game's colour.
        const attrs = { rel: 'modulepreload', crossorigin: true, fetchpriority: 'low', href: `./${engine.fileName}` }
        return [{ tag: 'link', attrs, injectTo: 'head' }]
      },
    },
  }
}
