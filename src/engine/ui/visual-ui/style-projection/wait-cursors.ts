/*
 * Reads the look and placement of the cursor shown while the dialogue waits, from two kinds of
 * source. Loose cursor settings become partial overrides that hold just the usable fields, or null
 * when there are none. A cursor drawn as a layer gives a complete layout from its rectangle, and
 * its appearance is first rewritten as loose settings and then read by the same path. Both the
 * normal and the automatic cursor share one reader for their common fields.
 */
import { isRecord } from '@engine/base/records'
import { anyText, optionalBoolean } from '@engine/content/optional-fields'
import { readOneOf, readRecord } from '@engine/content/read'
import {
  type AutoWaitCursorAppearance,
  WAIT_CURSOR_ANIMATIONS,
  WAIT_CURSOR_SHAPES,
  type WaitCursorAppearance,
  type WaitCursorLayout,
} from '@engine/types/slot-styles'
import { DIALOGUE_ANCHORS, type VisualUIElement, type VisualUIProps } from '@engine/types/visual-ui'
import { px, safeVisualUIColor } from '../../text/paint/css-values'
import { pixelPair } from './geometry'
import { textFillOverride, textShadowsOverride, textStrokeOverride } from './text-paint'
import { finite, nonBlankText, nonNegativeFinite, positiveFinite, validFontWeight, writtenFields } from './values'

export function waitCursorLayoutOverride(cursor: VisualUIProps, scale: number): Partial<WaitCursorLayout> | null {
  // Unknown placements and anchors become undefined and so drop out, which keeps an unusable value
  // from replacing the slot's own.
  return writtenFields({
    visible: optionalBoolean(cursor.visible),
    placement: readOneOf(cursor.placement, ['anchored', 'text-end'], undefined),
    position: readOneOf(cursor.position, DIALOGUE_ANCHORS, undefined),
    offset: pixelPair(cursor.offsetX, cursor.offsetY, scale),
    text_end_offset: pixelPair(cursor.textEndOffsetX, cursor.textEndOffsetY, scale),
  })
}

export function waitCursorAppearanceOverride(
  cursor: VisualUIProps,
  scale: number,
): Partial<WaitCursorAppearance> | null {
  return writtenFields({ ...cursorLook(cursor, scale), text_end_size: nonNegativeFinite(cursor.textEndSize, scale) })
}

export function autoWaitCursorAppearanceOverride(cursor: unknown, scale: number): AutoWaitCursorAppearance | null {
  // Something that is not a record gives null before any field is read.
  if (!isRecord(cursor)) return null
  const look = cursorLook(cursor, scale)
  // The fill falls back to the cursor's primary colour, or to white when that is missing. Shadows
  // need a real array: an empty one is passed on as an empty list, whereas a missing one is left
  // undefined.
  return writtenFields({
    ...look,
    visible: optionalBoolean(cursor.visible),
    text: nonBlankText(cursor.text),
    font_weight: validFontWeight(cursor.fontWeight),
    letter_spacing: finite(cursor.letterSpacing, scale),
    glow_blur: nonNegativeFinite(cursor.glowBlur, scale),
    text_fill: textFillOverride(cursor.textFill, look.primary_color ?? '#ffffff'),
    stroke: textStrokeOverride(cursor.textStroke, scale),
    shadows: Array.isArray(cursor.textShadows) ? textShadowsOverride(cursor.textShadows, scale) : undefined,
  })
}

function cursorLook(cursor: VisualUIProps, scale: number): Partial<WaitCursorAppearance> {
  // The duration is in milliseconds, so it is not scaled, and 0 counts as unusable. The size may
  // be 0.
  return {
    source: readOneOf(cursor.source, ['legacy', 'builtin', 'image'], undefined),
    icon_asset_id: anyText(cursor.imageAsset),
    size: nonNegativeFinite(cursor.size, scale),
    animation: readOneOf(cursor.animation, WAIT_CURSOR_ANIMATIONS, undefined),
    shape: readOneOf(cursor.shape, WAIT_CURSOR_SHAPES, undefined),
    duration_ms: positiveFinite(cursor.durationMs),
    primary_color: safeVisualUIColor(cursor.color),
    accent_color: safeVisualUIColor(cursor.accentColor),
  }
}

export function followsText(layer: VisualUIElement): boolean {
  return layer.props?.placement === 'text-end'
}

/** Without a frame to measure from, the layer's own rectangle places the cursor. */
export function waitCursorLayerLayout(
  layer: VisualUIElement,
  frame: VisualUIElement | undefined,
  scale: number,
): WaitCursorLayout {
  const { textEndOffsetX, textEndOffsetY } = readRecord(layer.props)
  // With no frame the layer is measured against itself, so both offsets come out as 0.
  const origin = (frame ?? layer).rect
  // Offsets run from the frame's top left corner, which is why the anchor is fixed. A layer at x
  // 620 in a frame at x 100, at scale 0.5, gets (620 - 100) * 0.5 = 260 pixels.
  return {
    visible: !layer.hidden,
    placement: followsText(layer) ? 'text-end' : 'anchored',
    position: 'top-left',
    offset: [px((layer.rect.x - origin.x) * scale), px((layer.rect.y - origin.y) * scale)],
    text_end_offset: [px(finite(textEndOffsetX, scale) ?? 0), px(finite(textEndOffsetY, scale) ?? 0)],
  }
}

export function waitCursorLayerAppearance({ rect, style, props }: VisualUIElement, scale: number) {
  // The cursor has a single size, so the shorter side is used to stay within the rectangle: 40 by
  // 24 gives 24.
  const size = Math.min(rect.w, rect.h)
  const textEndSize = finite(props?.textEndSize) ?? size
  // The named values follow the spread, so the rectangle and the style win over `size` and `color`
  // in the props. Sizes are still unscaled at this point, because the called function applies the
  // scale; scaling here would do it twice.
  return waitCursorAppearanceOverride({ ...props, size, textEndSize, color: style?.color }, scale)
}
