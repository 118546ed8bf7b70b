import { escapeCssString } from '@engine/base/css-text'
import { readTrimmed } from '@engine/content/read'
import type { CSSProperties } from 'react'

export { formatNumber, px } from '@engine/base/css-lengths'

/** An inline style that may hold custom properties. */
export type InlineStyle = CSSProperties & { [name: `--${string}`]: string | number | undefined }

/** Turns an asset reference into a page address. It may throw. */
export type AssetUrlResolver = (asset: string) => string

const UNSAFE_DECLARATION_VALUE = /[;{}]/
const CONTROL_CHARACTER = /\p{Cc}/u

/** No address can end the string early. */
export function cssUrl(address: string): string {
  return `url("${escapeCssString(address)}")`
}

/** The trimmed text if it cannot end its declaration or rule, else "". */
export function safeCssValue(value: unknown): string {
  const text = readTrimmed(value)
  return UNSAFE_DECLARATION_VALUE.test(text) ? '' : text
}

export function safeVisualUIColor(value: unknown): string | undefined {
  return safeText(safeCssValue(value))
}

/** The trimmed text, unless it is empty or has control characters. */
export function safeText(value: unknown): string | undefined {
  const text = readTrimmed(value)
  return text && !CONTROL_CHARACTER.test(text) ? text : undefined
}

/** Returns undefined when the reference is unusable or the resolver fails. */
export function resolveSafeAssetUrl(asset: unknown, resolve: AssetUrlResolver = (same) => same): string | undefined {
  const reference = safeText(asset)
  try {
    return reference && safeText(resolve(reference))
  } catch {
    return undefined
  }
}
