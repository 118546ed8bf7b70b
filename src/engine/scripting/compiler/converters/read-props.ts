import { isNonNegative } from '@engine/base/numbers'
import { optionalNumber } from '@engine/content/optional-fields'
import { readBooleanProp } from '@engine/content/read'
import type { BlockProps } from '@engine/types/chapter'
import { propAsText } from '../block'

export function readFlag(value: unknown): boolean {
  return readBooleanProp(value) === true
}

export function readDefaultOnFlag(value: unknown): boolean {
  return readBooleanProp(value) !== false
}

/** "12.7" reads as 12 and "40px" as 40; undefined without digits at the start. */
export function readLeadingInteger(value: unknown): number | undefined {
  return readLeading(value, (text) => Number.parseInt(text, 10))
}

export function readLeadingDecimal(value: unknown): number | undefined {
  return readLeading(value, Number.parseFloat)
}

function readLeading(value: unknown, parse: (text: string) => number): number | undefined {
  if (typeof value !== 'string' && typeof value !== 'number') return undefined
  const number = parse(String(value))
  return Number.isFinite(number) ? number : undefined
}

/** Returns milliseconds, or undefined for a fade that takes no time. */
export function readFadeDuration(value: unknown): number | undefined {
  const duration = readLeadingInteger(value) ?? 0
  return duration > 0 ? duration : undefined
}

export function finiteNumberOrUndefined(value: unknown): number | undefined {
  return value === null || value === '' ? undefined : optionalNumber(value)
}

/** A number written as text does not count. */
export function nonNegativeOrUndefined(value: unknown): number | undefined {
  return isNonNegative(value) ? value : undefined
}

/** Only the texts "true" and "false" count, not the booleans. */
export function readTextFlag(value: unknown): boolean | undefined {
  return typeof value === 'string' ? readBooleanProp(value) : undefined
}

/** The rule of camera and animation blocks: they hold the story unless the prop is the text "false". */
export function waitsForComplete(props: BlockProps): boolean {
  return props.waitForComplete !== 'false'
}

/** Any value as text, unless it is absent or empty. */
export function textOrUndefined(value: unknown): string | undefined {
  return propAsText(value) || undefined
}

export function readCommaList(text: string): string[] {
  return text.split(',').map((piece) => piece.trim())
}
