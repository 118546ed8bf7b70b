import { readFile, stat } from 'node:fs/promises'
import { extname, join, resolve, sep } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { isHidden, serveFolder } from './project-folder.mjs'

/** @import { IncomingMessage, ServerResponse } from 'node:http' */

/** Pictures and sounds are compressed already, and sound is streamed by byte ranges. */
const TEXT_TYPES = new Map([
  ['.css', 'text/css'],
  ['.html', 'text/html;charset=utf-8'],
  ['.js', 'text/javascript'],
  ['.json', 'application/json'],
  ['.mjs', 'text/javascript'],
  ['.svg', 'image/svg+xml'],
])
/** The player's own code: a file whose content changes gets another name. */
const NAMED_BY_CONTENT = /^\/player\/[^/]+-[\w-]{8}\.(?:css|js)$/
const compress = promisify(gzip)

/**
 * Serves a folder's files as they are now. Text goes out compressed, from a copy that is kept until the file changes.
 * @param {string} folder
 * @returns {(request: IncomingMessage, response: ServerResponse, next?: () => void) => Promise<void>}
 */
export function serveCompressed(folder) {
  const serveAsItIs = serveFolder(folder)
  const root = resolve(folder) + sep
  /** @type {Map<string, { version: string, body: Promise<Buffer> }>} */
  const copies = new Map()

  return async (request, response, next) => {
    const file = isHidden(request.url) ? undefined : textFileOf(root, request.url)
    const isWanted = file && /\bgzip\b/.test(String(request.headers['accept-encoding'])) && !request.headers.range
    const stats = isWanted ? await stat(file).catch(() => undefined) : undefined
    if (!file || !stats?.isFile()) return serveAsItIs(request, response, next)

    const version = `W/"${stats.size}-${stats.mtimeMs}-gzip"`
    const caching = NAMED_BY_CONTENT.test(request.url ?? '') ? 'max-age=31536000, immutable' : 'no-cache'
    const headers = { 'Cache-Control': caching, ETag: version, Vary: 'Accept-Encoding' }
    if (request.headers['if-none-match'] === version) {
      response.writeHead(304, headers).end()
      return
    }
    let copy = copies.get(file)
    if (copy?.version !== version) {
      copy = { version, body: readFile(file).then((content) => compress(content)) }
      copies.set(file, copy)
    }
    try {
      const body = await copy.body
      response.writeHead(200, {
        ...headers,
        'Content-Type': TEXT_TYPES.get(extname(file)),
        'Content-Encoding': 'gzip',
        'Content-Length': body.length,
      })
      response.end(request.method === 'HEAD' ? undefined : body)
    } catch {
      // The file went away between the two readings.
      copies.delete(file)
      serveAsItIs(request, response, next)
    }
  }
}

/**
 * @param {string} root
 * @param {string} [url]
 */
function textFileOf(root, url = '/') {
  const [path = '/'] = url.split('?')
  try {
    const file = join(root, decodeURIComponent(path.endsWith('/') ? `${path}index.html` : path))
    return file.startsWith(root) && TEXT_TYPES.has(extname(file)) ? file : undefined
  } catch {
    return undefined
  }
}
