// What the readers of numbers accept: those here, in `optional-fields.ts`, and in `converters/read-props.ts` of the
// compiler. "-" stands for the fallback, or for undefined where a reader has none. `readNumeric` is the usual choice.
//
//                                   12.7   -5   "5"  "5px"   ""   null  true
//   readStrictNumber                12.7   -5    -     -     -     -     -
//   nonNegativeOrUndefined          12.7    -    -     -     -     -     -
//   readNumeric                     12.7   -5    5     -     -     -     -
//   optionalNonNegative             12.7    -    5     -     -     -     -
//   readLeadingDecimal              12.7   -5    5     5     -     -     -
//   readLeadingInteger              12     -5    5     5     -     -     -
//   finiteNumberOrUndefined         12.7   -5    5     -     -     -     1
//   readLooseNumber, optionalNumber 12.7   -5    5     -     0     0     1
import { clamp, isFiniteNumber } from '@engine/base/numbers'
import { isRecord, type UnknownRecord } from '@engine/base/records'

const NO_MEMBERS: Readonly<UnknownRecord> = Object.freeze(Object.create(null))

/** Anything that is not a record reads as one without members, so that every field takes its default. */
export function readRecord(value: unknown): Readonly<UnknownRecord> {
  return isRecord(value) ? value : NO_MEMBERS
}

export function readList(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : []
}

/** An authored record; undefined when the file holds something else in its place. */
export function recordOf<Entry extends object>(value: Entry | null | undefined): Entry | undefined {
  return isRecord(value) ? value : undefined
}

/** The records of an authored list. A file may hold anything where its type promises records, or no list at all. */
export function recordsOf<Entry extends object>(list: readonly Entry[] | undefined): Entry[] {
  return Array.isArray(list) ? list.filter((entry): boolean => isRecord(entry)) : []
}

export function readText(value: unknown, fallback = ''): string {
  return typeof value === 'string' ? value : fallback
}

/** Authors may number what they write, but saves and references name it by text. */
export function readId(value: unknown): string {
  return typeof value === 'number' ? String(value) : readText(value)
}

/** The text without surrounding blanks; the fallback when nothing is left. */
export function readTrimmed(value: unknown, fallback = ''): string {
  return readText(value).trim() || fallback
}

export function readBoolean(value: unknown, fallback: boolean): boolean {
  return typeof value === 'boolean' ? value : fallback
}

/** The rule of block props: a flag may be written as text. Undefined when it is neither true nor false. */
export function readBooleanProp(value: unknown): boolean | undefined {
  if (value === true || value === 'true') return true
  return value === false || value === 'false' ? false : undefined
}

export function isOneOf<Option>(value: unknown, options: readonly Option[]): value is Option {
  return options.some((option) => option === value)
}

export function readOneOf<const Option, const Fallback>(
  value: unknown,
  options: readonly Option[],
  fallback: Fallback,
): Option | Fallback {
  return isOneOf(value, options) ? value : fallback
}

/** The rule of portrait and configuration records: only a finite number counts, never one written as text. */
export function readStrictNumber(value: unknown, fallback: number, min = -Infinity, max = Infinity): number {
  return isFiniteNumber(value) ? clamp(value, min, max) : fallback
}

/** The rule of stage-direction records: text is read as a number, true as 1; false, null and blank text as 0. */
export function readLooseNumber(value: unknown, fallback: number, min = -Infinity, max = Infinity): number {
  const convertible = value === null || typeof value === 'string' || typeof value === 'boolean'
  return readStrictNumber(convertible ? Number(value) : value, fallback, min, max)
}

/** The rule of screen documents and input fields: a finite number, or text that is not blank and reads as one. */
export function readNumeric(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value
  return isFiniteNumber(number) ? number : undefined
}
