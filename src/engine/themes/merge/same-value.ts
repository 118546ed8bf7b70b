import { formatCssColor, parseCssColor } from '@engine/base/css-color'
import { isRecord } from '@engine/base/records'
import { presentKeys } from './values'

export const COLOR_TOKENS = /#[\da-f]{3,8}\b|rgba?\([^)]*\)/gi
/** Programs calculate places in their own order, and some round them. */
const ROUNDING = 0.01
const CSS_DECLARATION = /:[^;{]+[;}]/

/**
 * Deep equality that takes a colour for what it shows, as programs spell the one that they read anew, and CSS for what it
 * says, as stored pages have it in other lines.
 */
export function sameValue(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (typeof one === 'string' && typeof other === 'string') return spelledAlike(one) === spelledAlike(other)
  if (typeof one === 'number' && typeof other === 'number') return Math.abs(one - other) < ROUNDING
  if (Array.isArray(one)) {
    return (
      Array.isArray(other) && one.length === other.length && one.every((item, index) => sameValue(item, other[index]))
    )
  }
  if (!isRecord(one) || !isRecord(other)) return false
  return presentKeys(one, other).every((key) => sameValue(one[key], other[key]))
}

function spelledAlike(value: string): string {
  const text = CSS_DECLARATION.test(value) ? withoutLayout(value) : value
  if (!/#|rgb/i.test(text)) return text
  return text.replace(COLOR_TOKENS, (token) => {
    const color = parseCssColor(token)
    return color ? formatCssColor({ ...color, notation: 'hex' }) : token
  })
}

/** Programs differ in blanks, in quotes, in the zero before a point, and in the order of the declarations. */
function withoutLayout(css: string): string {
  return css
    .replace(/\s+/g, ' ')
    .replace(/ ?([{};,]) ?|: /g, (_, mark = ':') => mark)
    .replaceAll("'", '"')
    .replace(/\b0(?=\.\d)/g, '')
    .replace(/[^{}]+/g, (declarations) => declarations.split(';').sort().join(' ').trim())
}
