import { isPlainRecord, ownValue, type UnknownRecord } from '@engine/base/records'

const NO_CHANGE = Symbol('no change')

/** Records differ member by member, a removed one being `undefined`. Lists and all else differ as a whole. */
export function deepDifference(before: unknown, after: unknown): unknown {
  if (Object.is(before, after)) return NO_CHANGE
  if (Array.isArray(before) && Array.isArray(after)) {
    const isSame =
      before.length === after.length && before.every((item, index) => deepDifference(item, after[index]) === NO_CHANGE)
    return isSame ? NO_CHANGE : after
  }
  if (!isPlainRecord(before) || !isPlainRecord(after)) return after
  const changes = Object.keys({ ...before, ...after })
    .map((key) => [key, deepDifference(ownValue(before, key), ownValue(after, key))] as const)
    .filter(([, change]) => change !== NO_CHANGE)
  return changes.length > 0 ? Object.fromEntries(changes) : NO_CHANGE
}

/** Applies a difference to a value of the same shape, which stays as it is. */
export function mergeDifference<Value>(base: Value, difference: unknown): Value
export function mergeDifference(base: unknown, difference: unknown): unknown {
  if (difference === NO_CHANGE) return base
  if (!isPlainRecord(difference)) return difference
  const merged: UnknownRecord = isPlainRecord(base) ? { ...base } : {}
  for (const [key, change] of Object.entries(difference)) {
    if (change === undefined) delete merged[key]
    else merged[key] = mergeDifference(merged[key], change)
  }
  return merged
}
