import { yieldToEventLoop } from '@engine/base/signals'
import type { PreloadResource } from '@engine/types/operation'
import { expect, test } from 'vitest'
import { ResourceLoadingSession } from './loading-session'
import { preloadTextureURIs } from './resources'

const textures = (...uris: string[]): PreloadResource[] => uris.map((uri) => ({ kind: 'texture', uri }))

function createSession() {
  const loads: { uri: string; signal: AbortSignal; finish(): void; fail(error: Error): void }[] = []
  const percentages: number[] = []
  const session = new ResourceLoadingSession(
    (resource, signal) =>
      new Promise((finish, fail) => loads.push({ uri: preloadTextureURIs(resource).join(), signal, finish, fail })),
    ({ percentage }) => percentages.push(percentage),
  )
  return { session, loads, percentages }
}

test('two loads run at a time, and each that ends moves the percentage', async () => {
  const { session, loads, percentages } = createSession()
  const request = session.request(textures('a', 'b', 'c', 'd', 'e'))
  for (let done = 0; done < 5; done++) {
    expect(loads).toHaveLength(Math.min(5, done + 2))
    loads[done]?.finish()
    await yieldToEventLoop()
  }
  await request
  expect(percentages).toEqual([0, 20, 40, 60, 80, 100])
})

test('a newer request cancels what it does not name, keeps the rest and retries what failed', async () => {
  const { session, loads } = createSession()
  const first = session.request(textures('a', 'b'))
  const second = session.request(textures('b', 'c'))
  expect(loads.map(({ signal }) => signal.aborted)).toEqual([true, false])

  loads[0]?.finish()
  loads[1]?.fail(new Error('broken'))
  await Promise.all([first, second].map((request) => expect(request).rejects.toThrow('broken')))
  await yieldToEventLoop()
  void session.request(textures('b', 'c'))
  expect(loads.map(({ uri }) => uri)).toEqual(['a', 'b', 'c', 'b'])
})

test('disposing fails the waiting loads and every later request, and reports once', async () => {
  const { session, loads, percentages } = createSession()
  const request = session.request(textures('a', 'b', 'c'))
  session.dispose()
  session.dispose()
  await expect(request).rejects.toMatchObject({ name: 'AbortError' })
  await expect(session.request([])).rejects.toMatchObject({ name: 'AbortError' })
  expect(loads.map(({ signal }) => signal.aborted)).toEqual([true, true])
  expect(percentages).toEqual([0, 0])
})
