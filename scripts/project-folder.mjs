import { existsSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import sirv from 'sirv'

/** @import { IncomingMessage, ServerResponse } from 'node:http' */

export const SAMPLE_PROJECT = fileURLToPath(new URL('../samples/demo', import.meta.url))

/** A maker's own notes and secrets, such as `.env` and `.git`, lie beside the game and are no part of it. */
const HIDDEN_FILE = /(?:^|[/\\])\.(?!well-known(?:[/\\]|$))/

/**
 * Serves a folder's files as they are now, with byte ranges for streamed sound.
 * @param {string} folder
 * @returns {(request: IncomingMessage, response: ServerResponse, next?: () => void) => void}
 */
export function serveFolder(folder) {
  const serve = sirv(folder, { dev: true, etag: true })
  return (request, response, next) => {
    if (isHidden(request.url)) {
      if (next) next()
      else response.writeHead(404).end()
      return
    }
    if (!isPlainRange(request.headers.range)) delete request.headers.range
    // A file that cannot be read, or goes away at this moment, would end the server: the library catches no error.
    response.once('pipe', (file) => file.once('error', () => response.destroy()))
    try {
      serve(request, response, next)
    } catch {
      response.destroy()
    }
  }
}

/**
 * The library misreads all ranges but `bytes=2-5` and `bytes=2-`, and throws at one that runs backwards. A server may
 * answer those with the whole file.
 * @param {string} [range]
 */
function isPlainRange(range = '') {
  const [, first, last] = /^bytes=(\d+)-(\d*)$/.exec(range) ?? []
  return first !== undefined && (!last || Number(first) <= Number(last))
}

/** @param {string} [url] */
export function isHidden(url = '/') {
  const [path = '/'] = url.split('?')
  try {
    return HIDDEN_FILE.test(decodeURIComponent(path))
  } catch {
    return HIDDEN_FILE.test(path)
  }
}

/**
 * Puts a game's project folder beside the player page, as every host does.
 * @param {string} folder
 * @returns {import('vite').Plugin}
 */
export function projectFolder(folder) {
  /** @param {{ middlewares: import('vite').Connect.Server }} server */
  const serve = (server) => void server.middlewares.use(serveFolder(folder))
  return { name: 'qev-project-folder', configureServer: serve, configurePreviewServer: serve }
}

/** The folder named on the command line, by default the sample game. Ends the process when there is none. */
export function projectFromArguments() {
  // npm runs scripts in the package's folder; the user meant the one they stand in.
  const project = resolve(process.env.INIT_CWD ?? '.', process.argv[2] ?? SAMPLE_PROJECT)
  if (!existsSync(project)) {
    console.error(`There is no folder ${project}`)
    process.exit(1)
  }
  // Served all the same: the page says what is missing, and its retry finds the file once it is there.
  if (!existsSync(join(project, 'config.json'))) {
    console.warn(`${project} has no config.json. To begin a project, copy samples/minimal.`)
  }
  return project
}
