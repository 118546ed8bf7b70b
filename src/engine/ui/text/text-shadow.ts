/*
 * Converts between CSS `text-shadow` values and records with numeric offsets and blur. Reading
 * cuts the value at commas outside parentheses, cuts each shadow at blanks outside them, then
 * sorts the words into lengths and one colour; writing joins the records back with `px`.
 */
import type { SlotTextShadowV2 } from '@engine/types/slot-styles'

/**
 * The unit is optional, so "2" and "2px" both read as 2.
 */
const LENGTH = /^[+-]?(\d+\.?\d*|\.\d+)(px)?$/i

/** Reads a CSS `text-shadow` value in pixels. Shadows that cannot be read are left out, so "none" gives no shadow. */
export function parseTextShadow(value: unknown): SlotTextShadowV2[] {
  if (typeof value !== 'string') return []
  return splitOutsideParentheses(value.replace(/;\s*$/, ''), /,/).flatMap((shadow) => parseShadow(shadow) ?? [])
}

export function shadowsToCssString(shadows: readonly SlotTextShadowV2[]): string {
  const values = shadows.map(({ offset_x, offset_y, blur, color }) => `${offset_x}px ${offset_y}px ${blur}px ${color}`)
  return values.join(', ') || 'none'
}

function parseShadow(text: string): SlotTextShadowV2 | undefined {
  const words = splitOutsideParentheses(text, /\s/)
  // Lengths count by position among themselves: "red 2px 3px" and "2px 3px red" both give offsets
  // 2 and 3, blur 0.
  const [offset_x, offset_y, blur = 0] = words.filter((word) => LENGTH.test(word)).map(Number.parseFloat)
  const [color = 'currentColor', ...unknown] = words.filter((word) => !LENGTH.test(word))
  if (offset_x === undefined || offset_y === undefined || unknown.length > 0) return undefined
  return { offset_x, offset_y, blur, color }
}

/** Colours such as "rgba(0, 0, 0, 0.5)" hold both kinds of separator. */
function splitOutsideParentheses(text: string, separator: RegExp): string[] {
  // One empty part to begin with gives the first character something to join.
  const parts = ['']
  let depth = 0
  for (const character of text) {
    if (character === '(') depth++
    if (character === ')') depth--
    if (depth === 0 && separator.test(character)) parts.push('')
    else parts[parts.length - 1] += character
  }
  return parts.filter((part) => part.trim() !== '')
}
