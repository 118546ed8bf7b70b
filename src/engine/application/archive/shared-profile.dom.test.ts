/*
 * Runs the shared profile inside launched games, on a faked clock, and checks what ends up in the
 * device's files or datastore. Launching twice on one device stands for a restart or for a second
 * tab, since both games then share the same storage. Tests load the profile explicitly, because
 * flushes write nothing before that, and they await flushes or advance the clock to let writes
 * finish.
 */
import { createDeferred } from '@engine/base/deferred'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { SHARED_PROFILE_TABLE } from '@engine/types/datastore'
import { PLAY_TIME_VARIABLE } from '@engine/types/variables'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { qevDecrypt, qevEncrypt } from '../datastore/record-encryption'

const PROFILE_PATH = 'data/profile/demo/shared.save'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/**
 * The text goes in as it is, before the launch, so a test can plant damaged content. The returned
 * reader decrypts the file anew at each call and so shows the latest write.
 */
async function launchWithProfile(text: string) {
  const device = createDevice('desktop')
  const { fileSystem } = device
  fileSystem.files.set(PROFILE_PATH, text)
  const stored = () => qevDecrypt(fileSystem.files.get(PROFILE_PATH) ?? '')
  return { ...(await launchGame(device)), fileSystem, stored }
}

/**
 * The modified time of 0 marks a file that has not been written again, as a flush stamps the
 * current time.
 */
const withEndings = (endings: string[]) => qevEncrypt({ version: 1, variables: { endings }, modifiedTime: 0 })

test.each(['browser', 'desktop'] as const)(
  'on a %s host, leaving the page keeps the shared variables',
  async (host) => {
    const device = createDevice(host)
    const first = await launchGame(device)
    await first.archive.loadSharedProfile()
    first.variables.setValue('endings', ['true'])
    window.dispatchEvent(new Event('beforeunload'))
    // Closing starts the write at once but cannot wait for it. Advancing by 0 ms lets its promises
    // settle before the engine is destroyed.
    await vi.advanceTimersByTimeAsync(0)
    first.engine.destroy()

    const { archive, variables } = await launchGame(device)
    await archive.loadSharedProfile()
    expect(variables.getValue('endings')).toEqual(['true'])
  },
)

// The burst makes its last change at 19 × 100 = 1900 ms, and 500 ms of quiet end at 2400. In the
// stream, changes 400 ms apart keep restarting that wait until the ten-second limit writes at
// 10,000; the 26th change falls at that same moment and is written at 10,500. Play time first
// ticks at 1000 and starts only the ten-second wait, hence 11,000.
test.each([
  ['a burst is written when it is over', 20, 100, [2400]],
  ['a steady stream is written after ten seconds', 26, 400, [10_000, 10_500]],
  ['play time alone is written rarely', 0, 0, [11_000]],
])('%s', async (_, changes, intervalMs, writeTimes) => {
  vi.setSystemTime(0)
  const { archive, variables, fileSystem } = await launchWithProfile('')
  await archive.loadSharedProfile()
  const times: number[] = []
  // Resolving without storing anything lets each flush count as a success, so only the moments of
  // writing matter.
  vi.spyOn(fileSystem, 'writeFileAtomic').mockImplementation(async () => void times.push(Date.now()))
  for (let change = 0; change < changes; change++) {
    variables.setValue('endings', change)
    await vi.advanceTimersByTimeAsync(intervalMs)
  }
  await vi.advanceTimersByTimeAsync(12_000 - Date.now())
  expect(times).toEqual(writeTimes)
})

test('a slow start writes nothing before the profile has been loaded', async () => {
  const { archive, stored } = await launchWithProfile(withEndings(['true']))
  // Three times the longest write delay, so a timed flush would have come due by now.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await archive.flushSharedProfile()).toBe(false)
  expect(stored()).toMatchObject({ variables: { endings: ['true'] }, modifiedTime: 0 })
})

test('after a read error nothing is written until a read works, and then the stored values win', async () => {
  const { archive, variables, fileSystem, stored } = await launchWithProfile(withEndings(['true']))
  const read = vi.spyOn(fileSystem, 'readFile').mockRejectedValue(new Error('busy'))
  await archive.loadSharedProfile()
  // This change is given up on purpose: the first read that works puts the stored values over it.
  variables.setValue('endings', [])
  expect(await archive.flushSharedProfile()).toBe(false)
  read.mockRestore()
  expect(await archive.flushSharedProfile()).toBe(true)
  expect(variables.getValue('endings')).toEqual(['true'])
  // The planted profile has no play time, so finding it here proves that the file was written
  // again.
  expect(stored()).toMatchObject({ variables: { endings: ['true'], [PLAY_TIME_VARIABLE]: 0 } })
})

test.each([
  ['does not decrypt', 'damaged'],
  ['holds a list', qevEncrypt({ variables: [] })],
])('a profile that %s is replaced only once it has been copied aside', async (_, text) => {
  const { archive, fileSystem, stored } = await launchWithProfile(text)
  const callback = vi.fn()
  archive.on('shared:write-failed', { callback })
  await archive.loadSharedProfile()
  vi.spyOn(fileSystem, 'writeFileAtomic').mockRejectedValueOnce(new Error('disk full'))
  // The three writes queue up. The first meets the failing disk, and its failure does not stop the
  // two behind it.
  const answers = await Promise.all([1, 2, 3].map(() => archive.flushSharedProfile()))
  expect(answers).toEqual([false, true, true])
  expect(callback).toHaveBeenCalledTimes(1)
  expect(stored()).toMatchObject({ version: 1 })
  // The profile was the first file put in, so the rest must be exactly one copy with the original
  // text.
  expect([...fileSystem.files].slice(1)).toEqual([[expect.stringContaining('shared.save.corrupted-'), text]])
})

test('a reset leaves an empty profile, and says so when it cannot', async () => {
  const { archive, fileSystem, stored } = await launchWithProfile(
    qevEncrypt({ variables: { endings: [], retired: 1 } }),
  )
  await archive.loadSharedProfile()
  // The flush was asked for before the reset took effect, so it must not bring the old values
  // back.
  await Promise.all([archive.resetShared(), archive.flushSharedProfile()])
  // An exact match, so that a leftover name such as "retired" would fail the test. The faked clock
  // has not moved since the write.
  expect(stored()).toEqual({ version: 1, variables: {}, modifiedTime: Date.now() })
  vi.spyOn(fileSystem, 'writeFileAtomic').mockRejectedValue(new Error('disk full'))
  await expect(archive.resetShared()).rejects.toThrow('跨存档数据已删除')
})

test.each(['', 'con'])('with the game id "%s" shared variables travel in the saves', async (gameId) => {
  const device = createDevice('browser')
  const { archive, variables } = await launchGame(device, gameId)
  await archive.loadSharedProfile()
  variables.setValue('endings', ['true'])
  expect((await archive.save(1)).variableSystemDatas.endings).toEqual(['true'])
  // The answer is true although no row is stored.
  expect(await archive.flushSharedProfile()).toBe(true)
  expect(await device.datastore.getAll(SHARED_PROFILE_TABLE)).toEqual([])
})

test('two tabs that write at the same moment keep the changes of both', async () => {
  let turn: Promise<unknown> = Promise.resolve()
  // Stands in for the browser's locks by starting a step only when the one before it has finished.
  const request = (_name: string, step: () => Promise<void>) => {
    turn = turn.then(step)
    return turn
  }
  vi.stubGlobal('navigator', { locks: { request } })
  onTestFinished(() => void vi.unstubAllGlobals())
  const device = createDevice('browser')
  const tabs = [await launchGame(device), await launchGame(device)]
  for (const { archive, variables } of tabs) {
    // Has to precede the load, and in both tabs, for a change to "songs" to count as shared.
    variables.setPersistence('songs', 'shared')
    await archive.loadSharedProfile()
  }
  tabs[0]?.variables.setValue('endings', ['true'])
  tabs[1]?.variables.setValue('songs', ['theme'])
  await Promise.all(tabs.map(({ archive }) => archive.flushSharedProfile()))
  // The second writer reads the profile again under the lock, finds the first one's endings there
  // and lays only its own songs over them.
  expect(await device.datastore.getAll(SHARED_PROFILE_TABLE)).toMatchObject([
    { variables: { endings: ['true'], songs: ['theme'] } },
  ])
})

test('a value that is changed back while it is being written is stored as it is now', async () => {
  const { archive, variables, stored } = await launchWithProfile(withEndings([]))
  await archive.loadSharedProfile()
  variables.setValue('endings', ['port'])
  // A write takes its values when its turn comes, not when it is asked for, so the change on the
  // next line is still seen.
  const written = archive.flushSharedProfile()
  variables.setValue('endings', [])
  await Promise.all([written, archive.flushSharedProfile()])
  expect(stored()).toMatchObject({ variables: { endings: [] } })
})

test('a tab that was left open shows what another one has unlocked since, and adds to it', async () => {
  // The animation library hears of the page too and asks for a frame, for which the page needs a real interval.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const device = createDevice('browser')
  const older = await launchGame(device)
  await older.archive.loadSharedProfile()
  const newer = await launchGame(device)
  await newer.archive.loadSharedProfile()
  newer.variables.setValue('endings', ['port'])
  await newer.archive.flushSharedProfile()
  // Both games listen to the same document, so the newer one must be gone before the event below.
  newer.engine.destroy()

  document.dispatchEvent(new Event('visibilitychange'))
  // The event has already queued a flush that nobody awaits. This one runs behind it, so both are
  // done afterwards.
  await older.archive.flushSharedProfile()
  expect(older.variables.getValue('endings')).toEqual(['port'])
  const stored = () => device.datastore.getAll(SHARED_PROFILE_TABLE)
  // The older tab never changed its endings itself, so its outdated value does not overwrite the
  // stored one.
  expect(await stored()).toMatchObject([{ variables: { endings: ['port'] } }])
  older.variables.setValue('endings', ['port', 'hill'])
  await older.archive.flushSharedProfile()
  expect(await stored()).toMatchObject([{ variables: { endings: ['port', 'hill'] } }])
})

test('a change just before the page closes is written at once, and an older write does not follow it', async () => {
  const device = createDevice('browser')
  const { archive, variables } = await launchGame(device)
  await archive.loadSharedProfile()
  const read = createDeferred<undefined>()
  // Holds the older write at its read, in the middle of its turn. A closing page must get past it
  // without reading or queuing.
  vi.spyOn(device.datastore, 'get').mockReturnValue(read.promise)
  variables.setValue('endings', ['port'])
  const olderWrite = archive.flushSharedProfile()
  variables.setValue('endings', ['port', 'hill'])
  window.dispatchEvent(new Event('beforeunload'))
  await vi.advanceTimersByTimeAsync(0)
  const stored = () => device.datastore.getAll(SHARED_PROFILE_TABLE)
  expect(await stored()).toMatchObject([{ variables: { endings: ['port', 'hill'] } }])

  read.resolve(undefined)
  // The older write finds that a closing write has overruled it, saves nothing and takes over that
  // write's outcome, hence true.
  expect(await olderWrite).toBe(true)
  expect(await stored()).toMatchObject([{ variables: { endings: ['port', 'hill'] } }])
})
