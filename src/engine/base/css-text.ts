import type { Rect } from './coordinates'

/** Inline style text from a record with camel-cased property names. */
export function cssObjectToString(style: object): string {
  return Object.entries(style)
    .map(([name, value]) => `${name.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`)}: ${value};`)
    .join(' ')
}

export function rectStyle({ x, y, width, height }: Rect) {
  return { left: x, top: y, width, height }
}
