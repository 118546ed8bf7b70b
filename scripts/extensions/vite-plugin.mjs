import { rmSync } from 'node:fs'
import { join, sep } from 'node:path'
import { serveFolder } from '../project-folder.mjs'
import { buildPackage, writeFiles } from './build-package.mjs'
import { builtListing, LISTING_PATH, listingText } from './listing.mjs'
import { findPackages, PACKAGE_ROOTS } from './packages.mjs'

/**
 * Builds the repository's extension packages with the player, and serves them in development.
 * @returns {import('vite').Plugin}
 */
export function extensionPackages(roots = PACKAGE_ROOTS) {
  return {
    name: 'qev-extension-packages',
    async generateBundle() {
      for (const [fileName, source] of await buildAll(roots)) this.emitFile({ type: 'asset', fileName, source })
    },
    configureServer: (server) => serveFromSource(server, roots),
  }
}

/**
 * The files by their path from the page.
 * @param {string[]} roots
 */
async function buildAll(roots) {
  const packages = await findPackages(roots)
  /** @type {import('./build-package.mjs').BuiltFiles} */
  const files = new Map([[LISTING_PATH, listingText(builtListing(packages))]])
  for (const extensionPackage of packages) {
    for (const [path, content] of await buildPackage(extensionPackage)) {
      files.set(`extensions/${extensionPackage.manifest.id}/${path}`, content)
    }
  }
  return files
}

/**
 * Builds on the first request, and again after a change, which also reloads the page.
 * @param {import('vite').ViteDevServer} server
 * @param {string[]} roots
 */
function serveFromSource(server, roots) {
  // Vite watches all but its cache, and Windows does not remove a folder that is being watched.
  const folder = join(server.config.cacheDir, 'extensions')
  const serve = serveFolder(folder)
  const builds = buildOnDemand(async () => {
    const files = await buildAll(roots)
    rmSync(folder, { recursive: true, force: true })
    writeFiles(folder, files)
  })
  server.watcher.on('all', (_, file) => {
    if (!roots.some((root) => file.startsWith(root + sep))) return
    if (builds.outdate()) server.hot.send({ type: 'full-reload' })
  })
  server.middlewares.use(async (request, response, next) => {
    if (!request.url?.startsWith('/extensions/')) return next()
    // A missing file is not passed on: Vite would answer with a package's source of the same path.
    await builds.newest().then(() => serve(request, response), next)
  })
}

/**
 * Builds when asked, and again after a change. A build waits for the one before it, which may take longer and would
 * then leave its older files behind.
 * @param {() => Promise<void>} build
 */
export function buildOnDemand(build) {
  let newest = Promise.resolve()
  let isCurrent = false
  return {
    newest() {
      if (!isCurrent) newest = newest.then(build, build)
      isCurrent = true
      return newest
    },
    /** Returns false when nobody has asked since the last change. */
    outdate() {
      const wasCurrent = isCurrent
      isCurrent = false
      return wasCurrent
    },
  }
}
