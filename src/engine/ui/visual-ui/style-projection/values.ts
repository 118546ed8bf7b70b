import { isFiniteNumber, isNonNegative, isPositive } from '@engine/base/numbers'
import { dropAbsent } from '@engine/base/records'
import { anyText } from '@engine/content/optional-fields'
import { readTrimmed } from '@engine/content/read'
import { formatNumber, safeVisualUIColor } from '../../text/paint/css-values'

// Readers of a document's values. Each returns undefined for an unusable one, so that the slot's style shows through.

export function finite(value: unknown, scale = 1): number | undefined {
  return isFiniteNumber(value) ? value * scale : undefined
}

export function nonNegativeFinite(value: unknown, scale = 1): number | undefined {
  return isNonNegative(value) ? value * scale : undefined
}

export function positiveFinite(value: unknown, scale = 1): number | undefined {
  return isPositive(value) ? value * scale : undefined
}

/** 0 to 1 for a percentage from 0 to 100. */
export function opacityFraction(percent: unknown): number | undefined {
  return isFiniteNumber(percent) && percent >= 0 && percent <= 100 ? percent / 100 : undefined
}

export function validFontWeight(value: unknown): number | undefined {
  return isFiniteNumber(value) && value >= 100 && value <= 900 && value % 100 === 0 ? value : undefined
}

export function nonBlankText(value: unknown): string | undefined {
  return readTrimmed(value) ? anyText(value) : undefined
}

/** A colour that its author has cleared is transparent. */
export function paintColor(value: unknown): string | undefined {
  return anyText(value)?.trim() === '' ? 'transparent' : safeVisualUIColor(value)
}

/** The members that have a value; null when none has. */
export function writtenFields<Fields extends object>(fields: Fields): Fields | null {
  const written = dropAbsent(fields)
  return Object.keys(written).length > 0 ? written : null
}

export function appendCss(...texts: (string | null | undefined)[]): string {
  return texts
    .map((text) => text?.trim())
    .filter(Boolean)
    .join(' ')
}

/** A filter, because the enter and exit motion writes the layer's `opacity`. */
export function animatedLayerOpacityCss(percent: unknown): string {
  const opacity = opacityFraction(percent)
  return opacity === undefined ? '' : `filter: opacity(${formatNumber(opacity)});`
}
