// The colour arithmetic of the style presets. It knows no palette and never recolours a shadow.
import {
  formatColorToken,
  type Hsl,
  hslToRgb,
  parseFunctionalColor,
  parseHexColor,
  rgbToHsl,
} from '@engine/base/css-color'
import { clamp01 } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import { mapValues } from '@engine/content/members'
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'

type SpringBookDirection = 'to-spring-book' | 'to-dark'

type TokenTransform = (token: string) => string

const COLOR_TOKENS = /#[\da-f]{3,8}\b|rgba?\([^)]*\)/gi
/** A key under which every text, at any depth, holds colours. */
const COLOR_BRANCH_KEY = /(color|fill)s?$/i
const BORDER_KEY = /border(top|right|bottom|left)$/i
const SHADOW_KEY = /shadow/i

const SPRING_BOOK_HUE_TURN_DEG = 195
/** Black becomes paper of this lightness, and white an ink that is darker by the range. */
const SPRING_BOOK_PAPER_LIGHTNESS = 0.92
const SPRING_BOOK_LIGHTNESS_RANGE = 0.76

/** Keeps the token's alpha and notation. A token that can't be read stays as written. */
function transformToken(token: string, transform: (color: Hsl) => Hsl): string {
  const color = parseHexColor(token) ?? parseFunctionalColor(token)
  return color ? formatColorToken({ ...color, ...hslToRgb(transform(rgbToHsl(color))) }) : token
}

/** Dark to light and light to dark: the toggle is its own inverse, up to rounding. */
export function toggleVisualUIColorToken(token: string): string {
  return transformToken(token, (color) => ({ ...color, lightness: 1 - color.lightness }))
}

export function transformVisualUIColorTokenForSpringBook(token: string, direction: SpringBookDirection): string {
  return transformToken(token, direction === 'to-spring-book' ? darkToSpringBook : springBookToDark)
}

/** A colour of the dark look, as pages of the preset show it. */
export function visualUIStylePresetColor(color: string, preset: VisualUIStylePreset): string {
  if (preset === 'dark') return color
  return preset === 'light'
    ? toggleVisualUIColorToken(color)
    : transformVisualUIColorTokenForSpringBook(color, 'to-spring-book')
}

function darkToSpringBook({ hue, saturation, lightness }: Hsl): Hsl {
  return {
    hue: (hue + SPRING_BOOK_HUE_TURN_DEG) % 360,
    saturation,
    lightness: SPRING_BOOK_PAPER_LIGHTNESS - SPRING_BOOK_LIGHTNESS_RANGE * lightness,
  }
}

function springBookToDark({ hue, saturation, lightness }: Hsl): Hsl {
  return {
    hue: (hue - SPRING_BOOK_HUE_TURN_DEG + 360) % 360,
    saturation,
    lightness: clamp01((SPRING_BOOK_PAPER_LIGHTNESS - lightness) / SPRING_BOOK_LIGHTNESS_RANGE),
  }
}

/** Whether the token at the offset stands in a property that ends in "shadow", or inside `drop-shadow()`. */
function isShadowColor(css: string, offset: number): boolean {
  const start = Math.max(css.lastIndexOf(';', offset), css.lastIndexOf('{', offset)) + 1
  const declaration = css.slice(start, offset)
  return /shadow\s*:[^:]*$/i.test(declaration) || /drop-shadow\([^)]*$/i.test(declaration)
}

function recolorText(text: string, path: readonly string[], transform: TokenTransform): string {
  const key = path.at(-1) ?? ''
  if (key === 'customCss') {
    return text.replace(COLOR_TOKENS, (token, offset) => (isShadowColor(text, offset) ? token : transform(token)))
  }
  if (path.some((step) => SHADOW_KEY.test(step))) return text
  const holdsColors = BORDER_KEY.test(key) || path.some((step) => COLOR_BRANCH_KEY.test(step))
  return holdsColors ? text.replace(COLOR_TOKENS, transform) : text
}

/** The keys that lead to a text decide whether it holds colours, so ids, labels and paths are never touched. */
function recolor<Value>(value: Value, path: readonly string[], transform: TokenTransform): Value
function recolor(value: unknown, path: readonly string[], transform: TokenTransform): unknown {
  if (typeof value === 'string') return recolorText(value, path, transform)
  if (Array.isArray(value)) return value.map((item, index) => recolor(item, [...path, String(index)], transform))
  return isRecord(value) ? mapValues(value, (member, key) => recolor(member, [...path, key], transform)) : value
}

/** The element and its children, in the other of dark and light. */
export function toggleElementPreset(element: VisualUIElement): VisualUIElement {
  return recolor(element, [], toggleVisualUIColorToken)
}

/** `path` holds the keys that lead from an element to the value: none for the element itself. */
export function transformSpringBookValue<Value>(
  value: Value,
  path: readonly string[],
  direction: SpringBookDirection,
): Value {
  return recolor(value, path, (token) => transformVisualUIColorTokenForSpringBook(token, direction))
}
