/** Readers of optional fields: each answers `undefined` for a field that is to be left out. */
import { isFilledText } from './members'
import { readLooseNumber, readTrimmed } from './read'

export function optionalNumber(value: unknown, min?: number, max?: number): number | undefined {
  const number = readLooseNumber(value, Number.NaN, min, max)
  return Number.isNaN(number) ? undefined : number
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

/** Block props hold their lists and clips as JSON text. Text that is no JSON gives nothing; other values pass. */
export function readJsonText(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return undefined
  }
}
