import { afterEach, expect, test, vi } from 'vitest'
import { pageFetch } from './fetch-file'

afterEach(() => vi.unstubAllGlobals())

const cutShort = () => new ReadableStream({ pull: (body) => body.error(new TypeError('network error')) })

test.each<[string, () => Response | Promise<Response>, string]>([
  ['cannot be reached', () => Promise.reject(new TypeError('Failed to fetch')), 'whole'],
  ['is refused', () => new Response('busy', { status: 503 }), 'whole'],
  ['breaks off', () => new Response(cutShort()), 'whole'],
  ['is not there', () => new Response('gone', { status: 404 }), 'gone'],
])('a file that %s is asked for again only if it may still come', async (_, first, expected) => {
  const fetchImpl = vi.fn(async () => new Response('whole')).mockImplementationOnce(async () => first())
  vi.stubGlobal('fetch', fetchImpl)
  expect(await (await pageFetch('./a.json')).text()).toBe(expected)
})
