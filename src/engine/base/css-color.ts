import { clamp, clamp01 } from './numbers'

/** Channels from 0 to 255, alpha from 0 to 1, and the way the author wrote them. */
export interface CssColor {
  red: number
  green: number
  blue: number
  alpha: number
  notation: 'hex' | 'rgb' | 'keyword'
}

const HEX = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/
const FUNCTIONAL = /^rgba?\(([^()]*)\)$/
const NUMBER = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?%?$/

/** Reads "#rgb", "#rgba", "#rrggbb", "#rrggbbaa", `rgb()`, `rgba()` and "transparent". Anything else gives null. */
export function parseCssColor(text: string): CssColor | null {
  const color = text.trim().toLowerCase()
  if (color === 'transparent') return { red: 0, green: 0, blue: 0, alpha: 0, notation: 'keyword' }
  const digits = HEX.exec(color)?.[1]
  if (digits) return parseHex(digits)
  const list = FUNCTIONAL.exec(color)?.[1]
  return list ? parseFunctional(list) : null
}

function parseHex(digits: string): CssColor {
  const pairs = digits.length <= 4 ? digits.replace(/./g, '$&$&') : digits
  const byte = (index: number) => Number.parseInt(pairs.slice(index * 2, index * 2 + 2) || 'ff', 16)
  return { red: byte(0), green: byte(1), blue: byte(2), alpha: byte(3) / 255, notation: 'hex' }
}

function parseFunctional(list: string): CssColor | null {
  const parts = list.trim().split(/\s*[,/]\s*|\s+/)
  const [red, green, blue, alpha = '1'] = parts
  if (!red || !green || !blue || parts.length > 4 || !parts.every((part) => NUMBER.test(part))) return null
  const read = (part: string, full: number) =>
    clamp(part.endsWith('%') ? (Number.parseFloat(part) / 100) * full : Number(part), 0, full)
  return { red: read(red, 255), green: read(green, 255), blue: read(blue, 255), alpha: read(alpha, 1), notation: 'rgb' }
}

/** Writes a colour in its notation; a keyword becomes `rgba()`. */
export function formatCssColor({ red, green, blue, alpha, notation }: CssColor): string {
  const channels = [red, green, blue].map((channel) => Math.round(clamp(channel, 0, 255)))
  const opacity = clamp01(alpha)
  if (notation === 'hex') {
    const bytes = opacity < 1 ? [...channels, Math.round(opacity * 255)] : channels
    return `#${bytes.map((byte) => byte.toString(16).padStart(2, '0')).join('')}`
  }
  return opacity < 1 ? `rgba(${channels.join(', ')}, ${Number(opacity.toFixed(4))})` : `rgb(${channels.join(', ')})`
}

function relativeLuminance({ red, green, blue }: CssColor): number {
  const linear = (channel: number) => {
    const share = channel / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  }
  return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue)
}

/** The WCAG 2 contrast ratio, from 1 to 21. Alpha is ignored. */
export function contrastRatio(first: CssColor, second: CssColor): number {
  const luminances = [relativeLuminance(first), relativeLuminance(second)]
  return (Math.max(...luminances) + 0.05) / (Math.min(...luminances) + 0.05)
}
