import { clamp, clamp01 } from './numbers'

/** Channels from 0 to 255. */
export interface Rgb {
  red: number
  green: number
  blue: number
}

/** Hue in degrees from 0 to below 360; saturation and lightness from 0 to 1. */
export interface Hsl {
  hue: number
  saturation: number
  lightness: number
}

/** A colour with its alpha from 0 to 1, and the way the author wrote it. */
export interface CssColor<Notation = 'hex' | 'rgb' | 'keyword'> extends Rgb {
  alpha: number
  notation: Notation
}

/** A colour as screen documents store it. "rgba" stands for four parts, whatever the function was called. */
type ColorToken = CssColor<'hex' | 'rgb' | 'rgba'>

const HEX = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i
const FUNCTIONAL = /^rgba?\(([^()]*)\)$/i
const NUMBER = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?%?$/i

/** Reads "#rgb", "#rgba", "#rrggbb", "#rrggbbaa", `rgb()`, `rgba()` and "transparent". Anything else gives null. */
export function parseCssColor(text: string): CssColor | null {
  const color = text.trim().toLowerCase()
  if (color === 'transparent') return { red: 0, green: 0, blue: 0, alpha: 0, notation: 'keyword' }
  const list = FUNCTIONAL.exec(color)?.[1]
  return list ? parseFunctional(list) : parseHexColor(color)
}

export function parseHexColor(token: string): CssColor<'hex'> | null {
  const digits = HEX.exec(token)?.[1]
  if (!digits) return null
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

/** Stricter than `parseCssColor`: three or four plain numbers between commas, of which an empty one is 0. */
export function parseFunctionalColor(token: string): ColorToken | null {
  const parts = FUNCTIONAL.exec(token)?.[1]?.split(',') ?? []
  const numbers = parts.map((part) => (NUMBER.test(part.trim() || '0') ? Number(part) : Number.NaN))
  if (numbers.length < 3 || numbers.length > 4 || !numbers.every(Number.isFinite)) return null
  const [red = 0, green = 0, blue = 0, alpha = 1] = numbers.map((number) => clamp(number, 0, 255))
  return { red, green, blue, alpha: clamp01(alpha), notation: numbers.length === 4 ? 'rgba' : 'rgb' }
}

function toByte(channel: number): number {
  return Math.round(clamp(channel, 0, 255))
}

function formatHex({ red, green, blue }: Rgb, alpha: number): string {
  const channels = alpha < 1 ? [red, green, blue, alpha * 255] : [red, green, blue]
  return `#${channels.map((channel) => toByte(channel).toString(16).padStart(2, '0')).join('')}`
}

/** Writes a colour in its notation; a keyword becomes `rgba()`. */
export function formatCssColor(color: CssColor): string {
  const opacity = clamp01(color.alpha)
  if (color.notation === 'hex') return formatHex(color, opacity)
  const channels = [color.red, color.green, color.blue].map(toByte).join(', ')
  return opacity < 1 ? `rgba(${channels}, ${Number(opacity.toFixed(4))})` : `rgb(${channels})`
}

/** Stored documents are compared with this text, so its form is fixed: no blanks, and alpha to three decimals. */
export function formatColorToken(color: ColorToken): string {
  if (color.notation === 'hex') return formatHex(color, color.alpha)
  const channels = [color.red, color.green, color.blue].map(toByte).join(',')
  return color.notation === 'rgba' ? `rgba(${channels},${Number(color.alpha.toFixed(3))})` : `rgb(${channels})`
}

export function rgbToHsl(color: Rgb): Hsl {
  const [red, green, blue] = [color.red / 255, color.green / 255, color.blue / 255]
  const max = Math.max(red, green, blue)
  const min = Math.min(red, green, blue)
  const lightness = (max + min) / 2
  const delta = max - min
  if (delta === 0) return { hue: 0, saturation: 0, lightness }

  let sector = (red - green) / delta + 4
  if (max === red) sector = ((green - blue) / delta) % 6
  else if (max === green) sector = (blue - red) / delta + 2
  return { hue: (sector * 60 + 360) % 360, saturation: delta / (1 - Math.abs(2 * lightness - 1)), lightness }
}

/** The channels are whole numbers. */
export function hslToRgb({ hue, saturation, lightness }: Hsl): Rgb {
  const chroma = (1 - Math.abs(2 * lightness - 1)) * saturation
  const sector = hue / 60
  const second = chroma * (1 - Math.abs((sector % 2) - 1))
  const channel = (share: number) => toByte((share + (lightness - chroma / 2)) * 255)
  const rgb = (red: number, green: number, blue: number) => ({
    red: channel(red),
    green: channel(green),
    blue: channel(blue),
  })
  if (sector < 1) return rgb(chroma, second, 0)
  if (sector < 2) return rgb(second, chroma, 0)
  if (sector < 3) return rgb(0, chroma, second)
  if (sector < 4) return rgb(0, second, chroma)
  if (sector < 5) return rgb(second, 0, chroma)
  return rgb(chroma, 0, second)
}

function relativeLuminance({ red, green, blue }: Rgb): number {
  const linear = (channel: number) => {
    const share = channel / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  }
  return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue)
}

/** The WCAG 2 contrast ratio, from 1 to 21. Alpha is ignored. */
export function contrastRatio(first: Rgb, second: Rgb): number {
  const luminances = [relativeLuminance(first), relativeLuminance(second)]
  return (Math.max(...luminances) + 0.05) / (Math.min(...luminances) + 0.05)
}
