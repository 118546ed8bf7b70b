/*
 * Translates a text's paint between the style's own form and the one extensions read and write. A
 * hook receives a snapshot, and its answer comes back as an unknown value that is read field by
 * field, with colours checked and stroke widths held to limits. What remains is laid over a copy
 * of the style. When nothing changes, the same object is returned, and the callers' comparisons
 * depend on that.
 */
import { dropAbsent, isRecord } from '@engine/base/records'
import { readRecord, readStrictNumber } from '@engine/content/read'
import type {
  DialogueBoxV2Config,
  SlotTextShadowV2,
  SlotTextStrokeV2,
  SlotTextStyleV2,
} from '@engine/types/slot-styles'
import { safeVisualUIColor } from '@engine/ui/text/paint/css-values'
import { type VisualUITextFill, visualUITextFillFromSlot } from '@engine/ui/text/paint/fill'
import {
  MAX_LEGACY_TEXT_STROKE_WIDTH,
  MAX_OUTER_TEXT_STROKE_WIDTH,
  MAX_TEXT_SHADOWS,
} from '@engine/ui/text/paint/limits'
import { type TextShadowLayer, textShadowLayers } from '@engine/ui/text/paint/shadows'
import { textFillOverride } from '@engine/ui/visual-ui/style-projection/text-paint'

/** A text's paint as screens and extensions write it. Lengths are final pixels. */
interface TextAppearance {
  color: string
  textFill?: VisualUITextFill
  textStroke?: SlotTextStrokeV2
  textShadows: TextShadowLayer[]
}

/** Null removes a fill or a stroke. */
interface TextAppearancePatch extends Partial<Pick<TextAppearance, 'color' | 'textShadows'>> {
  textFill?: VisualUITextFill | null
  textStroke?: SlotTextStrokeV2 | null
}

export type DialogueTextAppearance = Record<'text' | 'name', TextAppearance>
export type DialogueTextAppearanceUpdate = Partial<Record<'text' | 'name', TextAppearancePatch>>

/** Shares nothing with the style, so a hook may change it. */
export function dialogueTextAppearanceSnapshot({ appearance }: DialogueBoxV2Config): DialogueTextAppearance {
  return {
    text: visualUITextAppearanceFromStyle(appearance.text),
    name: visualUITextAppearanceFromStyle(appearance.name_card.text),
  }
}

function visualUITextAppearanceFromStyle(style: SlotTextStyleV2): TextAppearance {
  // A text without a fill or a stroke has no such member in the snapshot. Shadows beyond
  // MAX_TEXT_SHADOWS are not shown to the hook.
  return dropAbsent({
    color: style.color,
    textFill: visualUITextFillFromSlot(style.text_fill),
    textStroke: style.stroke,
    textShadows: style.shadows
      .slice(0, MAX_TEXT_SHADOWS)
      .map(({ offset_x, offset_y, blur, color }) => ({ offsetX: offset_x, offsetY: offset_y, blur, color })),
  })
}

/** The update is an extension's answer and may be anything. The style itself when nothing changes. */
export function applyDialogueTextAppearanceUpdate(style: DialogueBoxV2Config, update: unknown): DialogueBoxV2Config {
  const { appearance } = style
  const patches = readRecord(update)
  const text = applyTextAppearancePatch(appearance.text, patches.text)
  const name = applyTextAppearancePatch(appearance.name_card.text, patches.name)
  // Comparing by identity is enough, because applyTextAppearancePatch returns its input when a
  // patch has no effect.
  if (text === appearance.text && name === appearance.name_card.text) return style
  // Only the objects on the way to the two texts are copied. The incoming style must not be
  // written to, since it may be the result a style hook's entry remembers for the next request.
  return { ...style, appearance: { ...appearance, text, name_card: { ...appearance.name_card, text: name } } }
}

export function applyTextAppearancePatch(style: SlotTextStyleV2, patch: unknown): SlotTextStyleV2 {
  const { color: wantedColor, textFill, textStroke, textShadows } = readRecord(patch)
  // A missing or unsafe colour falls back to the present one, and so does not count as a change.
  const color = safeVisualUIColor(wantedColor) ?? style.color
  // A record replaces the value, and null removes one that exists. Null where there is nothing to
  // remove, a string or undefined leaves the style as it is.
  const replaces = (value: unknown, current: unknown) => isRecord(value) || (value === null && current !== undefined)
  // A removed fill or stroke stays as a key holding undefined, which is what overrides the old
  // value in the spread below. A new fill is given the colour after the patch, not the one before
  // it. An empty list of shadows is a change too and clears them.
  const changes: Partial<SlotTextStyleV2> = {
    ...(color !== style.color && { color }),
    ...(replaces(textFill, style.text_fill) && { text_fill: textFillOverride(textFill, color) }),
    ...(replaces(textStroke, style.stroke) && { stroke: textStrokeFromVisualUI(textStroke) }),
    ...(Array.isArray(textShadows) && { shadows: textShadowsFromVisualUI(textShadows) }),
  }
  return Object.keys(changes).length > 0 ? { ...style, ...changes } : style
}

/**
 * Null arrives here as well and reads as a stroke of width 0, so the result is undefined and the
 * stroke is removed. A record without a usable width or a safe colour ends the same way.
 */
function textStrokeFromVisualUI(value: unknown): SlotTextStrokeV2 | undefined {
  const stroke = readRecord(value)
  const isOuter = stroke.mode === 'outer'
  const width = readStrictNumber(
    stroke.width,
    0,
    0,
    isOuter ? MAX_OUTER_TEXT_STROKE_WIDTH : MAX_LEGACY_TEXT_STROKE_WIDTH,
  )
  const color = safeVisualUIColor(stroke.color)
  if (width === 0 || !color) return undefined
  const outer = readRecord(stroke.outer)
  // The second, outer stroke is left out at width 0 and takes the main stroke's colour when its
  // own is missing or unsafe.
  const outerWidth = readStrictNumber(outer.width, 0, 0, MAX_OUTER_TEXT_STROKE_WIDTH)
  return {
    width,
    color,
    ...(isOuter && { mode: 'outer' }),
    ...(outerWidth > 0 && { outer: { width: outerWidth, color: safeVisualUIColor(outer.color) ?? color } }),
  }
}

/** A shadow without a safe colour is dropped. */
function textShadowsFromVisualUI(shadows: readonly unknown[]): SlotTextShadowV2[] {
  // If no shadow is usable the result is an empty list, so the style's shadows are replaced by
  // none and not kept.
  return (textShadowLayers(shadows, '') ?? [])
    .filter(({ color }) => color)
    .map(({ offsetX, offsetY, blur, color }) => ({ offset_x: offsetX, offset_y: offsetY, blur, color }))
}
