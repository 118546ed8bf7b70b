import { withinTime } from '@engine/base/signals'

const MAX_FETCHES_AHEAD = 2
/** A file that takes longer than this, or never comes, must not keep the next lines from getting theirs. */
const LONGEST_HOLD_MS = 5000

/**
 * Decides which file travels first. What the current line waits for sets out at once. Of what is fetched ahead two files
 * travel at a time, and no further one sets out before the current line has its own.
 */
export class FetchTurns {
  private urgent = 0
  private ahead = 0
  /** Set while the fetches ahead are held back. */
  private hold?: ReturnType<typeof setTimeout>
  private waiting: (() => void)[] = []

  /** Holds back the fetches ahead until this one has ended. */
  giveWayTo(urgentFetch: Promise<unknown>): void {
    // Timed from the first of them: one slow file after another would hold the others back for ever.
    if (this.urgent++ === 0) this.hold = setTimeout(() => this.endHold(), LONGEST_HOLD_MS)
    const end = () => {
      if (--this.urgent === 0) this.endHold()
    }
    withinTime(urgentFetch, LONGEST_HOLD_MS).then(end, end)
  }

  async fetchAhead<Result>(fetch: () => Promise<Result>): Promise<Result> {
    while (this.hold !== undefined || this.ahead >= MAX_FETCHES_AHEAD) {
      await new Promise<void>((wake) => this.waiting.push(wake))
    }
    this.ahead++
    try {
      return await fetch()
    } finally {
      this.ahead--
      this.wake()
    }
  }

  private endHold(): void {
    clearTimeout(this.hold)
    this.hold = undefined
    this.wake()
  }

  private wake(): void {
    for (const wake of this.waiting.splice(0)) wake()
  }
}
