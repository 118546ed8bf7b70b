export type UnknownRecord = Record<string, unknown>

/** Names through which authored data could reach a prototype. */
export const PROTOTYPE_KEYS: ReadonlySet<string> = new Set(['__proto__', 'constructor', 'prototype'])

/** A list or a record. */
export function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}

/** Any object that is not a list. */
export function isRecord(value: unknown): value is UnknownRecord {
  return isObject(value) && !Array.isArray(value)
}

/** A record as JSON would give it: no class instance. A null prototype counts as plain. */
export function isPlainRecord(value: unknown): value is UnknownRecord {
  if (!isRecord(value)) return false
  const prototype = Object.getPrototypeOf(value)
  return prototype === null || prototype === Object.prototype
}

/** A record for authored names, in which "__proto__" is only a name. */
export function emptyRecord<Value>(): Record<string, Value> {
  return Object.create(null)
}

/** The record's own member, never an inherited one such as "constructor". */
export function ownValue<Value>(record: Readonly<Record<string, Value>> | null | undefined, key: string) {
  return record && Object.hasOwn(record, key) ? record[key] : undefined
}

/** Copies lists and plain records at every depth, leaving out members that are `undefined`. All else is shared. */
export function dropAbsent<Value>(value: Value): Value
export function dropAbsent(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(dropAbsent)
  if (!isPlainRecord(value)) return value
  const present = Object.entries(value).filter(([, member]) => member !== undefined)
  const copy = Object.fromEntries(present.map(([key, member]) => [key, dropAbsent(member)]))
  return Object.getPrototypeOf(value) === null ? Object.setPrototypeOf(copy, null) : copy
}

/** Equality of plain data. A member that is `undefined` equals one that is missing; key order does not matter. */
export function deepEqual(a: unknown, b: unknown): boolean {
  if (a === b || Object.is(a, b)) return true
  if (Array.isArray(a) && Array.isArray(b)) return a.length === b.length && a.every((item, i) => deepEqual(item, b[i]))
  if (!isPlainRecord(a) || !isPlainRecord(b)) return false
  return (
    Object.keys(a).every((key) => deepEqual(a[key], ownValue(b, key))) &&
    Object.keys(b).every((key) => b[key] === undefined || Object.hasOwn(a, key))
  )
}

export type DeepPartial<Value> = Value extends readonly unknown[] | ((...args: never[]) => unknown)
  ? Value
  : Value extends object
    ? { [Key in keyof Value]?: DeepPartial<Value[Key]> }
    : Value

/**
 * Lays patches over a base without changing any of them. Plain records merge at every depth; lists, null and all
 * else replace; an `undefined` member changes nothing. Branches that no patch touches are shared with the base.
 */
export function deepMerge<Value extends object>(
  base: Value,
  ...patches: (NoInfer<DeepPartial<Value>> | null | undefined)[]
): Value
export function deepMerge(base: object, ...patches: unknown[]): object {
  const merged: UnknownRecord = { ...base }
  for (const patch of patches) {
    if (!isRecord(patch)) continue
    for (const [key, value] of Object.entries(patch)) {
      if (value === undefined || PROTOTYPE_KEYS.has(key)) continue
      const below = ownValue(merged, key)
      merged[key] = isPlainRecord(value) ? deepMerge(isPlainRecord(below) ? below : {}, value) : value
    }
  }
  return merged
}

/** Freezes plain data in place, for records that many owners share. */
export function deepFreeze<Value>(value: Value): Value {
  if (Object.isFrozen(value) || !(Array.isArray(value) || isPlainRecord(value))) return value
  Object.freeze(value)
  for (const member of Object.values(value)) deepFreeze(member)
  return value
}

/** `Object.keys` for a record whose keys the type knows in full, such as a constant table. */
export function keysOf<Key extends string>(record: Readonly<Partial<Record<Key, unknown>>>): Key[]
export function keysOf(record: object): string[] {
  return Object.keys(record)
}
