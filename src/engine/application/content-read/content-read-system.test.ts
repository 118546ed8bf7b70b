/*
 * These tests start the content read system on a fake in-memory store and check which marks count
 * as read, which as read before, and when they are written. A restart is imitated by launching a
 * second system on the same store, so whatever it knows must have come from the table. Failing or
 * held-back store calls are spied in where the timing or the error matters.
 */
import { createDeferred } from '@engine/base/deferred'
import { yieldToEventLoop } from '@engine/base/signals'
import { MemoryDataStore } from '@engine/testing/fakes/memory-data-store'
import { MemoryFileSystem } from '@engine/testing/fakes/memory-file-system'
import { createTestEngine } from '@engine/testing/test-engine'
import { expect, onTestFinished, test, vi } from 'vitest'
import { QEVContentReadSystem } from './content-read-system'

async function launch(datastore: MemoryDataStore) {
  const content = new QEVContentReadSystem(createTestEngine({ parts: { DataStoreSystem: () => datastore } }).engine)
  await content.initialize()
  return content
}

test('"read before" means in an earlier launch, or before a save was loaded', async () => {
  const datastore = new MemoryDataStore()
  const first = await launch(datastore)
  for (const id of ['yesterday', 'forgotten', '']) first.setContentRead(id)
  first.setContentUnread('forgotten')

  const content = await launch(datastore)
  content.setContentRead('today')
  // 'today' carries the session id of the running system, so it is read but not read before.
  // 'yesterday' was loaded with the id of the first launch and is both. The empty id was refused
  // when it was set.
  const ids = ['yesterday', 'today', 'forgotten', '']
  expect(ids.filter((id) => content.isContentRead(id))).toEqual(['yesterday', 'today'])
  expect(ids.filter((id) => content.isContentReadBefore(id))).toEqual(['yesterday'])
  // A new session id makes all marks set so far count as earlier ones, without touching the
  // records.
  content.startNewReadSession()
  expect(ids.filter((id) => content.isContentReadBefore(id))).toEqual(['yesterday', 'today'])
})

test('a failed write does not disturb the game, but a failed load stops the start', async () => {
  const datastore = new MemoryDataStore()
  const content = await launch(datastore)
  vi.spyOn(datastore, 'put').mockRejectedValue(new Error('disk full'))
  content.setContentRead('line')
  // The mark is in memory before the write is tried, and the rejection is only logged.
  expect(content.isContentRead('line')).toBe(true)
  vi.spyOn(datastore, 'getAll').mockRejectedValue(new Error('blocked'))
  await expect(launch(datastore)).rejects.toThrow('blocked')
})

test.each(['delay', 'flushReadContent', 'destroy'] as const)(
  'marks for a file are gathered until %s',
  async (cause) => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const datastore = new MemoryDataStore()
    const put = vi.spyOn(datastore, 'put')
    // The mere presence of a FileSystem adapter switches the system from writing at once to
    // gathering marks.
    const options = { parts: { DataStoreSystem: () => datastore }, adapters: { FileSystem: new MemoryFileSystem() } }
    const content = new QEVContentReadSystem(createTestEngine(options).engine)
    for (const id of ['one', 'two', 'forgotten']) content.setContentRead(id)
    content.setContentUnread('forgotten')
    // One second is well inside the 10,000 ms delay, and the 60,000 ms below go past it.
    await vi.advanceTimersByTimeAsync(1000)
    expect(put).not.toHaveBeenCalled()

    await (cause === 'delay' ? vi.advanceTimersByTimeAsync(60_000) : content[cause]())
    const next = await launch(datastore)
    expect(['one', 'two', 'forgotten'].map((id) => next.isContentRead(id))).toEqual([true, true, false])
  },
)

test('whoever flushes the marks also waits for those that an earlier call is writing', async () => {
  const datastore = new MemoryDataStore()
  const content = await launch(datastore)
  const writing = createDeferred<void>()
  // Only the first put hangs. It belongs to the flush that setContentRead starts itself, so the
  // explicit flush below has no marks of its own left to write.
  vi.spyOn(datastore, 'put').mockReturnValueOnce(writing.promise)
  content.setContentRead('line')
  const events: string[] = []
  const flushed = content.flushReadContent().then(() => events.push('flushed'))
  // Gives a flush that did not wait the chance to settle too early, which would put 'flushed'
  // first.
  await yieldToEventLoop()
  events.push('written')
  writing.resolve()
  await flushed
  expect(events).toEqual(['written', 'flushed'])
})
