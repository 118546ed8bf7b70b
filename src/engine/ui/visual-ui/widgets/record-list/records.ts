import { clamp, isFiniteNumber } from '@engine/base/numbers'
import { ownValue, type UnknownRecord } from '@engine/base/records'
import { readText } from '@engine/content/read'

/** An empty list has one page. */
export function computeDataListPages(itemCount: number, cols: number, rows: number): number {
  return Math.max(1, Math.ceil(itemCount / Math.max(1, cols * rows)))
}

/** A list that shrinks shows its last page instead of an empty one. */
export function safePageIndex(page: number, pageCount: number): number {
  return clamp(page, 0, Math.max(0, pageCount - 1))
}

/** The field's text, or its number in decimal. An empty name stands for no field. */
export function pickTextField(record: Readonly<UnknownRecord>, field: string): string {
  const value = field === '' ? '' : ownValue(record, field)
  return isFiniteNumber(value) ? String(value) : readText(value)
}

export function pickImageField(record: Readonly<UnknownRecord>, field: string): string {
  return field === '' ? '' : readText(ownValue(record, field))
}
