import { clamp } from '@engine/base/numbers'
import { readText, readTrimmed } from '@engine/content/read'
import {
  TYPEWRITER_FACE_BACKGROUND_IMAGE,
  TYPEWRITER_FACE_BACKGROUND_POSITION,
  TYPEWRITER_FACE_BACKGROUND_REPEAT,
  TYPEWRITER_FACE_BACKGROUND_SIZE,
} from '../paired-backgrounds'
import { type InlineStyle, px } from './css-values'
import {
  isClippedToText,
  type TextPaintStyle,
  VISUAL_UI_TEXT_EFFECT_SHADOW_PROPERTY,
  VISUAL_UI_TEXT_TEXTURE_SCOPE_PROPERTY,
  visualUITextEffectShadow,
  visualUITextSecondStrokeColor,
  visualUITextSecondStrokeWidth,
} from './paint-properties'
import { visualUITextShadowCss } from './shadows'

// One element draws one stroke, and draws its stroke and shadows over a gradient or image. Text that needs more is
// drawn twice: the effects (outline and shadows) beneath, the face (the fill) above.

/** Fewer leave corners in a ring; each one more draws every glyph once more. */
const MIN_RING_SHADOWS = 12
const MAX_RING_SHADOWS = 32

type PairedRevealKind = 'solid' | 'gradient' | 'image-text' | 'image-glyph'

/** Before Chromium 123, which also brought `light-dark`, `paint-order` does nothing to text in a page. */
const strokesLast = globalThis.CSS?.supports?.('color', 'light-dark(red, red)') === false

/** Whether a stroke on the same element would be drawn over the fill. */
export const strokeBuriesFill = (paint: TextPaintStyle) => strokesLast || isClippedToText(paint)

export function needsVisualUITextPaintLayer(paint: TextPaintStyle): boolean {
  if (visualUITextSecondStrokeWidth(paint)) return true
  if (firstStrokeWidth(paint) > 0) return strokeBuriesFill(paint)
  return isClippedToText(paint) && isOtherThan('none', visualUITextEffectShadow(paint))
}

/** Whether each typed glyph must carry its own layers; a fill drawn by the host would not fade in with them. */
export function needsVisualUITextPairedReveal(paint: TextPaintStyle): boolean {
  if (needsVisualUITextPaintLayer(paint)) return true
  const showsBackgroundColor =
    paint.WebkitTextFillColor === 'transparent' && isOtherThan('transparent', paint.backgroundColor)
  return isClippedToText(paint) && (isOtherThan('none', paint.backgroundImage) || showsBackgroundColor)
}

export function visualUITextPairedRevealKind(paint: TextPaintStyle): PairedRevealKind | undefined {
  const image = readTrimmed(paint.backgroundImage).toLowerCase()
  if (!isOtherThan('none', image)) return 'solid'
  if (image.includes('url(')) {
    return paint[VISUAL_UI_TEXT_TEXTURE_SCOPE_PROPERTY] === 'glyph' ? 'image-glyph' : 'image-text'
  }
  return /^(linear|radial)-gradient\(/.test(image) ? 'gradient' : undefined
}

export function visualUITextOutlineLayerStyle(paint: TextPaintStyle): TextPaintStyle {
  const ring = secondOutlineRing(paint)
  const authored = visualUITextEffectShadow(paint) ?? readText(paint.textShadow, 'none')
  const shadow = [ring, authored].filter((list) => isOtherThan('none', list)).join(', ') || 'none'
  return {
    ...paint,
    color: paint.color ?? 'transparent',
    WebkitTextFillColor: 'transparent',
    backgroundColor: 'transparent',
    backgroundImage: 'none',
    backgroundClip: 'border-box',
    WebkitBackgroundClip: 'border-box',
    textDecoration: 'none',
    ...(!ring && {
      WebkitTextStrokeWidth: visualUITextSecondStrokeWidth(paint) ?? paint.WebkitTextStrokeWidth,
      WebkitTextStrokeColor: visualUITextSecondStrokeColor(paint) ?? paint.WebkitTextStrokeColor,
    }),
    // There is no fill to put over the stroke, and with the stroke first the shadows would be drawn over it.
    paintOrder: 'normal',
    textShadow: shadow,
    [VISUAL_UI_TEXT_EFFECT_SHADOW_PROPERTY]: shadow,
    filter: 'none',
  }
}

/** The face keeps the first stroke only when the effects layer is taken up by the second. */
export function visualUITextFaceLayerStyle(paint: TextPaintStyle): TextPaintStyle {
  const keepsStroke = visualUITextSecondStrokeWidth(paint) && !strokeBuriesFill(paint)
  return { ...paint, textShadow: 'none', ...(!keepsStroke && { WebkitTextStrokeWidth: 0 }) }
}

/**
 * A stroke on the face would bury a gradient or image. The effects layer then strokes the first outline, and makes
 * the second from sharp shadows of the glyphs, cast all around.
 */
function secondOutlineRing(paint: TextPaintStyle): string | undefined {
  const radius = Number.parseFloat(visualUITextSecondStrokeWidth(paint) ?? '') / 2
  if (!(strokeBuriesFill(paint) && firstStrokeWidth(paint) > 0 && radius > 0)) return undefined
  const color = visualUITextSecondStrokeColor(paint) ?? 'currentColor'
  const count = clamp(Math.ceil(radius) * 4, MIN_RING_SHADOWS, MAX_RING_SHADOWS)
  const angles = Array.from({ length: count }, (_, index) => (2 * Math.PI * index) / count)
  return visualUITextShadowCss(
    angles.map((angle) => ({ offsetX: radius * Math.cos(angle), offsetY: radius * Math.sin(angle), blur: 0, color })),
  )
}

function firstStrokeWidth(paint: TextPaintStyle): number {
  return Number.parseFloat(String(paint.WebkitTextStrokeWidth))
}

/** Hands both layers' paint to the glyphs that a typewriter pairs. */
export function visualUITextPairedRevealVariables(face: TextPaintStyle, effects: TextPaintStyle): InlineStyle {
  return {
    '--typewriter-paint-face-color': cssPaintValue(face.color, 'currentColor'),
    '--typewriter-paint-face-fill-color': cssPaintValue(face.WebkitTextFillColor, 'currentColor'),
    '--typewriter-paint-face-background-color': cssPaintValue(face.backgroundColor, 'transparent'),
    [TYPEWRITER_FACE_BACKGROUND_IMAGE]: cssPaintValue(face.backgroundImage, 'none'),
    [TYPEWRITER_FACE_BACKGROUND_POSITION]: cssPaintValue(face.backgroundPosition, '0% 0%'),
    [TYPEWRITER_FACE_BACKGROUND_REPEAT]: cssPaintValue(face.backgroundRepeat, 'repeat'),
    [TYPEWRITER_FACE_BACKGROUND_SIZE]: cssPaintValue(face.backgroundSize, 'auto'),
    '--typewriter-paint-face-stroke-width': cssPaintValue(face.WebkitTextStrokeWidth, '0px'),
    '--typewriter-paint-face-stroke-color': cssPaintValue(face.WebkitTextStrokeColor, 'transparent'),
    '--typewriter-paint-face-paint-order': cssPaintValue(face.paintOrder, 'normal'),
    '--typewriter-paint-effect-color': cssPaintValue(effects.color, 'transparent'),
    '--typewriter-paint-effect-fill-color': cssPaintValue(effects.WebkitTextFillColor, 'transparent'),
    '--typewriter-paint-effect-stroke-width': cssPaintValue(effects.WebkitTextStrokeWidth, '0px'),
    '--typewriter-paint-effect-stroke-color': cssPaintValue(effects.WebkitTextStrokeColor, 'transparent'),
    '--typewriter-paint-effect-paint-order': cssPaintValue(effects.paintOrder, 'normal'),
    '--typewriter-paint-effect-shadow': cssPaintValue(effects.textShadow, 'none'),
  }
}

function cssPaintValue(value: string | number | undefined, fallback: string): string {
  return typeof value === 'number' ? px(value) : readTrimmed(value, fallback)
}

function isOtherThan(nothing: string, value: unknown): boolean {
  return readTrimmed(value, nothing) !== nothing
}
