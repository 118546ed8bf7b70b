/*
 * Small checks from which the manifest readers are composed. Each takes an unknown value and its
 * path, and returns the value typed or throws through refuse, so the first problem ends the whole
 * validation. The combinators for lists and records lengthen the path as they descend, which makes
 * a message point at the exact member, as in "columns[1].key".
 */
import { isRecord, type UnknownRecord } from '@engine/base/records'
import { isOneOf } from '@engine/content/read'

class ExtensionManifestError extends Error {
  override readonly name = 'ExtensionManifestError'
}

/** Returns the value with its type, or throws an error that names `path`. */
export type Check<Value> = (value: unknown, path: string) => Value

/**
 * The return type never lets callers use it as a branch of an expression, and narrows the type
 * after an "if" that calls it.
 */
export function refuse(message: string): never {
  throw new ExtensionManifestError(message)
}

/** Leaves out the check for an absent member only. Null has to pass it. */
export function optional<Value>(value: unknown, path: string, check: Check<Value>): Value | undefined {
  return value === undefined ? undefined : check(value, path)
}

export function text(value: unknown, path: string): string {
  return typeof value === 'string' ? value : refuse(`${path} 必须是字符串`)
}

export function flag(value: unknown, path: string): boolean {
  return typeof value === 'boolean' ? value : refuse(`${path} 必须是布尔值`)
}

export function record(value: unknown, path: string): UnknownRecord {
  return isRecord(value) ? value : refuse(`${path} 必须是对象`)
}

export function oneOf<const Option extends string>(options: readonly Option[]): Check<Option> {
  return (value, path) => (isOneOf(value, options) ? value : refuse(`${path} 必须是 ${options.join(' | ')}`))
}

/**
 * The second argument changes only the wording for a value that is no array.
 */
export function listOf<Item>(check: Check<Item>, expected = '数组'): Check<Item[]> {
  return (value, path) =>
    Array.isArray(value)
      ? value.map((item, index) => check(item, `${path}[${index}]`))
      : refuse(`${path} 必须是${expected}`)
}

/**
 * The check also receives the member's name by itself, for records whose keys have rules of their
 * own. The result is a new object.
 */
export function recordOf<Item>(
  check: (value: unknown, path: string, name: string) => Item,
): Check<Record<string, Item>> {
  return (value, path) =>
    Object.fromEntries(
      Object.entries(record(value, path)).map(([name, item]) => [name, check(item, `${path}.${name}`, name)]),
    )
}

/** A check for the names of one list, which refuses a name that it has seen. */
export function uniqueText(repeated: (name: string) => string): Check<string> {
  // Lives as long as the returned check, so each list needs a fresh one; a shared check would
  // refuse names across lists.
  const seen = new Set<string>()
  return (value, path) => {
    const name = text(value, path)
    if (seen.has(name)) refuse(repeated(name))
    seen.add(name)
    return name
  }
}

export function jsonCopy(value: unknown, path: string): unknown {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value
  // NaN and the infinities are refused because JSON would write them as null.
  if (typeof value === 'number') return Number.isFinite(value) ? value : refuse(`${path} 只能包含有限数字`)
  if (Array.isArray(value)) return listOf(jsonCopy)(value, path)
  if (!isRecord(value)) return refuse(`${path} 必须是 JSON 可序列化数据`)
  // A member that is undefined is let through as undefined; items of a list get no such allowance.
  return recordOf((member, at) => optional(member, at, jsonCopy))(value, path)
}
