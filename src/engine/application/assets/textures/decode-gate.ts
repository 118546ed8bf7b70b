/*
 * Lets one task run at a time and keeps the others in line, displays before preloads. A request
 * takes the gate or waits, runs its task and then hands the gate straight to the next waiter.
 * Priorities are functions and are asked again when the gate changes hands. A waiter leaves the
 * line by being granted, refused or aborted.
 */
import { onAbort } from '@engine/base/signals'
import type { TextureUsage } from '@engine/types/assets'
import { TextureLoadCancellation } from './cancellation'

const cancelled = () => new TextureLoadCancellation('大图解码任务已取消')
const closed = () => new TextureLoadCancellation('大图解码队列已关闭')

interface Waiter {
  /** Asked anew at every hand-over: a preload may be needed on screen by then. */
  priority(): TextureUsage
  grant(): void
  refuse(error: Error): void
}

/** One oversized picture is decoded at a time, since a few at once can exhaust a phone's memory. */
export class OversizedTextureDecodeGate {
  private active = false
  private closed = false
  private waiters: Waiter[] = []

  async run<Result>(task: () => Promise<Result>, priority: () => TextureUsage, signal?: AbortSignal): Promise<Result> {
    await this.acquire(priority, signal)
    try {
      // The signal may have been aborted between the grant and this point. Throwing inside the try
      // still releases the gate.
      if (signal?.aborted) throw cancelled()
      return await task()
    } finally {
      this.release()
    }
  }

  /** Refuses all who wait or come later. A running decode finishes. */
  close(): void {
    this.closed = true
    for (const waiter of this.waiters.splice(0)) waiter.refuse(closed())
  }

  private async acquire(priority: () => TextureUsage, signal?: AbortSignal): Promise<void> {
    if (this.closed) throw closed()
    if (signal?.aborted) throw cancelled()
    // A waiter does not set active itself. It stays true during a hand-over, so no newcomer can
    // slip in between.
    if (this.active) return this.waitInLine(priority, signal)
    this.active = true
  }

  private waitInLine(priority: () => TextureUsage, signal?: AbortSignal): Promise<void> {
    return new Promise((resolve, reject) => {
      const waiter: Waiter = {
        priority,
        grant() {
          stopWatching()
          resolve()
        },
        refuse(error) {
          stopWatching()
          reject(error)
        },
      }
      // An aborted waiter must leave the line, or the gate would be handed to someone who no
      // longer runs and releases it.
      const stopWatching = onAbort(signal, () => {
        this.waiters = this.waiters.filter((other) => other !== waiter)
        reject(cancelled())
      })
      // A display goes in before the first preload, a preload at the end. P1, D1, P2, D2 arriving
      // in this order line up as D1, D2, P1, P2.
      const overtaken = priority() === 'display' ? this.indexOfFirst('preload') : -1
      this.waiters.splice(overtaken < 0 ? this.waiters.length : overtaken, 0, waiter)
    })
  }

  private release(): void {
    // The first display is taken, even one raised from a preload. Without any, -1 becomes 0 and
    // the oldest waiter goes. An empty line yields undefined and frees the gate.
    const [next] = this.waiters.splice(Math.max(this.indexOfFirst('display'), 0), 1)
    if (next) next.grant()
    else this.active = false
  }

  private indexOfFirst(usage: TextureUsage): number {
    return this.waiters.findIndex((waiter) => waiter.priority() === usage)
  }
}
