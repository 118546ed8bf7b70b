import { createLogger } from '@engine/base/log'

const log = createLogger()

/** Listeners that cannot disturb the sender or each other. One removed during a round is not called any more. */
export class Listeners<Payload = void> {
  // Replaced, never edited, so that a round walks it without a copy.
  private listeners: ReadonlySet<(payload: Payload) => void> = new Set()

  constructor(private readonly failureMessage: string) {}

  add(listener: (payload: Payload) => void): () => void {
    this.listeners = new Set(this.listeners).add(listener)
    return () => {
      this.listeners = new Set([...this.listeners].filter((other) => other !== listener))
    }
  }

  notify(payload: Payload): void {
    for (const listener of this.listeners) {
      try {
        if (this.listeners.has(listener)) listener(payload)
      } catch (error) {
        log.error(this.failureMessage, error)
      }
    }
  }
}
