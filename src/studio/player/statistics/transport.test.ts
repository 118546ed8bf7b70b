/*
 * Checks what GameStatsTransport sends and keeps, against scripted answers and a fake clock.
 * openTransport builds one storage world, feeds the transport through note, and records request
 * bodies in sent and beacons in beacons. The tests enqueue, flush, then read sent or the stored
 * entries. The clock moves in two ways: advancing the timers also fires the scheduled uploads,
 * while setting the system time shifts the time without running them.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createStatisticsWorld, LAUNCH_TIME } from '../testing/statistics-page'
import type { GameStatsEvent } from './events'
import { GameStatsTransport } from './transport'

afterEach(() => void vi.useRealTimers())

const MINUTE = 60_000
const HOUR = 60 * MINUTE

interface SentBatch {
  batchId: string
  sentAt: number
  gameVersion: string
  events: { branchId: string }[]
}

/** A game's transport and a service that answers with the given statuses in turn, then with 200. */
function openTransport(answers: (number | Response | 'offline' | 'silent')[] = []) {
  const world = createStatisticsWorld()
  const sent: SentBatch[] = []
  const beacons: Promise<SentBatch>[] = []
  // Transports opened here share the storage of world, so a second one with another gameVersion
  // adds to the same queue.
  const open = (gameVersion = '1.0') =>
    new GameStatsTransport({
      ...world,
      config: { official: true, gameVersion },
      gameId: 'town',
      gameTitle: ' Town ',
      deviceId: 'device',
      platform: 'web',
      engineVersion: '2.0',
      endpoint: 'https://stats.test/',
      // The body is recorded before the answer is chosen, so failed attempts count in sent too. A
      // "silent" request stays open until the transport's own timeout gives it up.
      fetchImpl: async (_, init) => {
        sent.push(JSON.parse(String(init?.body)))
        const answer = answers.shift() ?? 200
        if (answer === 'offline') throw new Error('offline')
        if (answer === 'silent') return new Promise(() => {})
        return answer instanceof Response ? answer : new Response(null, { status: answer })
      },
      // push returns the new length, so the beacon reports true, as a browser does when it has
      // queued the data.
      sendBeacon: (_, body) => beacons.push(body.text().then(JSON.parse)) > 0,
    })
  const transport = open()
  const note = (count: number, from = 0) => {
    for (let index = from; index < from + count; index++) transport.enqueue(choice(index))
  }
  return { ...world, transport, open, note, sent, beacons, sizes: () => sent.map(({ events }) => events.length) }
}

const choice = (index: number): GameStatsEvent => ({ type: 'choice', t: LAUNCH_TIME, branchId: `b${index}`, option: 0 })

test('a batch has exactly the members that the service knows', async () => {
  const { transport, note, sent } = openTransport()
  note(1)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent).toEqual([
    {
      v: 1,
      batchId: expect.any(String),
      gameId: 'town',
      gameTitle: 'Town',
      deviceId: 'device',
      platform: 'web',
      gameVersion: '1.0',
      engineVersion: '2.0',
      sentAt: LAUNCH_TIME + 10_000,
      events: [choice(0)],
    },
  ])
  transport.dispose()
  // The first upload has fired and the answer cleared the request's timeout, so the interval is
  // what dispose still has to stop.
  expect(vi.getTimerCount()).toBe(0)
})

test('the newest 300 events are kept, and a batch holds those of one version', async () => {
  const { transport, open, note, sent, sizes } = openTransport()
  note(301)
  open('1.1').enqueue(choice(999))
  await transport.flush()
  // Of 302 events the oldest two, b0 and b1, are pushed out. The 299 left of version 1.0 make five
  // batches of 50 and one of 49, and b999 travels alone.
  expect(sizes()).toEqual([50, 50, 50, 50, 50, 49, 1])
  expect(sent[0]?.events[0]?.branchId).toBe('b2')
  expect(sent.at(-1)).toMatchObject({ gameVersion: '1.1', events: [{ branchId: 'b999' }] })
})

test('the service is down for a while: nothing is lost, and a batch keeps its id', async () => {
  const { transport, note, sent } = openTransport(['offline', 'silent', 500])
  note(2)
  const first = transport.flush()
  // A flush during an upload joins it instead of starting a second one.
  expect(transport.flush()).toBe(first)
  await first
  // The failures bring waits of 1, 2 and 4 minutes, and the interval ticks every 3. Requests
  // therefore start at 0, 3, 6 and 12 minutes: the tick at 9 falls within the wait that ends at
  // 10.
  await vi.advanceTimersByTimeAsync(20 * MINUTE)
  expect(sent).toHaveLength(4)
  expect(new Set(sent.map(({ batchId }) => batchId)).size).toBe(1)
  expect(sent.map(({ events }) => events.length)).toEqual([2, 2, 2, 2])
})

test('errors in a row are answered by longer and longer waits, until a batch arrives', async () => {
  // The wait doubles with each error, and what would be 64 minutes is cut to 60.
  const minutes = [1, 2, 4, 8, 16, 32, 60, 60]
  const { transport, note, storage } = openTransport(minutes.map(() => 'offline'))
  // Only the uploads that the test asks for.
  vi.clearAllTimers()
  note(1)
  for (const wait of minutes) {
    await transport.flush()
    expect(storage.read('backoff', null)).toMatchObject({ until: Date.now() + wait * MINUTE })
    // The clock lands exactly on "until", and the next flush must already send.
    vi.setSystemTime(Date.now() + wait * MINUTE)
  }
  await transport.flush()
  expect(storage.read('backoff', null)).toBeNull()
})

test.each([
  [undefined, 10 * MINUTE],
  ['120', 10 * MINUTE],
  ['3600', HOUR],
  [new Date(LAUNCH_TIME + 2 * HOUR).toUTCString(), 2 * HOUR],
  ['999999', 24 * HOUR],
])('a busy service that says "%s" is left alone for %d ms', async (retryAfter, wait) => {
  const headers = retryAfter === undefined ? undefined : { 'Retry-After': retryAfter }
  const { transport, note, storage, sent } = openTransport([new Response(null, { status: 503, headers })])
  note(1)
  await transport.flush()
  // A wait of 120 seconds is raised to 10 minutes, and 999999 seconds, over eleven days, are cut
  // to 24 hours. The failures stay at 0, because a wait that was asked for does not count as an
  // error.
  expect(storage.read('backoff', null)).toEqual({ until: LAUNCH_TIME + wait, failures: 0 })
  await transport.flush()
  expect(sent).toHaveLength(1)
})

test('a refused batch is given up, and a deferred one comes back after five minutes', async () => {
  const { transport, note, sent, sizes } = openTransport([400, 409])
  note(120)
  await transport.flush()
  // Neither the 400 nor the 409 ends the flush, so the third batch still leaves.
  expect(sizes()).toEqual([50, 50, 20])
  vi.setSystemTime(LAUNCH_TIME + 5 * MINUTE)
  await transport.flush()
  // The deferred batch, second in sent, returns as the fourth request under its old id. The
  // refused one is not repeated.
  expect(sent.map(({ batchId }) => batchId).lastIndexOf(sent[1]?.batchId ?? '')).toBe(3)
  expect(sizes()).toHaveLength(4)
})

test('a page that goes away sends its newest events, and they are repeated until the service confirms them', async () => {
  const { transport, note, beacons, sent, sizes } = openTransport()
  note(120)
  await transport.flush({ beacon: true })
  const beacon = await beacons[0]
  // The beacon takes b20 to b119 and leaves the batch pending, so the next flush repeats those 100
  // before the 20 older events.
  expect([beacon?.events.length, beacon?.events.at(-1)?.branchId]).toEqual([100, 'b119'])
  await transport.flush()
  expect(sizes()).toEqual([100, 20])
  expect(sent[0]?.batchId).toBe(beacon?.batchId)
})

test.each([
  ['too old', LAUNCH_TIME - 26 * 24 * HOUR, 0],
  ['from the future', LAUNCH_TIME + 25 * HOUR, 0],
  ['recent', LAUNCH_TIME - HOUR, 1],
])('a stored batch that is %s', async (_, createdAt, count) => {
  const { transport, note, storage, sent } = openTransport(['offline'])
  note(1)
  await transport.flush()
  const [entry] = storage.read('pending', []) as object[]
  // The list holds one batch twice, a null and a batch without members. Even in the recent case a
  // single request may follow.
  storage.write('pending', [{ ...entry, createdAt }, { ...entry, createdAt }, null, { batch: {} }])
  // 30 hours exceed the longest wait of 24, so this entry must not hold back the recent batch.
  storage.write('backoff', { until: LAUNCH_TIME + 30 * HOUR, failures: 3 })
  await transport.flush()
  expect(sent).toHaveLength(1 + count)
})

test('a batch too large for the service is not sent', async () => {
  const { transport, storage, note, sent } = openTransport(['offline'])
  note(1)
  await transport.flush()
  const [{ batch }] = storage.read('pending', []) as [{ batch: object }]
  storage.write('backoff', null)
  // The limit counts bytes: this character takes three in UTF-8, so 25,000 of them make 75,000.
  storage.write('pending', [{ batch: { ...batch, gameTitle: '长'.repeat(25_000) }, createdAt: LAUNCH_TIME }])
  await transport.flush()
  expect(sent).toHaveLength(1)
  expect(storage.read('pending', null)).toEqual([])
})

test('a pending list that cannot be written leaves the events in the queue', async () => {
  const world = openTransport()
  const { write } = world.storage
  // The failure shows as a returned false, not as an exception. Events taken from the queue now
  // would be in neither list.
  world.storage.write = (name, value) => name !== 'pending' && write(name, value)
  world.note(3)
  await world.transport.flush()
  expect(world.sent).toEqual([])
  expect(world.storage.read('queue', [])).toHaveLength(3)
})
