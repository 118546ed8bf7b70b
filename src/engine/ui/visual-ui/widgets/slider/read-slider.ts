/*
 * Turns the loose props and style of a slider element into one `Slider` record with defaults
 * filled in, so that the drawing code need not read props itself. `readSlider` settles the accent
 * colour and the page's look first, bundles them with the element's data in a `Source`, and passes
 * that to one reader for each part. Picture addresses go through `resolveSafeAssetUrl`, and
 * whether a picture is there decides some of the other defaults. Nothing here keeps state.
 */
import { optionalTrimmed } from '@engine/content/optional-fields'
import { readList, readOneOf, readStrictNumber, readText, readTrimmed } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { type AssetUrlResolver, resolveSafeAssetUrl } from '../../../text/paint/css-values'
import type { TextPaintStyle } from '../../../text/paint/paint-properties'
import { visualUITextPaintStyle } from '../../../text/paint/paint-style'
import { visualUIBindingByKey } from '../bindings'
import { controlAccentColor } from '../controls'

/**
 * The top of the range, which starts at 0. Picture fills use the value directly as a percentage,
 * so another maximum would need changes there too.
 */
export const SLIDER_MAX = 100

/** Lengths are design pixels, and pictures are page addresses. */
export interface Slider {
  /** The player setting that holds the value. Without one, the slider holds it. */
  settingKey?: string
  initialValue: number
  layout: 'right' | 'top-right'
  accentColor: string
  track: SliderTrack
  thumb: SliderThumb
  valueText?: SliderValueText
  arrows?: SliderArrows
}

interface SliderTrack {
  /**
   * Height, radius and colour style the plain bar only; a track picture replaces them.
   */
  height: number
  radius: number
  color: string
  border?: string
  imageUrl?: string
  fillImageUrl?: string
  fillImageMode: 'stretch' | 'mask'
}

interface SliderThumb {
  /** How far it stays from either end of the track. */
  insetPercent: number
  /** Absent for a picture that takes its size from the track. */
  size?: number
  color: string
  shadow?: string
  imageUrl?: string
}

export interface SliderValueText {
  /** Shown in place of the number, spread evenly over the range. */
  labels: readonly string[]
  /**
   * Follows the number only, and is left off when a label is shown.
   */
  suffix: string
  /**
   * Gap and width count only in the `right` layout.
   */
  gap: number
  width: number
  fontFamily: string
  fontSize: number
  paint: TextPaintStyle
}

export interface SliderArrows {
  decrementUrl: string
  incrementUrl: string
  step: number
  width: number
  height: number
  gap: number
}

interface Source {
  props: VisualUIProps
  style: VisualUIStyle
  look: Required<PageLook['slider']>
  resolveAssetUrl: AssetUrlResolver
}

export function readSlider(
  { props = {}, style = {} }: VisualUIElement,
  pageLook: PageLook,
  resolveAssetUrl: AssetUrlResolver,
): Slider {
  const accentColor = controlAccentColor(style)
  // The page's look is spread last, so its thumb colour wins, and the accent colour stands in when
  // the look has none.
  const look = { thumbColor: accentColor, ...pageLook.slider }
  const source = { props, style, look, resolveAssetUrl }
  // A binding of another kind, such as `fullscreen`, is treated as none, and the slider then holds
  // its own value.
  const binding = visualUIBindingByKey(props.bind)
  const layout = readOneOf(props.valuePosition, ['top-right'], 'right')
  return {
    settingKey: binding?.kind === 'number' ? binding.key : undefined,
    initialValue: readStrictNumber(props.value, 60, 0, SLIDER_MAX),
    layout,
    accentColor,
    track: readTrack(source),
    thumb: readThumb(source),
    valueText: props.showValue === false ? undefined : readValueText(source, accentColor),
    arrows: layout === 'right' ? readArrows(source) : undefined,
  }
}

function readTrack({ props, style, look, resolveAssetUrl }: Source): SliderTrack {
  const imageUrl = resolveSafeAssetUrl(props.trackImage, resolveAssetUrl)
  const borderColor = optionalTrimmed(props.trackBorderColor)
  // A plain bar gets a border value in any case, by default `0px solid transparent`. A picture
  // gets one only when a border prop is given: width 2 without a colour makes `2px solid
  // transparent`.
  const hasBorder = !imageUrl || borderColor !== undefined || props.trackBorderWidth !== undefined
  const borderWidth = readStrictNumber(props.trackBorderWidth, 0, 0)
  return {
    height: readStrictNumber(props.trackHeight, 8, 1),
    radius: readStrictNumber(props.trackRadius, 4, 0),
    color: readTrimmed(style.fill, look.trackColor),
    border: hasBorder ? `${borderWidth}px solid ${borderColor ?? 'transparent'}` : undefined,
    imageUrl,
    fillImageUrl: resolveSafeAssetUrl(props.fillImage, resolveAssetUrl),
    fillImageMode: readOneOf(props.fillImageMode, ['mask'], 'stretch'),
  }
}

function readThumb({ props, look, resolveAssetUrl }: Source): SliderThumb {
  const imageUrl = resolveSafeAssetUrl(props.thumbImage, resolveAssetUrl)
  const ringColor = readText(props.thumbRingColor, look.ringColor).trim()
  const ringWidth = readStrictNumber(props.thumbRingWidth, look.ringWidth, 0)
  const shadow = readTrimmed(props.thumbShadow, look.shadow)
  // The ring is a shadow with spread and no blur. It comes first because CSS paints the first
  // shadow on top. Width 2 in `#fff` with the shadow `none` gives `0 0 0 2px #fff`; with neither
  // part the result is undefined.
  const shadows = [ringColor && ringWidth > 0 && `0 0 0 ${ringWidth}px ${ringColor}`, shadow !== 'none' && shadow]
  // The inset limit of 49 leaves the thumb at least 2 percent of the track to travel. A picture
  // without `thumbSize` gets no size, while a drawn thumb falls back to the look's.
  return {
    insetPercent: readStrictNumber(props.thumbInsetPercent, 0, 0, 49),
    size: imageUrl && props.thumbSize === undefined ? undefined : readStrictNumber(props.thumbSize, look.thumbSize, 1),
    color: readTrimmed(props.thumbFill, look.thumbColor),
    shadow: shadows.filter(Boolean).join(', ') || undefined,
    imageUrl,
  }
}

/**
 * Empty labels are dropped before the range is shared out, so `['慢', '', '中', '快']` counts as
 * three. The default font size is 22 * 0.92 = 20.24.
 */
function readValueText({ props, style, resolveAssetUrl }: Source, accentColor: string): SliderValueText {
  return {
    labels: readList(props.valueLabels)
      .map((label) => readText(label))
      .filter(Boolean),
    suffix: readText(props.valueSuffix),
    gap: readStrictNumber(props.valueGap, 20, 0),
    width: readStrictNumber(props.valueWidth, 64, 0),
    fontFamily: readTrimmed(props.valueFontFamily, "Georgia, 'Times New Roman', serif"),
    fontSize: readStrictNumber(style.fontSize, 22) * readStrictNumber(props.valueFontScale, 0.92, 0.1),
    paint: visualUITextPaintStyle(style, resolveAssetUrl, { fallbackColor: accentColor }),
  }
}

function readArrows({ props, resolveAssetUrl }: Source): SliderArrows | undefined {
  const decrementUrl = resolveSafeAssetUrl(props.decrementImage, resolveAssetUrl)
  const incrementUrl = resolveSafeAssetUrl(props.incrementImage, resolveAssetUrl)
  // One picture alone gives no arrows, so both sides appear together or not at all.
  if (!decrementUrl || !incrementUrl) return undefined
  return {
    decrementUrl,
    incrementUrl,
    step: readStrictNumber(props.arrowStep, 1, 0.01),
    width: readStrictNumber(props.arrowWidth, 24, 1),
    height: readStrictNumber(props.arrowHeight, 16, 1),
    gap: readStrictNumber(props.arrowGap, 12, 0),
  }
}
