import { untilAborted } from '@engine/base/signals'

/** The work's result; fails with the signal's reason as soon as it aborts, though the work may go on. */
export async function abortable<Result>(work: Result | PromiseLike<Result>, signal: AbortSignal): Promise<Result> {
  const settled = Promise.resolve(work)
  await untilAborted(settled, signal)
  signal.throwIfAborted()
  return settled
}
