import { isFiniteNumber, isPositive } from '@engine/base/numbers'
import { readRecord } from '@engine/content/read'
import type { GameStatsStorage } from './storage'

const BACKOFF_KEY = 'backoff'
const MINUTE_MS = 60_000
const MAX_ERROR_BACKOFF_MINUTES = 60
const MIN_RETRY_AFTER_SECONDS = 600
const MAX_BACKOFF_MS = 24 * 60 * MINUTE_MS

/** The time before which nothing may be sent. It is stored, so that restarting the game does not send earlier. */
export class BackOff {
  constructor(
    private readonly storage: GameStatsStorage,
    private readonly now: () => number,
  ) {}

  isActive(): boolean {
    const { until } = this.read()
    if (!isFiniteNumber(until)) return false
    const wait = until - this.now()
    // Further ahead than any wait that is ever asked for: the clock has been set back.
    if (wait > MAX_BACKOFF_MS) this.clear()
    return wait > 0 && wait <= MAX_BACKOFF_MS
  }

  /** Doubles from one minute to an hour, as long as requests keep failing. */
  afterError(): void {
    const stored = this.read().failures
    const failures = (Number.isInteger(stored) && isPositive(stored) ? stored : 0) + 1
    this.write(Math.min(MAX_ERROR_BACKOFF_MINUTES, 2 ** (failures - 1)) * MINUTE_MS, failures)
  }

  /** `retryAfter` is the header of that name: seconds or a date. */
  asAsked(retryAfter: string | null | undefined): void {
    const seconds = Math.max(MIN_RETRY_AFTER_SECONDS, this.readSeconds(retryAfter?.trim()))
    this.write(Math.min(MAX_BACKOFF_MS, seconds * 1000), 0)
  }

  clear(): void {
    this.storage.remove(BACKOFF_KEY)
  }

  private readSeconds(text = ''): number {
    const seconds = text === '' ? Number.NaN : Number(text)
    if (seconds >= 0) return seconds
    const date = Date.parse(text)
    return Number.isFinite(date) ? Math.max(0, (date - this.now()) / 1000) : 0
  }

  private read() {
    return readRecord(this.storage.read(BACKOFF_KEY, null))
  }

  private write(wait: number, failures: number): void {
    this.storage.write(BACKOFF_KEY, { until: this.now() + wait, failures })
  }
}
