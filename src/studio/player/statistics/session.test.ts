/*
 * Exercises GameStatsSession with a fake clock, a fake page and one storage shared by all pages of
 * a device. The helper gathers enqueued events and flushes in arrays, and the tests read the
 * events as short texts such as '1860: end after 120 s', whose first number is seconds since
 * launch. Several tests open more than one page, or edit stored records by hand to play another
 * page's part.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createStatisticsWorld, describeEvent, FakePage, LAUNCH_TIME } from '../testing/statistics-page'
import type { GameStatsEvent } from './events'
import { GameStatsSession } from './session'

afterEach(() => void vi.useRealTimers())

const MINUTE = 60_000

/** Pages of one game on one device. */
function openDevice(operations = false) {
  const world = createStatisticsWorld()
  const events: GameStatsEvent[] = []
  const flushes: string[] = []
  const transport = {
    enqueue: (event: GameStatsEvent) => void events.push(event),
    flush: ({ beacon = false } = {}) => Promise.resolve(void flushes.push(beacon ? 'beacon' : 'upload')),
  }
  // Each call makes a new session over the same storage, as a second tab of the same game would.
  const openPage = (page = new FakePage()) =>
    Object.assign(page, {
      session: new GameStatsSession({ ...world, transport, operations, document: page.document, window: page.window }),
    })
  return { ...world, events, flushes, openPage, told: () => events.map(describeEvent) }
}

// The first hidden span runs from 60 s to 1800 s, 29 minutes, and keeps the session. The second
// runs from 1860 s to 3660 s, exactly the limit, and splits it; the end is dated to the hiding.
// Two hidings and one split make three uploads.
test('only the time in view counts, and half an hour out of view ends the session', () => {
  const { openPage, told, flushes } = openDevice()
  const page = openPage()
  vi.advanceTimersByTime(MINUTE)
  page.show(false)
  vi.advanceTimersByTime(29 * MINUTE)
  page.show(true)
  vi.advanceTimersByTime(MINUTE)
  expect(told()).toEqual(['0: start'])
  page.show(false)
  vi.advanceTimersByTime(30 * MINUTE)
  page.show(true)
  expect(told()).toEqual(['0: start', '1860: end after 120 s', '3660: start'])
  expect(flushes).toEqual(['upload', 'upload', 'upload'])
})

test('a page that is left and comes back plays two sessions', () => {
  const { openPage, told, flushes } = openDevice()
  const page = openPage()
  vi.advanceTimersByTime(10_000)
  page.leave()
  // No session is current between leaving and coming back, so this count goes nowhere.
  page.session.bumpCounter('saves')
  page.comeBack()
  page.session.dispose()
  page.session.dispose()
  page.leave()
  expect(told()).toEqual(['0: start', '10: end after 10 s', '10: start', '10: end after 0 s'])
  expect(flushes).toEqual(['beacon', 'upload'])
  expect(vi.getTimerCount()).toBe(0)
})

// The record was last stored at 30 s, so at 225 s it is 195 s old and past the limit of 180 s. The
// third page finds the second one's record fresh and leaves it alone.
test('a session whose page died is ended by the next page, dated to its last sign of life', () => {
  const { openPage, told } = openDevice()
  openPage()
  vi.advanceTimersByTime(45_000)
  vi.clearAllTimers()
  vi.setSystemTime(LAUNCH_TIME + 225_000)
  openPage()
  openPage()
  expect(told()).toEqual(['0: start', '30: end after 30 s', '225: start', '225: start'])
})

test('a frozen page that another has ended starts anew without a second end', () => {
  const { openPage, told, storage } = openDevice()
  const frozen = openPage()
  // What the other page's sweep does.
  const [sid] = storage.read('sessions', []) as string[]
  storage.remove(`session:${sid}`)
  frozen.show(false)
  vi.advanceTimersByTime(MINUTE)
  expect(told()).toEqual(['0: start'])
  frozen.show(true)
  expect(told()).toEqual(['0: start', '60: start'])
})

test('counters and the last place are for the studio, and only what it can read', () => {
  const { openPage, events } = openDevice(true)
  const { session } = openPage()
  for (const name of ['skips', 'saves', 'saves', 'constructor']) session.bumpCounter(name)
  session.setLastPosition({ chapterId: 'c1', blockId: 'two words' })
  session.dispose()
  const end = events.at(-1)
  expect(end).toEqual({
    type: 'session_end',
    t: LAUNCH_TIME,
    sid: expect.any(String),
    duration: 0,
    skips: 1,
    autos: 0,
    saves: 2,
    loads: 0,
    lastChapterId: 'c1',
  })
})

// Without updatedAt, 'odd' is dated to its startedAt. 'broken' has no time at all, so it leaves
// the index without an event.
test('a damaged record becomes a valid event, or none', () => {
  const { openPage, storage, events, told } = openDevice(true)
  storage.write('sessions', ['odd', 'broken'])
  storage.write('session:odd', {
    sid: 'odd',
    startedAt: 5000,
    activeSeconds: 7.6,
    counters: { saves: 2.7, loads: 'x' },
  })
  storage.write('session:broken', { sid: 'broken' })
  openPage()
  expect(events[0]).toMatchObject({ type: 'session_end', t: 5000, duration: 8, saves: 2, loads: 0 })
  expect(told().slice(1)).toEqual(['0: start'])
  expect(storage.read('sessions', [])).toHaveLength(1)
})
