import type { RenderCommitResult } from '@engine/types/render'

interface Waiter {
  targetRevision: number
  stable: boolean
  resolve(result: RenderCommitResult): void
  reject(fault: unknown): void
}

/** Those who wait for a revision of a layer to reach its canvas, answered in the order they came. */
export class CommitWaiters {
  private waiters: Waiter[] = []

  add(targetRevision: number, stable: boolean): Promise<RenderCommitResult> {
    return new Promise((resolve, reject) => this.waiters.push({ targetRevision, stable, resolve, reject }))
  }

  commit(revision: number): void {
    if (this.waiters.length === 0) return
    for (const waiter of this.take((waiter) => waiter.targetRevision <= revision)) waiter.resolve('committed')
  }

  /** For a passing state: stable waiters stay. */
  skipPlain(): void {
    for (const waiter of this.take((waiter) => !waiter.stable)) waiter.resolve('skipped')
  }

  skipAll(): void {
    for (const waiter of this.take(() => true)) waiter.resolve('skipped')
  }

  rejectAll(fault: unknown): void {
    for (const waiter of this.take(() => true)) waiter.reject(fault)
  }

  private take(isDue: (waiter: Waiter) => boolean): Waiter[] {
    const due = this.waiters.filter(isDue)
    this.waiters = this.waiters.filter((waiter) => !isDue(waiter))
    return due
  }
}
