/*
 * Tries the loading of late code against a network that refuses, breaks off or stalls.
 * `createPage` stubs `fetch` and returns handles to the server, the spies and `open`, which starts
 * one attempt. Fake timers stand in for the waiting, so a test with a delay starts an attempt,
 * moves the clock and then reads the outcome.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkLateCode, importChecked } from './late-code'

const WHOLE = 'export const pages = []'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** Sends the text in pieces, ten seconds apart, and then nothing more unless the text is whole. */
function trickle(text: string, signal: AbortSignal): Response {
  const body = new ReadableStream<Uint8Array>({
    async start(stream) {
      // A response built by hand does not react to the signal by itself, so the abort has to be
      // passed on to the reader.
      signal.addEventListener('abort', () => stream.error(signal.reason))
      // `WHOLE` has 23 characters: four pieces, closed after 40 s. `export {` makes two and then
      // stays open in silence.
      for (const piece of text.match(/.{1,6}/gs) ?? []) {
        stream.enqueue(new TextEncoder().encode(piece))
        await new Promise((resolve) => setTimeout(resolve, 10_000))
      }
      if (text === WHOLE) stream.close()
    },
  })
  return new Response(body)
}

/**
 * A function, since a stream can be read once and a repeated request needs a fresh one.
 */
const breakingOff = () =>
  new ReadableStream<Uint8Array>({
    start(stream) {
      stream.enqueue(new TextEncoder().encode('export {'))
      stream.error(new TypeError('network error'))
    },
  })

/** A page whose code has a file in common with others. */
function createPage(answer: (signal: AbortSignal) => Response | Promise<Response>) {
  const server = { answer }
  const fetched = vi.fn((address: string, { signal }: { signal: AbortSignal }) =>
    address.endsWith('/shared.js') ? server.answer(signal) : new Response(WHOLE),
  )
  vi.stubGlobal('fetch', async (address: string, init: { signal: AbortSignal }) => fetched(address, init))
  const importCode = checkLateCode((importModule) => importModule())
  const importModule = vi.fn(async () => 'page')
  const files = ['./page.js', './shared.js']
  const open = () => importChecked(() => importCode(importModule, files, 'https://game.test/player/table.js'))
  return { server, fetched, importModule, open }
}

test.each<[string, (signal: AbortSignal) => Response | Promise<Response>, string, number]>([
  ['is refused', () => new Response('', { status: 503 }), '加载失败：HTTP 503', 503],
  ['breaks off', () => new Response(breakingOff()), '加载失败：network error', 0],
  [
    'never arrives',
    (signal) => new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason))),
    '加载超时',
    0,
  ],
  ['stops halfway', (signal) => trickle('export {', signal), '加载超时', 0],
])('a file that %s is not imported, and the next try fetches it anew', async (_, spoil, problem, status) => {
  const { server, fetched, importModule, open } = createPage(spoil)
  // The expectation is attached before the clock moves, or the rejection would come while nobody
  // handles it.
  const failing = expect(open()).rejects.toMatchObject({ message: expect.stringContaining(`js ${problem}`), status })
  await vi.advanceTimersByTimeAsync(30_000)
  await failing
  expect(importModule).not.toHaveBeenCalled()

  server.answer = () => new Response(WHOLE)
  expect(await open()).toBe('page')
  // `page.js` arrived whole the first time, so just the spoilt `shared.js` is fetched again.
  expect(fetched.mock.calls.filter(([address]) => address.endsWith('/page.js'))).toHaveLength(1)
})

test('a file that fails to come once is asked for again', async () => {
  const { server, open } = createPage(() => {
    // The first request changes the answer for the next, so a single `open` must include the
    // repeat.
    server.answer = () => new Response(WHOLE)
    return new Response('', { status: 503 })
  })
  expect(await open()).toBe('page')
})

test.each([
  ['is damaged', () => Promise.reject(new SyntaxError('Unexpected end'))],
  ['never comes', () => new Promise<string>(() => {})],
])('a module that %s although its files were whole needs a new page', async (_, fail) => {
  const { importModule, open } = createPage(() => new Response(WHOLE))
  importModule.mockImplementation(fail)
  const failing = expect(open()).rejects.toThrow('请重新加载页面')
  await vi.advanceTimersByTimeAsync(15_000)
  await failing
})

test('a file may take long on a slow network', async () => {
  const { open } = createPage((signal) => trickle(WHOLE, signal))
  const opening = open()
  // The text takes 40 s, more than the 30 within which a stalled file fails above, so the limit
  // cannot be on the total time.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await opening).toBe('page')
})
