import type { Fetch } from '../project/fetch-file'

/** Serves files by address: a number is a status, a text is sent as it is, an error is thrown, all else is JSON. */
export function fakeServer(files: Record<string, unknown>): { fetchImpl: Fetch; requests: string[] } {
  const requests: string[] = []
  const fetchImpl: Fetch = async (url) => {
    requests.push(url)
    const file = url in files ? files[url] : 404
    if (file instanceof Error) throw file
    if (typeof file === 'number') return new Response(null, { status: file })
    return new Response(typeof file === 'string' ? file : JSON.stringify(file))
  }
  return { fetchImpl, requests }
}

/** Loses the first request for each file. */
export function losingOnce(fetchImpl: Fetch): Fetch {
  const asked = new Set<string>()
  return async (url) => {
    if (asked.has(url)) return fetchImpl(url)
    asked.add(url)
    return new Response(null, { status: 503 })
  }
}
