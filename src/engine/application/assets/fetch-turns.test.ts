/*
 * Drives FetchTurns with promises that the tests settle by hand and looks at which files have set
 * out. The tests cover the limit of two files at a time, the hold while an urgent fetch is open,
 * and the end of that hold when the urgent fetch does not end.
 */
import { createDeferred } from '@engine/base/deferred'
import { yieldToEventLoop } from '@engine/base/signals'
import { expect, onTestFinished, test, vi } from 'vitest'
import { FetchTurns } from './fetch-turns'

function setUp() {
  const turns = new FetchTurns()
  const travelling = new Map<string, () => void>()
  const ahead = (name: string) => {
    // A name enters the map only when its fetch gets a turn, so the keys show who has set out, in
    // that order.
    const { promise, resolve } = createDeferred()
    void turns.fetchAhead(() => {
      travelling.set(name, resolve)
      return promise
    })
  }
  const arrive = async (name: string) => {
    travelling.get(name)?.()
    travelling.delete(name)
    // Waiting fetches are woken through promises, so the next one sets out only after this pause.
    await yieldToEventLoop()
  }
  return { turns, ahead, arrive, travelling: () => [...travelling.keys()] }
}

test('two files travel ahead, and none sets out while the current line waits for its own', async () => {
  const { turns, ahead, arrive, travelling } = setUp()
  for (const name of ['a', 'b', 'c', 'd']) ahead(name)
  expect(travelling()).toEqual(['a', 'b'])
  await arrive('a')
  expect(travelling()).toEqual(['b', 'c'])

  const voice = createDeferred()
  turns.giveWayTo(voice.promise)
  // This frees a place, but d stays back because of the voice. File c, already under way, is not
  // interrupted.
  await arrive('b')
  expect(travelling()).toEqual(['c'])
  voice.resolve()
  await yieldToEventLoop()
  expect(travelling()).toEqual(['c', 'd'])
})

test('a file that never comes holds the others up only for a while', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { turns, ahead, travelling } = setUp()
  turns.giveWayTo(new Promise(() => {}))
  ahead('next')
  // One second is within the hold of 5000 ms; the further ten are well past it.
  await vi.advanceTimersByTimeAsync(1000)
  expect(travelling()).toEqual([])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(travelling()).toEqual(['next'])
})

test('files that never come, one for each line, hold the others up no longer than a single one', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { turns, ahead, travelling } = setUp()
  const read = async (lines: number) => {
    for (let line = 0; line < lines; line++) {
      turns.giveWayTo(new Promise(() => {}))
      await vi.advanceTimersByTimeAsync(4000)
    }
  }
  await read(1)
  ahead('next')
  expect(travelling()).toEqual([])
  // New urgent fetches begin at 4, 8 and 12 seconds, so they overlap without a gap. The hold still
  // ends at 5 seconds, counted from the first.
  await read(3)
  expect(travelling()).toEqual(['next'])
})
