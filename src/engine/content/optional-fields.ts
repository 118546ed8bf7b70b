// Readers of optional fields: each returns undefined for a field that is to be left out.
import { unlessFailing } from '@engine/base/errors'
import { isNonNegative } from '@engine/base/numbers'
import { isFilledText } from './members'
import { readLooseNumber, readNumeric, readTrimmed } from './read'

export function optionalNumber(value: unknown, min?: number, max?: number): number | undefined {
  const number = readLooseNumber(value, Number.NaN, min, max)
  return Number.isNaN(number) ? undefined : number
}

/** A number from 0 up, which may be written as text. */
export function optionalNonNegative(value: unknown): number | undefined {
  const number = readNumeric(value)
  return isNonNegative(number) ? number : undefined
}

/** Any text, the empty one too. */
export function anyText(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined
}

/** The text as given, unless it is empty. */
export function optionalText(value: unknown): string | undefined {
  return isFilledText(value) ? value : undefined
}

export function optionalTrimmed(value: unknown): string | undefined {
  return readTrimmed(value) || undefined
}

export function optionalBoolean(value: unknown): boolean | undefined {
  return typeof value === 'boolean' ? value : undefined
}

export function optionalFlag(value: unknown): true | undefined {
  return value === true || undefined
}

/** Block props hold their lists and clips as JSON text. Text that is no JSON gives undefined; other values pass. */
export function readJsonText(value: unknown): unknown {
  return typeof value === 'string' ? unlessFailing(() => JSON.parse(value)) : value
}
