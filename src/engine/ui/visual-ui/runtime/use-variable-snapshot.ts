import type { VisualUIHost } from '@engine/types/visual-ui-runtime'
import { useLayoutEffect, useReducer } from 'react'

/**
 * What `read` makes of the game's variables. The component renders again when that changes; without a `source` it does
 * not listen. `read` must be memoised, and must not build a new object.
 *
 * `useSyncExternalStore` would commit between the steps of a seek. A state update waits for the next task, so many
 * changes in a row cost one commit.
 */
export function useVariableSnapshot<Value>(
  source: Pick<VisualUIHost, 'subscribeVariables'> | undefined,
  read: () => Value,
): Value {
  const value = read()
  const [, renderAgain] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => {
    if (!source) return
    const check = () => {
      if (read() !== value) renderAgain()
    }
    check()
    return source.subscribeVariables(check)
  }, [source, read, value])
  return value
}
