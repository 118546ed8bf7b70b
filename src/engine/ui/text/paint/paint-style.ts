import { type AssetUrlResolver, safeVisualUIColor } from './css-values'
import { advancedFillStyle, advancedTextFillStyle } from './fill'
import {
  type TextPaintStyle,
  VISUAL_UI_TEXT_EFFECT_SHADOW_PROPERTY,
  visualUITextSecondStrokeWidth,
} from './paint-properties'
import { dialogueShadowLayers, textShadowLayers, textShadowsStyle, visualUITextShadowCss } from './shadows'
import { visualUITextStrokeStyle } from './stroke'

const DEFAULT_FALLBACK_COLOR = '#ffffff'

/** The paint fields of an element's style, as authored. */
export type VisualUITextPaintSource = Partial<Record<'color' | 'textFill' | 'textStroke' | 'textShadows', unknown>>
/** The paint fields of a slot's text style. */
type DialogueTextPaintSource = Partial<Record<'color' | 'text_fill' | 'stroke' | 'shadows', unknown>>

export function visualUITextPaintStyle(
  source: VisualUITextPaintSource | null | undefined,
  resolveAssetUrl?: AssetUrlResolver,
  options: { fallbackColor?: string } = {},
): TextPaintStyle {
  const color = fillColor(source?.color, options.fallbackColor)
  const plain: TextPaintStyle = {
    color,
    ...visualUITextStrokeStyle(source?.textStroke, color),
    ...textShadowsStyle(textShadowLayers(source?.textShadows, color)),
  }
  const fill = advancedFillStyle(source?.textFill, color, resolveAssetUrl)
  return fill ? { ...plain, ...fill, ...clippedToText(color), ...effectShadow(plain.textShadow) } : plain
}

/** Text drawn by one element gets no shadows here: the dialogue box's own style sheet gives it those. */
export function dialogueTextFillStyle(
  source: DialogueTextPaintSource | null | undefined,
  resolveAssetUrl?: AssetUrlResolver,
  fallbackColor?: string,
): TextPaintStyle {
  const color = fillColor(source?.color, fallbackColor)
  const plain: TextPaintStyle = { color, ...visualUITextStrokeStyle(source?.stroke, color) }
  const fill = advancedTextFillStyle(source?.text_fill, color, resolveAssetUrl)
  const shadow = effectShadow(visualUITextShadowCss(dialogueShadowLayers(source?.shadows, color)))
  if (fill) return { ...plain, ...fill, ...clippedToText(color), ...shadow }
  // A second outline makes layers, and layers inherit no shadow.
  return visualUITextSecondStrokeWidth(plain) ? { ...plain, ...shadow } : plain
}

function fillColor(color: unknown, fallback: unknown): string {
  return safeVisualUIColor(color) ?? safeVisualUIColor(fallback) ?? DEFAULT_FALLBACK_COLOR
}

/** A text shadow would be drawn over such a fill, so it moves to the effects layer. */
function clippedToText(color: string): TextPaintStyle {
  return {
    WebkitTextFillColor: 'transparent',
    backgroundColor: color,
    backgroundClip: 'text',
    WebkitBackgroundClip: 'text',
    textShadow: 'none',
  }
}

function effectShadow(shadow: string | undefined): TextPaintStyle {
  return shadow ? { [VISUAL_UI_TEXT_EFFECT_SHADOW_PROPERTY]: shadow } : {}
}
