/*
 * Prepares the box behind paragraph text in two stages. The first reads an element's raw style and
 * props into a surface with all fields filled and lengths scaled; the second turns that surface
 * into CSS and resolves the image's URL. Scaling belongs to the first stage, so the second must
 * not be given a scale again. The readers for gradient, frame and shadows are exported and work on
 * raw values without a whole surface.
 */
import { scaleCssPixelLengths } from '@engine/base/css-lengths'
import { positiveOr } from '@engine/base/numbers'
import { readList, readLooseNumber, readNumeric, readRecord, readText } from '@engine/content/read'
import type { BackgroundRepeat, SlotPadding } from '@engine/types/slot-styles'
import type { DialogueAnchor, VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import { type AssetUrlResolver, formatNumber, px, safeCssValue } from '../../text/paint/css-values'
import { type TextShadowLayer, visualUITextShadowCss } from '../../text/paint/shadows'
import { type ImageFit, resolveVisualUIBackgroundImageSpec, visualUIBackgroundImageStyle } from './element-style'

/**
 * In unscaled pixels: an authored 300 at scale 0.5 is capped to 256 and becomes 128.
 */
const MAX_BACKDROP_BLUR = 256

interface LinearGradient {
  enabled: boolean
  /** Degrees. */
  angle: number
  startColor: string
  endColor: string
}

/** CSS values; "" is one that is not set. */
type FrameDecoration = Record<`border${'Top' | 'Right' | 'Bottom' | 'Left' | 'Radius'}` | 'boxShadow', string>

/** What lies behind the text of paragraph mode. Lengths are scaled. */
export interface ParagraphSurface {
  fill: string
  textPadding: SlotPadding
  backgroundImage: string
  backgroundImageFit: ImageFit
  backgroundImagePosition: DialogueAnchor
  backgroundImageRepeat: BackgroundRepeat
  /**
   * Kept even when it is disabled or an image is set; the choice between them falls when the CSS
   * is made.
   */
  linearGradient: LinearGradient
  frameDecoration: FrameDecoration
  textShadows: TextShadowLayer[]
  borderColor: string
  /**
   * Width, colour and radius here are the uniform border, used for what the frame decoration
   * leaves unset.
   */
  borderWidth: number
  borderRadius: number
  backdropBlur: number
}

export function resolveVisualUIParagraphSurface(
  element: Pick<VisualUIElement, 'style' | 'props'>,
  lengthScale = 1,
): ParagraphSurface {
  const scale = positiveOr(lengthScale, 1)
  // An unreadable length counts as 0 and a negative one is raised to 0, before scaling. Of the
  // lengths read here, the backdrop blur alone passes a maximum.
  const length = (value: unknown, max?: number) => readLooseNumber(value, 0, 0, max) * scale
  const style = readRecord(element.style)
  const props = readRecord(element.props)
  const { top, right, bottom, left } = readRecord(props.textPadding)
  const background = resolveVisualUIBackgroundImageSpec(props)
  return {
    fill: readText(style.fill, 'transparent'),
    textPadding: { top: length(top), right: length(right), bottom: length(bottom), left: length(left) },
    backgroundImage: background.image,
    backgroundImageFit: background.fit,
    backgroundImagePosition: background.position,
    backgroundImageRepeat: background.repeat,
    linearGradient: resolveLinearGradient(props.linearGradient, 'transparent'),
    frameDecoration: resolveFrameDecoration(props.frameDecoration, scale),
    textShadows: resolveSurfaceShadows(props.textShadows, scale),
    borderColor: readText(style.borderColor, 'transparent'),
    borderWidth: length(style.borderWidth),
    borderRadius: length(style.radius),
    backdropBlur: length(style.backdropBlur, MAX_BACKDROP_BLUR),
  }
}

export function visualUIParagraphSurfaceStyle(
  surface: ParagraphSurface,
  resolveAssetUrl?: AssetUrlResolver,
  { applyBackdropFilter = true } = {},
): CSSProperties {
  const { textPadding, linearGradient, frameDecoration, backdropBlur } = surface
  const { top, right, bottom, left } = textPadding
  const { angle, startColor, endColor } = linearGradient
  // Built even if unused; an image or a disabled gradient discards it below.
  const gradient = `linear-gradient(${formatNumber(angle)}deg, ${startColor}, ${endColor})`
  const image = visualUIBackgroundImageStyle(
    {
      image: surface.backgroundImage,
      fit: surface.backgroundImageFit,
      position: surface.backgroundImagePosition,
      repeat: surface.backgroundImageRepeat,
    },
    resolveAssetUrl,
  )
  // A decorated side replaces this whole shorthand, not single parts of it. With a width of 2 and
  // a borderTop of "1px dashed red", the top is dashed and the other three sides stay 2px solid.
  const border = `${px(surface.borderWidth)} solid ${surface.borderColor}`
  // No blur means no declaration. Even blur(0px) would be a filter to CSS and give the element its
  // own stacking context.
  const blur = applyBackdropFilter && backdropBlur > 0 ? `blur(${px(backdropBlur)})` : undefined
  return {
    padding: [top, right, bottom, left].map(px).join(' '),
    backgroundColor: surface.fill,
    ...(image ?? { backgroundImage: linearGradient.enabled ? gradient : 'none', backgroundRepeat: 'no-repeat' }),
    borderTop: frameDecoration.borderTop || border,
    borderRight: frameDecoration.borderRight || border,
    borderBottom: frameDecoration.borderBottom || border,
    borderLeft: frameDecoration.borderLeft || border,
    borderRadius: frameDecoration.borderRadius || px(surface.borderRadius),
    boxShadow: frameDecoration.boxShadow || undefined,
    backdropFilter: blur,
    WebkitBackdropFilter: blur,
    textShadow: visualUITextShadowCss(surface.textShadows),
  }
}

export function resolveLinearGradient(value: unknown, color: string): LinearGradient {
  // Just the boolean true enables the gradient. Each missing colour takes the fallback by itself,
  // so with "transparent" an enabled gradient without colours lets the fill show through.
  const { enabled, angle, startColor, endColor } = readRecord(value)
  return {
    enabled: enabled === true,
    angle: readLooseNumber(angle, 180),
    startColor: readText(startColor, color),
    endColor: readText(endColor, color),
  }
}

export function resolveFrameDecoration(value: unknown, scale = 1): FrameDecoration {
  const record = readRecord(value)
  // The check comes before the scaling. A value such as "none; top: 0", which would end the
  // declaration and start another, becomes "", and the CSS stage reads that as unset.
  const read = (key: keyof FrameDecoration) => scaleCssPixelLengths(safeCssValue(record[key]), scale)
  return {
    borderTop: read('borderTop'),
    borderRight: read('borderRight'),
    borderBottom: read('borderBottom'),
    borderLeft: read('borderLeft'),
    borderRadius: read('borderRadius'),
    boxShadow: read('boxShadow'),
  }
}

/** An entry with an unusable length is dropped. */
export function resolveSurfaceShadows(shadows: unknown, scale = 1): TextShadowLayer[] {
  // The empty list stands for a dropped entry, because flatMap flattens it to nothing while the
  // other shadows keep their order.
  return readList(shadows).flatMap((shadow) => surfaceShadow(shadow, scale) ?? [])
}

function surfaceShadow(value: unknown, scale: number): TextShadowLayer | undefined {
  const shadow = readRecord(value)
  const [x, y, blur] = [shadow.offsetX, shadow.offsetY, shadow.blur].map(readNumeric)
  // All three lengths are required. An entry with just two offsets is dropped, not given a blur of
  // 0.
  if (x === undefined || y === undefined || blur === undefined) return undefined
  // A missing colour gets the translucent black, but one that is authored as blank becomes
  // transparent.
  const color = readText(shadow.color, 'rgba(0, 0, 0, 0.55)').trim() || 'transparent'
  // CSS allows no negative blur, and one bad layer would invalidate the whole text-shadow
  // declaration.
  return { offsetX: x * scale, offsetY: y * scale, blur: Math.max(0, blur) * scale, color }
}
