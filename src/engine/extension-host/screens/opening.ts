import { createLogger } from '@engine/base/log'
import { onAbort } from '@engine/base/signals'
import type { UIHostOpenOptions } from '@engine/types/extension'

const PREFIX = '[UIExtensionHost]'

export const log = createLogger(PREFIX)

/** Declines to open a screen: an error for a caller that needs the screen, a warning for any other. */
export function refuse({ requireOpened }: UIHostOpenOptions, reason: string): void {
  if (requireOpened) throw new Error(`${PREFIX} ${reason}`)
  log.warn(reason)
}

/** Returns the work's result, or throws as soon as the signal aborts. The work itself goes on. */
export function waitForUILifecycle<Result>(work: Promise<Result>, signal: AbortSignal | undefined): Promise<Result> {
  if (!signal) return work
  return new Promise((resolve, reject) => {
    const stopListening = onAbort(signal, () =>
      reject(signal.reason ?? new DOMException('UI lifecycle was aborted', 'AbortError')),
    )
    void work.then(resolve, reject).then(stopListening)
  })
}
