import { attempt } from '@engine/base/errors'
import { onAbort } from '@engine/base/signals'
import type { InputActionCallback } from '@engine/types/input'
import { log } from './log'

interface Subscription {
  id: string
  owner: object
  callback: InputActionCallback
}

interface Waiter {
  id: string
  complete(): void
}

/** Those who want to hear of an action: subscribers every time, waiters once. */
export class ActionListeners {
  private subscriptions: Subscription[] = []
  private readonly waiters = new Set<Waiter>()

  subscribe(id: string, owner: object, callback: InputActionCallback): void {
    this.subscriptions.push({ id, owner, callback })
  }

  unsubscribe(id: string, owner: object, callback: InputActionCallback): void {
    const first = this.subscriptions.find((one) => one.id === id && one.owner === owner && one.callback === callback)
    this.subscriptions = this.subscriptions.filter((one) => one !== first)
  }

  unsubscribeOwner(owner: object): void {
    this.subscriptions = this.subscriptions.filter((one) => one.owner !== owner)
  }

  wait(id: string, signal?: AbortSignal): Promise<void> {
    if (signal?.aborted) return Promise.resolve()
    return new Promise((resolve) => {
      const complete = () => {
        this.waiters.delete(waiter)
        stopListening()
        resolve()
      }
      const waiter = { id, complete }
      const stopListening = onAbort(signal, complete)
      this.waiters.add(waiter)
    })
  }

  fire(id: string, event: Event): void {
    for (const { callback } of this.subscriptions.filter((one) => one.id === id)) {
      attempt(
        () => callback(event),
        (error) => log.error(`动作 ${id} 的回调抛错:`, error),
      )
    }
    this.releaseWaiters(id)
  }

  forget(id: string): void {
    this.subscriptions = this.subscriptions.filter((one) => one.id !== id)
    this.releaseWaiters(id)
  }

  /** Without an id, the waiters of every action. */
  releaseWaiters(id?: string): void {
    for (const waiter of [...this.waiters]) {
      if (id === undefined || waiter.id === id) waiter.complete()
    }
  }
}
