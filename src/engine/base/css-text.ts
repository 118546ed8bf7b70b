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
