/** Aborts with whichever comes first. Older web views lack `AbortSignal.any`. */
export function anySignal(...signals: (AbortSignal | null | undefined)[]): AbortSignal {
  const joined = new AbortController()
  for (const signal of signals) {
    if (signal?.aborted) joined.abort(signal.reason)
    signal?.addEventListener('abort', () => joined.abort(signal.reason), { signal: joined.signal })
  }
  return joined.signal
}

/** Calls the listener once the signal aborts, at once if it has. Returns the remover. */
export function onAbort(signal: AbortSignal | null | undefined, listener: () => void): () => void {
  if (signal?.aborted) listener()
  else signal?.addEventListener('abort', listener, { once: true })
  return () => signal?.removeEventListener('abort', listener)
}

/** Waits in wall time; presentation waits on the performance clock instead. An abort ends it early, never failing. */
export function sleep(ms: number, signal?: AbortSignal | null): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => {
      stopListening()
      resolve()
    }, ms)
    const stopListening = onAbort(signal, () => {
      clearTimeout(timer)
      resolve()
    })
  })
}

/** The work's result, or `undefined` as soon as the signal aborts. The work itself goes on. */
export function untilAborted<Result>(
  work: PromiseLike<Result>,
  signal: AbortSignal | null | undefined,
): Promise<Result | undefined> {
  return new Promise((resolve, reject) => {
    const stopListening = onAbort(signal, () => resolve(undefined))
    void work.then(resolve, reject).then(stopListening)
  })
}

/** The work's result, or `undefined` once the time is up. The work itself goes on. */
export async function withinTime<Result>(work: PromiseLike<Result>, limitMs: number): Promise<Result | undefined> {
  const timeUp = new AbortController()
  const timer = setTimeout(() => timeUp.abort(), limitMs)
  try {
    return await untilAborted(work, timeUp.signal)
  } finally {
    clearTimeout(timer)
  }
}

/** Lets input, timers and painting have their turn in the middle of long work. */
export function yieldToEventLoop(): Promise<void> {
  return sleep(0)
}
