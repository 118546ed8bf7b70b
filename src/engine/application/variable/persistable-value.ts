import { isPlainRecord } from '@engine/base/records'
import { classNameOf, hasSymbolMembers, isDenseList } from './value-shapes'

/**
 * Throws a TypeError unless the value reads back the same from every kind of storage: JSON data in which no object
 * appears twice. The message names the offending member, starting from `label`.
 */
export function assertPersistableSaveValue(value: unknown, label: string): void {
  checkValue(value, label, new Set(), new Set())
}

function checkValue(value: unknown, label: string, seen: Set<object>, path: Set<object>): void {
  if (value === null || typeof value === 'boolean' || typeof value === 'string') return
  if (typeof value === 'number') {
    if (Number.isFinite(value) && !Object.is(value, -0)) return
    throw new TypeError(`${label} 必须是可稳定持久化的有限数字，且不能为 -0`)
  }
  if (typeof value !== 'object') throw new TypeError(`${label} 不支持持久化 ${typeof value} 类型`)
  if (path.has(value)) throw new TypeError(`${label} 不能包含循环引用`)
  if (seen.has(value)) throw new TypeError(`${label} 不能包含重复对象引用，请复制为独立值`)

  seen.add(value)
  path.add(value)
  for (const [memberLabel, member] of labelledMembers(value, label)) checkValue(member, memberLabel, seen, path)
  path.delete(value)
}

function labelledMembers(value: object, label: string): [label: string, member: unknown][] {
  const isList = Array.isArray(value)
  if (isList && !isDenseList(value)) throw new TypeError(`${label} 必须是连续数组，且不能包含自定义可枚举字段`)
  if (!isList && !isPlainRecord(value)) {
    throw new TypeError(`${label} 不支持持久化 ${classNameOf(value)}，仅支持基础值、数组和普通对象`)
  }
  if (hasSymbolMembers(value)) throw new TypeError(`${label} 不能包含可枚举的 Symbol 字段`)
  return Object.entries(value).map(([key, member]) => [isList ? `${label}[${key}]` : `${label}.${key}`, member])
}
