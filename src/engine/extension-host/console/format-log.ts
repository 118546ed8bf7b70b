import { unlessFailing } from '@engine/base/errors'
import { emptyRecord, isObject } from '@engine/base/records'
import { formatSpecialObject } from './special-objects'

const MAX_LOG_ARGUMENTS = 20
/** Characters of all arguments of one call. */
const MAX_LOG_MESSAGE_LENGTH = 64 * 1024
/** Characters of a string inside a logged object. */
const MAX_STRING_LENGTH = 16 * 1024
const MAX_LOG_DEPTH = 6
/** Objects and lists expanded for one argument. */
const MAX_LOG_ENTRIES = 500
const MAX_OBJECT_PROPERTIES = 50
const MAX_ARRAY_ITEMS = 50

const ENTRY_LIMIT_NOTE = '[Entry limit reached]'
/** The member of a record that says what was left out. */
const NOTE_KEY = '…'

/** One bounded text for each argument. Never throws, and calls no getter of a logged record or list. */
export function formatLogArguments(values: readonly unknown[]): string[] {
  const texts: string[] = []
  let budget = MAX_LOG_MESSAGE_LENGTH
  for (const value of values.slice(0, MAX_LOG_ARGUMENTS)) {
    if (budget <= 0) break
    const text = formatLogValue(value, budget)
    texts.push(text)
    budget -= text.length + 1
  }
  const leftOut = values.length - MAX_LOG_ARGUMENTS
  if (leftOut > 0 && budget > 0) texts.push(truncate(`[${leftOut} more arguments]`, budget))
  return texts
}

export function formatLogValue(value: unknown, budget = MAX_LOG_MESSAGE_LENGTH): string {
  const text = unlessFailing(() => directText(value) ?? JSON.stringify(new BoundedCopy().of(value, 0)))
  return truncate(text ?? plainText(value), budget)
}

/** At most `limit` characters, ending in a note of the cut where that fits. */
export function truncate(text: string, limit: number): string {
  if (text.length <= limit) return text
  const suffix = `… [truncated ${text.length - limit} chars]`
  return limit <= suffix.length ? text.slice(0, Math.max(0, limit)) : text.slice(0, limit - suffix.length) + suffix
}

/** Undefined for a record or list that has to be expanded. */
function directText(value: unknown): string | undefined {
  if (typeof value === 'function') return `[Function ${value.name || 'anonymous'}]`
  if (typeof value === 'bigint') return `${value}n`
  return isObject(value) ? formatSpecialObject(value) : String(value)
}

function plainText(value: unknown): string {
  return unlessFailing(() => String(value)) ?? '[Unserializable]'
}

/** Copies one argument into data that JSON can write, within the limits above. */
class BoundedCopy {
  private readonly expanded = new Set<object>()

  of(value: unknown, depth: number): unknown {
    if (typeof value === 'string') return truncate(value, MAX_STRING_LENGTH)
    if (value === null || value === undefined || typeof value === 'number' || typeof value === 'boolean') return value
    const text = directText(value)
    if (text !== undefined || !isObject(value)) return text
    if (this.expanded.has(value)) return '[Circular]'
    if (depth >= MAX_LOG_DEPTH) return '[Max depth reached]'
    if (this.isSpent()) return ENTRY_LIMIT_NOTE
    this.expanded.add(value)
    return Array.isArray(value) ? this.ofList(value, depth) : this.ofRecord(value, depth)
  }

  private isSpent(): boolean {
    return this.expanded.size >= MAX_LOG_ENTRIES
  }

  private ofList(list: readonly unknown[], depth: number): unknown[] {
    const copy: unknown[] = []
    for (let index = 0; index < Math.min(list.length, MAX_ARRAY_ITEMS); index++) {
      if (this.isSpent()) {
        copy.push(ENTRY_LIMIT_NOTE)
        break
      }
      const member = Object.getOwnPropertyDescriptor(list, index)
      copy.push(member && this.ofMember(member, depth))
    }
    if (list.length > MAX_ARRAY_ITEMS) copy.push(`[${list.length - MAX_ARRAY_ITEMS} more items]`)
    return copy
  }

  private ofRecord(record: object, depth: number): unknown {
    const keys = unlessFailing(() => Object.keys(record))
    if (!keys) return '[Uninspectable object]'
    const copy = emptyRecord<unknown>()
    for (const key of keys.slice(0, MAX_OBJECT_PROPERTIES)) {
      if (this.isSpent()) {
        copy[NOTE_KEY] = ENTRY_LIMIT_NOTE
        break
      }
      const member = unlessFailing(() => Object.getOwnPropertyDescriptor(record, key))
      copy[key] = member ? this.ofMember(member, depth) : '[Uninspectable property]'
    }
    if (keys.length > MAX_OBJECT_PROPERTIES) copy[NOTE_KEY] = `[${keys.length - MAX_OBJECT_PROPERTIES} more properties]`
    return copy
  }

  private ofMember(member: PropertyDescriptor, depth: number): unknown {
    return 'value' in member ? this.of(member.value, depth + 1) : '[Getter]'
  }
}
