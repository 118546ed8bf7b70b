/*
 * Converts authored text styling into the slot's text style: font, colour, fill, stroke, shadows
 * and surface CSS. The main function fills gaps with defaults to build a whole style, while the
 * fill, stroke and shadow readers can also be used alone and give undefined or an empty list when
 * there is nothing usable. Lengths are scaled here, so callers pass authored sizes and the scale
 * separately. Weights, angles, line height and percentages are not scaled.
 */
import { isRecord } from '@engine/base/records'
import { readList, readOneOf, readRecord, readStrictNumber, readText } from '@engine/content/read'
import type { SlotTextFillV2, SlotTextShadowV2, SlotTextStrokeV2, SlotTextStyleV2 } from '@engine/types/slot-styles'
import type { VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { safeText, safeVisualUIColor } from '../../text/paint/css-values'
import { backgroundRepeat, fillPosition, gradientStops } from '../../text/paint/fill'
import { MAX_TEXT_TEXTURE_SCALE } from '../../text/paint/limits'
import { textSurfaceExtraCss } from './surfaces'
import { appendCss, finite, nonNegativeFinite, paintColor, positiveFinite, validFontWeight } from './values'

const DEFAULT_TEXT_COLOR = '#e7e7e7'

/** Complete, so that nothing of the slot's text style shows through. */
export function textAppearanceOverride(
  style: VisualUIStyle,
  { lineHeight, textShadows, textStroke }: VisualUIProps,
  surface: unknown,
  scale: number,
): SlotTextStyleV2 {
  // Resolved before the record is built because the gradient stops of the text fill take this
  // colour too.
  const color = safeVisualUIColor(style.color) ?? DEFAULT_TEXT_COLOR
  const decoration =
    style.underline === true
      ? 'text-decoration: underline; --dialogue-text-decoration: underline;'
      : 'text-decoration: none;'
  // The default size is scaled like an authored one: with no font size and a scale of 0.5 the
  // result is 28 * 0.5 = 14. Line height is a ratio to the font size, so scaling it as well would
  // apply the scale twice.
  return {
    font_family_asset_id: readText(style.fontFamily),
    font_size: (nonNegativeFinite(style.fontSize) ?? 28) * scale,
    font_weight: validFontWeight(style.fontWeight) ?? 400,
    font_style: style.italic === true ? 'italic' : 'normal',
    color,
    text_fill: textFillOverride(style.textFill, color),
    line_height: positiveFinite(lineHeight) ?? 1.5,
    letter_spacing: finite(style.letterSpacing, scale) ?? 0,
    text_align: readOneOf(style.textAlign, ['center', 'right'], 'left'),
    shadows: textShadowsOverride(textShadows, scale),
    stroke: textStrokeOverride(textStroke, scale),
    extra_css: appendCss(decoration, textSurfaceExtraCss(surface, scale)),
  }
}

/** Returns undefined for a gradient of fewer than two stops, or an image fill without an image. */
export function textFillOverride(value: unknown, textColor: string): SlotTextFillV2 | undefined {
  const fill = readRecord(value)
  // The text colour is checked again because this function is exported and takes any string. The
  // stops are read before the type is known, but only the two gradient cases use them.
  const stops = gradientStops(fill.stops, safeVisualUIColor(textColor) ?? DEFAULT_TEXT_COLOR)
  switch (fill.type) {
    case 'solid':
      return { type: fill.type }
    case 'linear-gradient':
      // A missing stop list comes through as undefined, so the whole fill is dropped instead of
      // being written without stops.
      return stops && { type: fill.type, angle: readStrictNumber(fill.angle, 180, -360, 360), stops }
    case 'radial-gradient':
      return stops && { type: fill.type, position: fillPosition(fill.position), stops }
    case 'image':
      return imageFill(fill)
    default:
      return undefined
  }
}

function imageFill(fill: VisualUIProps): SlotTextFillV2 | undefined {
  const asset_id = safeText(fill.asset)
  if (!asset_id) return undefined
  // Opacity is written only if the fill has that key, so a fill without it stays distinct from one
  // set to 100. Any scope other than "glyph" is taken as "text".
  return {
    type: 'image',
    asset_id,
    scale: readStrictNumber(fill.scale, 100, 1, MAX_TEXT_TEXTURE_SCALE),
    ...('opacity' in fill && { opacity: readStrictNumber(fill.opacity, 100, 0, 100) }),
    scope: fill.scope === 'glyph' ? 'glyph' : 'text',
    position: fillPosition(fill.position),
    repeat: backgroundRepeat(fill.repeat),
  }
}

export function textStrokeOverride(value: unknown, scale: number): SlotTextStrokeV2 | undefined {
  const stroke = readRecord(value)
  // The width must be above 0, so a stroke of width 0 gives no stroke at all, and its outer stroke
  // goes with it.
  const width = positiveFinite(stroke.width, scale)
  const color = paintColor(stroke.color)
  if (width === undefined || color === undefined) return undefined
  const outer = readRecord(stroke.outer)
  const outerWidth = positiveFinite(outer.width, scale)
  // The outer stroke needs its own positive width but borrows the inner colour when its own is
  // unusable. The `mode` key appears only for "outer"; other values leave it out.
  return {
    width,
    color,
    ...(stroke.mode === 'outer' && { mode: 'outer' }),
    ...(outerWidth !== undefined && { outer: { width: outerWidth, color: paintColor(outer.color) ?? color } }),
  }
}

/** A shadow with any unusable member is dropped. */
export function textShadowsOverride(shadows: unknown, scale: number): SlotTextShadowV2[] {
  return readList(shadows)
    .filter(isRecord)
    .flatMap((shadow) => {
      // Offsets may be negative, but blur may not. At scale 2, offsets of 3 and -1 with a blur of
      // 4 become 6, -2 and 8.
      const offset_x = finite(shadow.offsetX, scale)
      const offset_y = finite(shadow.offsetY, scale)
      const blur = nonNegativeFinite(shadow.blur, scale)
      const color = paintColor(shadow.color)
      // The tests compare with undefined, so an offset or blur of 0 is kept. Returning an empty
      // list makes `flatMap` skip the shadow, while a returned object is added as one entry.
      if (offset_x === undefined || offset_y === undefined || blur === undefined || color === undefined) return []
      return { offset_x, offset_y, blur, color }
    })
}
