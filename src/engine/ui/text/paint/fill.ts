import type { Point } from '@engine/base/coordinates'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import { readList, readOneOf, readRecord, readStrictNumber } from '@engine/content/read'
import type { BackgroundRepeat, SlotTextFillStop, SlotTextFillV2 } from '@engine/types/slot-styles'
import { visualUIImageUrl } from '../../assets/images'
import { type AssetUrlResolver, cssUrl, formatNumber, resolveSafeAssetUrl, safeVisualUIColor } from './css-values'
import { MAX_TEXT_FILL_STOPS, MAX_TEXT_TEXTURE_SCALE } from './limits'
import { type TextPaintStyle, VISUAL_UI_TEXT_TEXTURE_SCOPE_PROPERTY } from './paint-properties'

type SlotImageFill = Extract<SlotTextFillV2, { type: 'image' }>

/** A fill as screens and extensions write it. Only the name of the image differs from the slot form. */
export type VisualUITextFill =
  Exclude<SlotTextFillV2, SlotImageFill> | (Omit<SlotImageFill, 'asset_id'> & { asset: string })

/** The result shares nothing with the slot's record, so an extension may change it. */
export function visualUITextFillFromSlot(fill: SlotTextFillV2 | null | undefined): VisualUITextFill | undefined {
  if (!fill) return undefined
  const copyStops = (stops: SlotTextFillStop[]) => stops.slice(0, MAX_TEXT_FILL_STOPS).map((stop) => ({ ...stop }))
  switch (fill.type) {
    case 'solid':
      return { type: fill.type }
    case 'linear-gradient':
      return { type: fill.type, angle: fill.angle, stops: copyStops(fill.stops) }
    case 'radial-gradient':
      return { type: fill.type, position: { ...fill.position }, stops: copyStops(fill.stops) }
    default:
      return {
        type: 'image',
        asset: fill.asset_id,
        scale: fill.scale,
        position: { ...fill.position },
        repeat: fill.repeat,
        ...(fill.opacity !== undefined && { opacity: fill.opacity }),
        ...(fill.scope !== undefined && { scope: fill.scope }),
      }
  }
}

/** Returns undefined for fewer than two stops. Stops without a position are spread evenly. */
export function gradientStops(value: unknown, color: string): SlotTextFillStop[] | undefined {
  const stops = readList(value).slice(0, MAX_TEXT_FILL_STOPS).filter(isRecord)
  if (stops.length < 2) return undefined
  return stops.map((stop, index) => ({
    color: safeVisualUIColor(stop.color) ?? color,
    position: readStrictNumber(stop.position, (index / (stops.length - 1)) * 100, 0, 100),
  }))
}

/** In percent of the text box. */
export function fillPosition(value: unknown): Point {
  const { x, y } = readRecord(value)
  return { x: readStrictNumber(x, 50, 0, 100), y: readStrictNumber(y, 50, 0, 100) }
}

export function backgroundRepeat(value: unknown): BackgroundRepeat {
  return readOneOf(value, ['repeat', 'repeat-x', 'repeat-y'], 'no-repeat')
}

/** The background of a gradient or image fill of a screen's text; undefined for a solid or unusable one. */
export function advancedFillStyle(
  fill: unknown,
  color: string,
  resolve?: AssetUrlResolver,
): TextPaintStyle | undefined {
  const record = readRecord(fill)
  if (record.type === 'image') return imageFillStyle(record, color, resolve)
  const stops = gradientStops(record.stops, color)
  if (!stops) return undefined
  const list = stops.map((stop) => `${stop.color} ${formatNumber(stop.position)}%`).join(', ')
  if (record.type === 'radial-gradient') {
    return { backgroundImage: `radial-gradient(circle at ${positionCss(record.position)}, ${list})` }
  }
  if (record.type !== 'linear-gradient') return undefined
  const angle = readStrictNumber(record.angle, 180, -360, 360)
  return { backgroundImage: `linear-gradient(${formatNumber(angle)}deg, ${list})` }
}

/** The same for a fill in the slot form. */
export function advancedTextFillStyle(fill: unknown, color: string, resolve?: AssetUrlResolver) {
  const record = readRecord(fill)
  return advancedFillStyle({ ...record, asset: record.asset_id }, color, resolve)
}

function imageFillStyle(fill: UnknownRecord, color: string, resolve?: AssetUrlResolver): TextPaintStyle | undefined {
  const address = resolveSafeAssetUrl(fill.asset, resolve)
  if (!address) return undefined
  return {
    // Typed glyphs get it through a custom property, where a relative address would count from the style sheet's folder.
    backgroundImage: visualUITextImageBackgroundImage(visualUIImageUrl(address), color, fill.opacity),
    backgroundPosition: positionCss(fill.position),
    backgroundRepeat: backgroundRepeat(fill.repeat),
    backgroundSize: `${formatNumber(readStrictNumber(fill.scale, 100, 1, MAX_TEXT_TEXTURE_SCALE))}% auto`,
    [VISUAL_UI_TEXT_TEXTURE_SCOPE_PROPERTY]: fill.scope === 'glyph' ? 'glyph' : 'text',
  }
}

/** A background layer has no opacity of its own, so a veil of the text's colour fades the image. */
function visualUITextImageBackgroundImage(address: string, color: string, opacity: unknown): string {
  const veilPercent = 100 - readStrictNumber(opacity, 100, 0, 100)
  if (veilPercent === 0) return cssUrl(address)
  const veil = `color-mix(in srgb, ${color} ${formatNumber(veilPercent)}%, transparent)`
  return `linear-gradient(${veil}, ${veil}), ${cssUrl(address)}`
}

function positionCss(value: unknown): string {
  const { x, y } = fillPosition(value)
  return `${formatNumber(x)}% ${formatNumber(y)}%`
}
