import { formatCssColor, parseCssColor } from '@engine/base/css-color'
import { isRecord } from '@engine/base/records'
import { presentKeys } from './values'

const COLOR_TOKENS = /#[\da-f]{3,8}\b|rgba?\([^)]*\)/gi
const CSS_DECLARATION = /:[^;{]+[;}]/

/**
 * Deep equality that takes a colour for what it shows, as programs spell the one that they read anew, and CSS for what it
 * says, as stored pages have it in other lines.
 */
export function sameValue(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (typeof one === 'string' && typeof other === 'string') return spelledAlike(one) === spelledAlike(other)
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

function withoutLayout(css: string): string {
  return css
    .replace(/\s+/g, ' ')
    .replace(/ ?([{};,]) ?|: /g, (_, mark = ':') => mark)
    .trim()
}
