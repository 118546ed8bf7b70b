import { finiteOr, isFiniteNumber, nonNegativeNumberOr, positiveOr } from '@engine/base/numbers'
import { dropAbsent, isRecord } from '@engine/base/records'
import { readNumeric, readOneOf, readText } from '@engine/content/read'
import type { SlotTextStylesV1, SlotTextStyleV2 } from '@engine/types/slot-styles'
import { parseTextShadow, shadowsToCssString } from '@engine/ui/text/text-shadow'

const LETTER_SPACING = /^(-?(?:\d+(?:\.\d+)?|\.\d+))(px|em)?$/i

const SIDES = ['', 'Top', 'Right', 'Bottom', 'Left']

/** These have a field of their own, or would fight the layout of the view. */
const NEVER_EXTRA_CSS: ReadonlySet<string> = new Set([
  ...['fontSize', 'fontFamily', 'fontWeight', 'fontStyle', 'color', 'lineHeight', 'letterSpacing', 'textShadow'],
  ...SIDES.flatMap((side) => [`margin${side}`, `padding${side}`]),
  ...['textAlign', 'display', 'alignItems', 'justifyContent'],
  ...['position', 'top', 'left', 'right', 'bottom', 'width', 'height'],
])

export function v1TextStylesToV2(
  styles: SlotTextStylesV1 | null | undefined,
  defaults: SlotTextStyleV2,
): SlotTextStyleV2 {
  if (!isRecord(styles)) return dropAbsent({ ...defaults, text_fill: undefined })
  const fontSize = nonNegativeNumberOr(styles.fontSize, defaults.font_size)
  return dropAbsent({
    font_family_asset_id: readText(styles.fontFamily, defaults.font_family_asset_id),
    font_size: fontSize,
    font_weight: parseFontWeight(styles.fontWeight, defaults.font_weight),
    font_style: readOneOf(styles.fontStyle, ['normal', 'italic', 'oblique'], defaults.font_style),
    color: readText(styles.color, defaults.color),
    line_height: finiteOr(styles.lineHeight, defaults.line_height),
    letter_spacing: parseLetterSpacing(styles.letterSpacing, fontSize, defaults.letter_spacing),
    shadows: 'textShadow' in styles ? parseTextShadow(styles.textShadow) : defaults.shadows,
    text_align: readOneOf(styles.textAlign, ['left', 'center', 'right'], defaults.text_align),
    extra_css: collectLeftoverCss(styles),
  })
}

export function v2TextStyleToV1(style: SlotTextStyleV2): SlotTextStylesV1 {
  return {
    fontSize: style.font_size,
    fontFamily: style.font_family_asset_id || 'inherit',
    fontWeight: style.font_weight,
    fontStyle: style.font_style,
    color: style.color,
    lineHeight: style.line_height,
    letterSpacing: style.letter_spacing,
    textShadow: shadowsToCssString(style.shadows),
    ...(style.text_align && { textAlign: style.text_align }),
  }
}

function parseFontWeight(value: unknown, fallback: number): number {
  const keyword = readText(value).trim().toLowerCase()
  if (keyword === 'normal') return 400
  return keyword === 'bold' ? 700 : positiveOr(readNumeric(value), fallback)
}

/** In pixels. */
export function parseLetterSpacing(value: unknown, fontSize: number, fallback: number): number {
  if (isFiniteNumber(value)) return value
  const [, amount, unit] = LETTER_SPACING.exec(readText(value).trim()) ?? []
  return finiteOr(Number(amount) * (unit?.toLowerCase() === 'em' ? fontSize : 1), fallback)
}

export function collectLeftoverCss(styles: SlotTextStylesV1): string | undefined {
  const declarations = Object.entries(styles)
    .filter(([key, value]) => !NEVER_EXTRA_CSS.has(key) && value !== undefined && value !== null)
    .map(([key, value]) => `${cssPropertyName(key)}: ${typeof value === 'number' ? `${value}px` : value};`)
  return declarations.join(' ') || undefined
}

/** Custom properties are case-sensitive. */
function cssPropertyName(key: string): string {
  return key.startsWith('--') ? key : key.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`)
}
