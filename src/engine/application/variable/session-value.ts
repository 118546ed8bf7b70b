/*
 * Encodes session variables as JSON, restores them, and copies and compares them in memory.
 * Encoding walks a value recursively, tags what JSON would lose, and throws for whatever could not
 * be restored; decoding accepts only those tags. Copying is more lenient, since the page may hold
 * values that cannot be stored. Comparing goes through the encoder and so follows its rules.
 */
import { deepEqual, isPlainRecord, isRecord } from '@engine/base/records'
import { classNameOf, hasSymbolMembers, isDenseList } from './value-shapes'

/** A value as JSON that also carries absent members, NaN, the infinities and -0. */
type EncodedValue =
  | null
  | boolean
  | string
  | number
  | { type: 'undefined' }
  | { type: 'number'; value: string }
  | { type: 'array'; value: EncodedValue[] }
  | { type: 'object'; value: Record<string, EncodedValue> }

/**
 * Decoding accepts no other text for a tagged number; Number() turns each of these back into its
 * value, -0 included.
 */
const NUMBERS_BEYOND_JSON: readonly unknown[] = ['NaN', 'Infinity', '-Infinity', '-0']

export function encodeValue(value: unknown): EncodedValue {
  return encodeMember(value, new Set(), new Set())
}

/**
 * The path holds only the containers around the value, while seen keeps every object met so far. A
 * cycle is in both, so the path is checked first to give the more exact error.
 */
function encodeMember(value: unknown, seen: Set<object>, path: Set<object>): EncodedValue {
  if (value === undefined) return { type: 'undefined' }
  if (value === null || typeof value === 'boolean' || typeof value === 'string') return value
  if (typeof value === 'number') {
    // Tested before finiteness, because -0 is finite and JSON would write it as 0.
    if (Object.is(value, -0)) return { type: 'number', value: '-0' }
    return Number.isFinite(value) ? value : { type: 'number', value: String(value) }
  }
  if (typeof value !== 'object') throw new TypeError(`不支持持久化 ${typeof value} 类型的本次启动变量`)
  if (path.has(value)) throw new TypeError('本次启动变量不能包含循环引用')
  if (seen.has(value)) throw new TypeError('本次启动变量不能包含重复对象引用，请复制为独立值')

  seen.add(value)
  path.add(value)
  const encoded = encodeContainer(value, (member) => encodeMember(member, seen, path))
  path.delete(value)
  return encoded
}

function encodeContainer(value: object, encode: (member: unknown) => EncodedValue): EncodedValue {
  if (Array.isArray(value)) {
    if (!isDenseList(value)) throw new TypeError('本次启动变量数组必须连续，且不能包含自定义可枚举字段')
    if (hasSymbolMembers(value)) throw new TypeError('本次启动变量数组不能包含 Symbol 字段')
    return { type: 'array', value: value.map(encode) }
  }
  if (!isPlainRecord(value)) {
    throw new TypeError(`本次启动变量不支持 ${classNameOf(value)}，仅支持基础值、数组和普通对象`)
  }
  if (hasSymbolMembers(value)) throw new TypeError('本次启动变量对象不能包含 Symbol 字段')
  // Plain objects are always wrapped, so { type: 'undefined' } becomes { type: 'object', value: {
  // type: 'undefined' } } and cannot be mistaken for a tag.
  return { type: 'object', value: mapMembers(value, encode) }
}

export function decodeValue(encoded: unknown): unknown {
  if (encoded === null || ['boolean', 'string', 'number'].includes(typeof encoded)) return encoded
  if (isRecord(encoded)) {
    const { type, value } = encoded
    if (type === 'undefined') return undefined
    if (type === 'number' && NUMBERS_BEYOND_JSON.includes(value)) return Number(value)
    if (type === 'array' && Array.isArray(value)) return value.map(decodeValue)
    if (type === 'object' && isRecord(value)) return mapMembers(value, decodeValue)
  }
  throw new TypeError('本次启动变量编码无效')
}

function mapMembers<T>(record: Record<string, unknown>, map: (member: unknown) => T): Record<string, T> {
  // Object.fromEntries defines own members, so a "__proto__" key stays data.
  return Object.fromEntries(Object.entries(record).map(([key, member]) => [key, map(member)]))
}

/**
 * Copies lists and plain objects and never fails. What the encoding refuses (cycles, class instances, functions)
 * stays as it is, so the page keeps such a value even though it cannot be stored.
 */
export function cloneSessionVariableValue(value: unknown): unknown {
  return typeof value === 'object' ? cloneMember(value, new Map()) : value
}

function cloneMember(value: unknown, copies: Map<object, object>): unknown {
  if (!Array.isArray(value) && !isPlainRecord(value)) return value
  const known = copies.get(value)
  if (known) return known

  // The new list starts with gaps only, and Object.entries skips gaps, so holes survive the copy.
  const copy = Array.isArray(value) ? new Array(value.length) : {}
  // Registered before the members are copied, so that a cycle finds the unfinished copy instead of
  // recursing forever. An object in two places likewise stays one object.
  copies.set(value, copy)
  for (const [key, member] of Object.entries(value)) {
    // Defined rather than assigned, so that "__proto__" is only a name.
    const descriptor = { value: cloneMember(member, copies), writable: true, enumerable: true, configurable: true }
    Object.defineProperty(copy, key, descriptor)
  }
  return copy
}

/** Values that cannot be encoded count as different. */
export function areSessionVariableValuesEqual(a: unknown, b: unknown): boolean {
  // NaN equals NaN here, as both get the same tag, while 0 and -0 differ. A Map does not even
  // equal itself, because encoding it throws.
  try {
    return deepEqual(encodeValue(a), encodeValue(b))
  } catch {
    return false
  }
}
