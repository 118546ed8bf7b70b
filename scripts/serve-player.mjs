import { once } from 'node:events'
import { createServer } from 'node:http'
import { fileURLToPath } from 'node:url'
import { serveCompressed } from './compressed-files.mjs'

/** The project's copy of an extension's screen, and the screen of one kind of message box. Most games have neither. */
const OPTIONAL_SCREEN = /^\/ui\/(?:@|%40)[^?]+\.json|\/message-box--(?:alert|confirm)\.json/i

/** Names that no foreign page can point at this machine. */
const LOCAL_HOST = /^(?:localhost|[\w-]+\.localhost|127(?:\.\d+){3}|\[::1\])(?::\d+)?$/i

export const BUILT_PLAYER = fileURLToPath(new URL('../dist/player', import.meta.url))

/**
 * Serves the built player with a project folder beside it, to this machine only. Where both have a file of the same
 * path, the project's wins. A port that is taken gives way to any free one. It answers only to this machine's own names
 * and to `hostName`: a foreign page whose name leads here could read the project.
 * @param {string} project
 * @param {{ port?: number, player?: string, hostName?: string }} [options]
 */
export async function servePlayer(project, { port = 0, player = BUILT_PLAYER, hostName } = {}) {
  const servePage = serveCompressed(player)
  const serveProject = serveCompressed(project)
  const server = createServer((request, response) => {
    const { host = '' } = request.headers
    if (!LOCAL_HOST.test(host) && host.replace(/:\d+$/, '') !== hostName) {
      response.writeHead(403).end(`This server does not answer to the name "${host}".`)
      return
    }
    // The player can only ask whether the file is there, and the browser would report every 404 in its console.
    const whenMissing = OPTIONAL_SCREEN.test(request.url ?? '') ? () => response.writeHead(204).end() : undefined
    void serveProject(request, response, () => void servePage(request, response, whenMissing))
  })
  /** @param {number} wanted */
  const listen = (wanted) => once(server.listen(wanted, '127.0.0.1'), 'listening')
  await listen(port).catch(() => listen(0))
  const address = server.address()
  if (!address || typeof address === 'string') throw new Error('The server has no port.')
  if (port !== 0 && address.port !== port) {
    console.warn(`Port ${port} is not free. What the browser has saved there will not be found at this address.`)
  }
  return {
    url: `http://127.0.0.1:${address.port}/`,
    async close() {
      server.closeAllConnections()
      await once(server.close(), 'close')
    },
  }
}
