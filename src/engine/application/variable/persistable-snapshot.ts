import { emptyRecord, isPlainRecord } from '@engine/base/records'
import type { VariablePersistence, VariableRecord } from '@engine/types/variables'
import { log } from './log'

/**
 * Copies variables into a record that a load will accept. It never fails, because a player must be able to save
 * whatever a script has put into a variable: what cannot be stored is left out with a warning.
 */
export function clonePersistableVariableSnapshot(
  variables: Iterable<readonly [string, unknown]>,
  scope: VariablePersistence,
): VariableRecord {
  const snapshot: VariableRecord = emptyRecord()
  for (const [name, value] of variables) {
    let isComplete = true
    const copy = copyPersistable(value, new Set(), () => {
      isComplete = false
    })
    if (!isComplete) log.warn(`${scope} 变量 "${name}" 含有无法持久化的值，已略过这部分内容`)
    if (copy !== undefined) snapshot[name] = copy
  }
  return snapshot
}

/** Not `structuredClone`: that keeps one object in two places as one object, which loads refuse. */
function copyPersistable(value: unknown, path: Set<object>, onLeftOut: () => void): unknown {
  if (value === undefined || value === null || typeof value === 'boolean' || typeof value === 'string') return value
  if (typeof value === 'number' && Number.isFinite(value)) return Object.is(value, -0) ? 0 : value
  if (!(Array.isArray(value) || isPlainRecord(value)) || path.has(value)) {
    onLeftOut()
    return undefined
  }

  path.add(value)
  const copy = Array.isArray(value)
    ? // A gap becomes null, so the members after it keep their indexes.
      Array.from(value, (member) => copyPersistable(member, path, onLeftOut) ?? null)
    : Object.fromEntries(
        Object.entries(value)
          .map(([key, member]) => [key, copyPersistable(member, path, onLeftOut)])
          .filter(([, member]) => member !== undefined),
      )
  path.delete(value)
  return copy
}
