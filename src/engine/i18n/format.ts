import { getOrCreate } from '@engine/base/maps'
import { ownValue } from '@engine/base/records'
import { DEFAULT_STUDIO_LOCALE, getLocaleTextDirection } from './languages'

export type PlaceholderValues = Readonly<Record<string, string | number>>

export const PLACEHOLDER_PATTERN = /\{([A-Za-z]\w*)\}/g

/** Numbers under other names are ids, years or versions, which must not be grouped. */
const QUANTITY_NAMES = new Set(['count', 'total', 'index', 'days'])
const LOCALES_WITH_OWN_NUMBERS = new Set(['ar-SA', 'de-DE', 'fr-FR', 'it-IT'])

const FIRST_STRONG_ISOLATE = '\u2068'
const POP_DIRECTIONAL_ISOLATE = '\u2069'

const numberFormats = new Map<string, Intl.NumberFormat>()

/** Fills the placeholders in one pass. One without a value stays as written. */
export function formatStudioTemplate(template: string, values: PlaceholderValues | undefined, locale: string): string {
  if (!values) return template
  const isolates = getLocaleTextDirection(locale) === 'rtl'
  return template.replace(PLACEHOLDER_PATTERN, (placeholder, name: string) => {
    const value = ownValue(values, name)
    if (value === undefined) return placeholder
    const text = typeof value === 'number' ? formatNumber(value, name, locale) : value
    // A Latin file name would otherwise reorder the right-to-left sentence around it.
    return isolates && text ? FIRST_STRONG_ISOLATE + text + POP_DIRECTIONAL_ISOLATE : text
  })
}

export function interpolate(template: string, values?: PlaceholderValues): string {
  return formatStudioTemplate(template, values, DEFAULT_STUDIO_LOCALE)
}

function formatNumber(value: number, name: string, locale: string): string {
  if (!QUANTITY_NAMES.has(name) || !LOCALES_WITH_OWN_NUMBERS.has(locale)) return String(value)
  const format = getOrCreate(numberFormats, locale, () => new Intl.NumberFormat(locale))
  return format.format(value)
}
