// Stands in for the service that play statistics go to: `node scripts/hosts/statistics-service.mjs [PORT]` prints them.
import { once } from 'node:events'
import { createServer } from 'node:http'
import { pathToFileURL } from 'node:url'

/** @typedef {{ batchId: string, events: ({ type: string } & Record<string, unknown>)[] } & Record<string, unknown>} Batch */

/**
 * @param {(batch: Batch) => number | void} onBatch Returns the status of the reply, by default 200.
 * @param {number} [port]
 */
export async function startStatisticsService(onBatch, port = 0) {
  /** @param {string} body */
  function answerTo(body) {
    try {
      return onBatch(JSON.parse(body))
    } catch (error) {
      console.error(`Not a batch: ${error}`)
      return 400
    }
  }
  const server = createServer(async (request, response) => {
    let body = ''
    for await (const chunk of request.setEncoding('utf8')) body += chunk
    const status = (request.method === 'POST' && answerTo(body)) || 200
    // The game's page is of another origin, and may read a reply's headers only if they are named.
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Access-Control-Expose-Headers', 'Retry-After')
    response.writeHead(status).end()
  })
  server.listen(port, '127.0.0.1')
  await once(server, 'listening')
  const address = server.address()
  if (!address || typeof address === 'string') throw new Error('The service has no port.')
  return {
    url: `http://127.0.0.1:${address.port}/api/game-stats-ingest/v1/batch`,
    close: () => new Promise((resolve) => server.close(resolve)),
  }
}

if (process.argv[1] && import.meta.url === pathToFileURL(process.argv[1]).href) {
  const { url } = await startStatisticsService(
    (batch) => console.log(JSON.stringify(batch, null, 2)),
    Number(process.argv[2] ?? 0),
  )
  console.log(`Waiting for play statistics at ${url}`)
}
