import { readTrimmed } from '@engine/content/read'
import type { CSSProperties } from 'react'

/** An inline style that may hold custom properties. */
export type InlineStyle = CSSProperties & { [name: `--${string}`]: string | number | undefined }

/** Turns an asset reference into a page address. It may throw. */
export type AssetUrlResolver = (asset: string) => string

const UNSAFE_DECLARATION_VALUE = /[;{}]/
const CONTROL_CHARACTER = /\p{Cc}/u
const QUOTED_TEXT_OR_PIXEL_LENGTH =
  /"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'|(?<![\w.#-])(-?(?:\d+\.?\d*|\.\d+))px(?![\w-])/gi

/** At most four decimals, and never "-0". */
export function formatNumber(value: number): string {
  return String(Number(value.toFixed(4)))
}

export function px(value: number): string {
  return `${formatNumber(value)}px`
}

/** No address can end the string early. */
export function cssUrl(address: string): string {
  return `url("${address.replace(/["\\\n\r\f]/g, (character) => `\\${character.charCodeAt(0).toString(16)} `)}")`
}

/** The trimmed text if it cannot end its declaration or rule, else "". */
export function safeCssValue(value: unknown): string {
  const text = readTrimmed(value)
  return UNSAFE_DECLARATION_VALUE.test(text) ? '' : text
}

export function safeVisualUIColor(value: unknown): string | undefined {
  return safeAsset(safeCssValue(value))
}

export function safeAsset(value: unknown): string | undefined {
  const text = readTrimmed(value)
  return text && !CONTROL_CHARACTER.test(text) ? text : undefined
}

/** Nothing when the reference is unusable or the resolver fails. */
export function resolveSafeAssetUrl(asset: unknown, resolve: AssetUrlResolver = (same) => same): string | undefined {
  const reference = safeAsset(asset)
  try {
    return reference && safeAsset(resolve(reference))
  } catch {
    return undefined
  }
}

/** Quoted text, and digits that are part of a name, stay as written. */
export function scaleCssPixelLengths(css: string, scale: number): string {
  if (scale === 1) return css
  return css.replace(QUOTED_TEXT_OR_PIXEL_LENGTH, (match, length?: string) =>
    length === undefined ? match : px(Number(length) * scale),
  )
}
