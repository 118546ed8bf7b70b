import { unlessFailing } from '@engine/base/errors'
import { deepEqual } from '@engine/base/records'
import { useMemo, useSyncExternalStore } from 'react'

/** Calls the listener whenever a value may have changed, and returns the remover. */
export type ChangeSource = (listener: () => void) => () => void

/**
 * What `read` returns, read again at each notice. `read` may build a new record every time: an equal one renders
 * nothing. `changes` and `read` are taken anew only when `key` changes.
 */
export function useReading<Value>(changes: ChangeSource, read: () => Value, key?: string): Value {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for both functions, which callers write inline.
  const reading = useMemo(() => createReading(changes, read), [key])
  return useSyncExternalStore(reading.subscribe, reading.getSnapshot)
}

function createReading<Value>(changes: ChangeSource, read: () => Value) {
  let value = read()
  return {
    getSnapshot: () => value,
    subscribe(render: () => void) {
      function refresh(): void {
        const latest = read()
        // A variable may hold a value that contains itself, which has no end to compare.
        if (unlessFailing(() => deepEqual(latest, value))) return
        value = latest
        render()
      }
      // The value may have changed between the first render and this subscription.
      refresh()
      return changes(refresh)
    },
  }
}
