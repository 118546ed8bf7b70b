import { castDraft, type Draft, Immer } from 'immer'
import { useSyncExternalStore } from 'react'

export { castDraft, type Draft }

// States hold records that their callers keep and may change, so nothing is frozen.
const { produce } = new Immer({ autoFreeze: false })

/** The reading half of a store, for interfaces. */
export interface ReadableStore<State> {
  getState(): State
  subscribe(listener: () => void): () => void
  watch<Value>(select: (state: State) => Value, listener: (value: Value, previous: Value) => void): () => void
  unwatch(listener: unknown): void
}

interface Watcher {
  listener: unknown
  check(): void
}

/** Immutable state, written through a draft and watched by selector. */
export class ReactiveStore<State extends object> implements ReadableStore<State> {
  private watchers: readonly Watcher[] = []

  constructor(private current: State) {}

  get state(): State {
    return this.current
  }

  getState(): State {
    return this.current
  }

  update(recipe: (draft: Draft<State>) => void): void {
    const next = produce(this.current, (draft) => void recipe(draft))
    if (next === this.current) return
    this.current = next
    for (const watcher of this.watchers) watcher.check()
  }

  /** Bound, so that React can keep one subscription across renders. */
  readonly subscribe = (listener: () => void): (() => void) => this.watch((state) => state, listener)

  watch<Value>(select: (state: State) => Value, listener: (value: Value, previous: Value) => void): () => void {
    let last = select(this.current)
    const check = () => {
      const previous = last
      last = select(this.current)
      if (!Object.is(last, previous)) listener(last, previous)
    }
    const watcher = { listener, check }
    this.watchers = [...this.watchers, watcher]
    return () => {
      this.watchers = this.watchers.filter((other) => other !== watcher)
    }
  }

  unwatch(listener: unknown): void {
    this.watchers = this.watchers.filter((watcher) => watcher.listener !== listener)
  }
}

/** Renders the component again only when the selected value changes. The selector must not build a new object. */
export function useStore<State, Value>(store: ReadableStore<State>, select: (state: State) => Value): Value {
  return useSyncExternalStore(store.subscribe, () => select(store.getState()))
}
