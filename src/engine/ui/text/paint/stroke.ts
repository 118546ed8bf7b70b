/*
 * Turns a stroke record into CSS stroke properties, and into two custom properties when it has a
 * second, outer outline. The stroke is painted before the fill, so the fill covers the half that
 * lies within the glyph.
 */
import { isRecord, type UnknownRecord } from '@engine/base/records'
import { readRecord, readStrictNumber } from '@engine/content/read'
import { px, safeVisualUIColor } from './css-values'
import { MAX_LEGACY_TEXT_STROKE_WIDTH, MAX_OUTER_TEXT_STROKE_WIDTH, MAX_STROKE_WIDTH } from './limits'
import {
  type TextPaintStyle,
  VISUAL_UI_TEXT_SECOND_STROKE_COLOR_PROPERTY,
  VISUAL_UI_TEXT_SECOND_STROKE_WIDTH_PROPERTY,
} from './paint-properties'

/** CSS centres a stroke on the glyph's edge, so one that is to lie outside needs twice its width. */
export function visualUITextStrokeCssWidth({ width, mode }: Readonly<UnknownRecord>): number {
  // The limit applies before the doubling: an outer width of 2 gives 4, while any other mode
  // leaves 2 as it is.
  if (mode === 'outer') return 2 * readStrictNumber(width, 0, 0, MAX_OUTER_TEXT_STROKE_WIDTH)
  return readStrictNumber(width, 0, 0, MAX_LEGACY_TEXT_STROKE_WIDTH)
}

export function visualUITextStrokeStyle(stroke: unknown, fillColor: string): TextPaintStyle | undefined {
  if (!isRecord(stroke)) return undefined
  const width = visualUITextStrokeCssWidth(stroke)
  const color = safeVisualUIColor(stroke.color) ?? fillColor
  const outer = readRecord(stroke.outer)
  // The outer width counts from the first outline's edge and is added on both sides: width 2 with
  // outer 3 gives 2 + 2 * 3 = 8. At 0 neither custom property is written.
  const outerWidth = readStrictNumber(outer.width, 0, 0, MAX_OUTER_TEXT_STROKE_WIDTH)
  return {
    WebkitTextStrokeWidth: width,
    WebkitTextStrokeColor: color,
    paintOrder: 'stroke fill',
    ...(outerWidth > 0 && {
      [VISUAL_UI_TEXT_SECOND_STROKE_WIDTH_PROPERTY]: px(Math.min(width + 2 * outerWidth, MAX_STROKE_WIDTH)),
      [VISUAL_UI_TEXT_SECOND_STROKE_COLOR_PROPERTY]: safeVisualUIColor(outer.color) ?? color,
    }),
  }
}
