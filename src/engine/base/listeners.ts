import { createLogger } from './log'

const log = createLogger()

/** Those who listen to one event. None can disturb the sender or the others; one removed in a round is not called. */
export class Listeners<Payload = void> {
  private listeners = new Set<(payload: Payload) => void>()
  /** A round may still walk the set, so the next change goes to a copy: who is added in a round waits for the next. */
  private isWalked = false

  constructor(private readonly failureMessage: string) {}

  get isEmpty(): boolean {
    return this.listeners.size === 0
  }

  add(listener: (payload: Payload) => void): () => void {
    this.unwalked().add(listener)
    return () => void this.unwalked().delete(listener)
  }

  clear(): void {
    this.unwalked().clear()
  }

  notify(payload: Payload): void {
    this.isWalked = true
    for (const listener of this.listeners) {
      try {
        if (this.listeners.has(listener)) listener(payload)
      } catch (error) {
        log.error(this.failureMessage, error)
      }
    }
  }

  private unwalked(): Set<(payload: Payload) => void> {
    if (this.isWalked) this.listeners = new Set(this.listeners)
    this.isWalked = false
    return this.listeners
  }
}
