import { readTrimmed } from '@engine/content/read'
import type { InlineStyle } from './css-values'

/** Inline CSS plus the private properties below. Those are custom properties, so it can be spread into any style. */
export type TextPaintStyle = InlineStyle

export const VISUAL_UI_TEXT_TEXTURE_SCOPE_PROPERTY = '--visual-ui-text-texture-scope'
export const VISUAL_UI_TEXT_EFFECT_SHADOW_PROPERTY = '--visual-ui-text-effect-shadow'
export const VISUAL_UI_TEXT_SECOND_STROKE_WIDTH_PROPERTY = '--visual-ui-text-second-stroke-width'
export const VISUAL_UI_TEXT_SECOND_STROKE_COLOR_PROPERTY = '--visual-ui-text-second-stroke-color'

export function visualUITextEffectShadow(paint: TextPaintStyle): string | undefined {
  return readTrimmed(paint[VISUAL_UI_TEXT_EFFECT_SHADOW_PROPERTY]) || undefined
}

export function visualUITextSecondStrokeWidth(paint: TextPaintStyle): string | undefined {
  return readTrimmed(paint[VISUAL_UI_TEXT_SECOND_STROKE_WIDTH_PROPERTY]) || undefined
}

export function visualUITextSecondStrokeColor(paint: TextPaintStyle): string | undefined {
  return readTrimmed(paint[VISUAL_UI_TEXT_SECOND_STROKE_COLOR_PROPERTY]) || undefined
}

/** Whether the glyphs show a background (a gradient or an image) instead of a colour. */
export function isClippedToText(paint: TextPaintStyle): boolean {
  return paint.backgroundClip === 'text' || paint.WebkitBackgroundClip === 'text'
}
