import { isRecord } from '@engine/base/records'
import { uuid } from '@engine/base/uuid'
import type { DatabaseDocument } from '../../../sdk/api/database'

export function isDatabaseDocument(value: unknown): value is DatabaseDocument {
  return isRecord(value) && typeof value.id === 'string' && value.id.trim() !== ''
}

export function createDatabaseDocumentId(): string {
  return uuid()
}

/** The equality of filters and updates. Key order matters, and a missing value equals only a missing one. */
export function equalAsJson(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (typeof a === typeof b && typeof a === 'string') return false
  return JSON.stringify(a) === JSON.stringify(b)
}

/** What a save would give back for the value. Throws for one without a JSON text, such as a function. */
export function copyAsJson(value: unknown): unknown {
  const text: string | undefined = JSON.stringify(value)
  if (text === undefined) throw new Error('[database] 值必须可序列化为 JSON')
  return JSON.parse(text)
}
