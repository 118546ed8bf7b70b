import type { PerformanceClock } from '@engine/base/performance-clock'
import { onAbort } from '@engine/base/signals'

/** Waits for the work, but at most that much clock time and not beyond the signal. The work must not fail. */
export async function withinClockTime(
  work: Promise<unknown>,
  limitMs: number,
  { clock, signal }: { clock: PerformanceClock; signal: AbortSignal },
): Promise<void> {
  const over = new AbortController()
  const stopListening = onAbort(signal, () => over.abort())
  await Promise.race([work, clock.delay(limitMs, over.signal)])
  stopListening()
  over.abort()
}
