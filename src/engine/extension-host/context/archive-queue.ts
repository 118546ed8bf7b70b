import { perEngine } from '@engine/base/per-engine'
import type { QEVEngine } from '@engine/types/engine'

/**
 * Runs the changes to save slots that screens ask for one after another, in the order of asking. The archive orders its
 * writes by itself; this also holds back what comes after a save that still waits for the player's answer.
 */
class ArchiveQueue {
  /** Never rejects: one failed change does not stop the next. */
  private tail: Promise<unknown> = Promise.resolve()
  private lastUnsettled: Promise<unknown> | undefined

  constructor(private readonly engine: Pick<QEVEngine, 'isDestroyed'>) {}

  enqueue<Result>(change: () => Promise<Result>): Promise<Result> {
    const queued = this.tail.then(() => {
      this.assertEngineLives()
      return change()
    })
    const forget = () => {
      if (this.lastUnsettled === queued) this.lastUnsettled = undefined
    }
    this.lastUnsettled = queued
    this.tail = queued.then(forget, forget)
    return queued
  }

  /** A load fails with the failure of the change before it, since it may be meant to read what that one wrote. */
  async afterChanges<Result>(read: () => Promise<Result>): Promise<Result> {
    await (this.lastUnsettled ?? this.tail)
    this.assertEngineLives()
    return read()
  }

  /** Resolves when everything queued so far has settled. */
  async drained(): Promise<void> {
    await this.tail
  }

  assertEngineLives(): void {
    if (this.engine.isDestroyed()) throw new DOMException('Engine 已销毁，已取消排队中的存档', 'AbortError')
  }
}

/** The context fills the queue, and leaving the game waits for it. */
export const archiveQueueOf = perEngine((engine: QEVEngine) => new ArchiveQueue(engine))
