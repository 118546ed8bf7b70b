import type { Rect } from './coordinates'

/** Inline style text from a record with camel-cased property names. */
export function cssObjectToString(style: object): string {
  return Object.entries(style)
    .map(([name, value]) => `${name.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`)}: ${value};`)
    .join(' ')
}

/** For use between double quotes: no text can end the string early. */
export function escapeCssString(text: string): string {
  return text.replace(/["\\\n\r\f]/g, (character) => `\\${character.charCodeAt(0).toString(16)} `)
}

export function rectStyle({ x, y, width, height }: Rect) {
  return { left: x, top: y, width, height }
}

const IDENTIFIER = String.raw`-?[A-Za-z_\P{ASCII}][\w\P{ASCII}-]*`
const FAMILY = String.raw`\s*(?:"[^"\\\n\r\f]*"|'[^'\\\n\r\f]*'|var\(--[\w-]+\)|${IDENTIFIER}(?: +${IDENTIFIER})*)\s*`
const FAMILY_LIST = new RegExp(`^${FAMILY}(?:,${FAMILY})*$`, 'u')

/** An authored `font-family` in which every name that CSS would refuse, such as 851 Hand 2, is quoted. */
export function cssFontFamily(authored: string): string {
  if (FAMILY_LIST.test(authored)) return authored
  const quote = (name: string) => `"${name.replace(/\s+/g, ' ').replace(/["\\]/g, '\\$&')}"`
  const names = authored.split(',').map((name) => name.trim())
  return names
    .filter(Boolean)
    .map((name) => (FAMILY_LIST.test(name) ? name : quote(name)))
    .join(', ')
}
