import { onAbort, untilAborted } from '@engine/base/signals'

/** Lets each slot show one modal at a time, in order of arrival. Slots do not wait for each other. */
export class ModalInvokeQueues {
  /** By slot, the end of its newest request. These promises never fail. */
  private readonly queueEnds = new Map<string, Promise<void>>()
  private readonly lifetime = new AbortController()

  /**
   * Calls `show` when the slot is free. An abort fails the caller at once, but the next request still waits until a
   * `show` that has begun is over. `show` gets a signal of its own, which the engine's end aborts too.
   */
  async enqueue(slot: string, caller: AbortSignal | undefined, show: (signal: AbortSignal) => Promise<void>) {
    caller?.throwIfAborted()
    if (this.lifetime.signal.aborted) throw abortError('Engine 已销毁，已取消系统 modal')

    const request = new AbortController()
    const unlinks = [caller, this.lifetime.signal].map((source) =>
      onAbort(source, () => request.abort(source?.reason ?? abortError('系统 modal 已取消'))),
    )
    const takeTurn = async () => (request.signal.aborted ? undefined : show(request.signal))
    const turn = this.queueEnds.get(slot)?.then(takeTurn) ?? takeTurn()
    const leave = () => {
      if (this.queueEnds.get(slot) === end) this.queueEnds.delete(slot)
    }
    const end: Promise<void> = turn.then(leave, leave)
    this.queueEnds.set(slot, end)
    try {
      await untilAborted(turn, request.signal)
      request.signal.throwIfAborted()
    } finally {
      for (const unlink of unlinks) unlink()
    }
  }

  dispose(): void {
    this.lifetime.abort(abortError('Engine 已销毁'))
  }
}

function abortError(message: string): Error {
  return new DOMException(message, 'AbortError')
}
