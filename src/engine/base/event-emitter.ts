import { createLogger } from './log'

const log = createLogger('[QEVEventEmitter]')

export interface Subscription<Payload> {
  callback: (payload: Payload) => void
  /** Compared by identity. Subscribing again with the same key replaces the earlier subscription. */
  key?: unknown
}

/** The listening half of an emitter, for interfaces that let others subscribe but not emit. */
export interface EventSource<Events> {
  /** Never set. It lets `listenTo` infer `Events` from an interface that extends this one. */
  readonly eventTypes?: Events
  on<Name extends keyof Events>(event: Name, subscription: Subscription<Events[Name]>): unknown
  off<Name extends keyof Events>(event: Name, key?: unknown, callback?: (payload: Events[Name]) => void): unknown
}

/** Subscribes without a key and returns the remover. */
export function listenTo<Events, Name extends keyof Events>(
  source: EventSource<Events>,
  event: Name,
  callback: (payload: Events[Name]) => void,
): () => void {
  source.on(event, { callback })
  return () => void source.off(event, undefined, callback)
}

/** The emitter of the sub-systems. `Events` maps each name to its one payload. A failing handler disturbs nobody. */
export class QEVEventEmitter<Events> implements EventSource<Events> {
  // Lists are replaced, never edited, so an emission can walk one without copying it.
  private subscribers: { [Name in keyof Events]?: readonly Subscription<Events[Name]>[] } = Object.create(null)

  on<Name extends keyof Events>(event: Name, subscription: Subscription<Events[Name]>): this {
    const list = [...(this.subscribers[event] ?? [])]
    const replaced = subscription.key == null ? -1 : list.findIndex(({ key }) => key === subscription.key)
    list[replaced < 0 ? list.length : replaced] = subscription
    this.subscribers[event] = list
    return this
  }

  off<Name extends keyof Events>(event: Name, key?: unknown, callback?: (payload: Events[Name]) => void): this {
    this.subscribers[event] = this.subscribers[event]?.filter(
      (item) => !(key != null && item.key === key) && !(callback && item.callback === callback),
    )
    return this
  }

  /** Subscribes without a key and returns the remover. */
  listen<Name extends keyof Events>(event: Name, callback: (payload: Events[Name]) => void): () => void {
    return listenTo<Events, Name>(this, event, callback)
  }

  /** Lets the sender skip building a payload that nobody would read. */
  hasListeners(event: keyof Events): boolean {
    return (this.subscribers[event]?.length ?? 0) > 0
  }

  clear(): this {
    this.subscribers = Object.create(null)
    return this
  }

  emit<Name extends keyof Events>(event: Name, payload: Events[Name]): void {
    const list = this.subscribers[event]
    if (!list) return
    for (const subscription of list) {
      // Extensions are plain JavaScript and may hand over anything.
      if (typeof subscription.callback !== 'function') {
        log.warn(`事件 "${String(event)}" 的 subscribe 项格式非法:`, subscription)
        continue
      }
      try {
        subscription.callback(payload)
      } catch (error) {
        log.warn(`事件 "${String(event)}" handler 抛错:`, error)
      }
    }
  }
}
