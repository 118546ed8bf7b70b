import {
  type GameStatsBatch,
  type GameStatsHeader,
  type GameStatsVersions,
  type PendingBatch,
  readPending,
  readQueue,
  readVersions,
} from './batch'
import type { GameStatsEvent } from './events'
import type { GameStatsStorage } from './storage'

const QUEUE_KEY = 'queue'
const PENDING_KEY = 'pending'

const QUEUE_LIMIT = 300
/** While as many batches wait to be sent, no new one is made. */
const PENDING_LIMIT = 3
const MAX_DEFERRED_PENDING = 5
const PENDING_MAX_AGE_MS = 25 * 24 * 60 * 60_000
/** A batch from further ahead was made while the clock was wrong. */
const FUTURE_TOLERANCE_MS = 24 * 60 * 60_000
const DEVICE_UNKNOWN_RETRY_MS = 5 * 60_000

interface OutboxOptions {
  header: GameStatsHeader
  storage: GameStatsStorage
  now(): number
  createUuid(): string
}

/**
 * The events that wait for a batch, and the batches that wait to be sent. Both are read anew at each step, because other
 * pages of the game share them.
 */
export class Outbox {
  constructor(private readonly options: OutboxOptions) {}

  enqueue(event: GameStatsEvent, versions?: GameStatsVersions): void {
    const { header, storage } = this.options
    const entry = { event, ...readVersions(versions, header) }
    storage.write(QUEUE_KEY, [...this.readQueue(), entry].slice(-QUEUE_LIMIT))
  }

  /** The oldest batch that may be sent now. */
  findDue(): GameStatsBatch | undefined {
    const now = this.options.now()
    const isDue = ({ retryAt }: PendingBatch) =>
      retryAt === undefined || retryAt <= now || retryAt > now + DEVICE_UNKNOWN_RETRY_MS
    return this.readPending().find(isDue)?.batch
  }

  /**
   * Makes a batch of the oldest or the newest events of one version. An event leaves the queue only once the batch that
   * holds it has been stored.
   */
  cut(end: 'oldest' | 'newest', limit: number): GameStatsBatch | undefined {
    const { header, storage, now, createUuid } = this.options
    const pending = this.readPending()
    if (pending.filter(({ retryAt }) => retryAt === undefined).length >= PENDING_LIMIT) return undefined

    const queue = this.readQueue()
    const fromEnd = end === 'oldest' ? queue : queue.toReversed()
    const [first] = fromEnd
    if (!first) return undefined
    const { gameVersion, engineVersion } = first
    const other = fromEnd.findIndex((entry) => !hasVersions(entry, first))
    const count = Math.min(limit, other < 0 ? queue.length : other)
    const start = end === 'oldest' ? 0 : queue.length - count

    const events = queue.slice(start, start + count).map(({ event }) => event)
    const batch = { ...header, gameVersion, engineVersion, batchId: createUuid(), events }
    if (!storage.write(PENDING_KEY, [...pending, { batch, createdAt: now() }])) return undefined
    storage.write(QUEUE_KEY, queue.toSpliced(start, count))
    return batch
  }

  remove({ batchId }: GameStatsBatch): void {
    this.writePending(this.readPending().filter(({ batch }) => batch.batchId !== batchId))
  }

  /** Keeps the batch for later. Of too many such batches the oldest are given up. */
  defer({ batchId }: GameStatsBatch): void {
    const retryAt = this.options.now() + DEVICE_UNKNOWN_RETRY_MS
    const pending = this.readPending().map((entry) => (entry.batch.batchId === batchId ? { ...entry, retryAt } : entry))
    const deferred = pending.filter((entry) => entry.retryAt !== undefined)
    const dropped = new Set(deferred.slice(0, -MAX_DEFERRED_PENDING))
    this.writePending(pending.filter((entry) => !dropped.has(entry)))
  }

  private readQueue() {
    return readQueue(this.options.storage.read(QUEUE_KEY, []), this.options.header)
  }

  private readPending(): PendingBatch[] {
    const now = this.options.now()
    return readPending(this.options.storage.read(PENDING_KEY, [])).filter(
      ({ createdAt }) => now - createdAt <= PENDING_MAX_AGE_MS && createdAt - now <= FUTURE_TOLERANCE_MS,
    )
  }

  private writePending(pending: PendingBatch[]): void {
    this.options.storage.write(PENDING_KEY, pending)
  }
}

function hasVersions(one: GameStatsVersions, other: GameStatsVersions): boolean {
  return one.gameVersion === other.gameVersion && one.engineVersion === other.engineVersion
}
