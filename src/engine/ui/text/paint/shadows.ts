/*
 * Turns shadow lists of unknown shape into bounded layers, and those into a CSS `text-shadow`
 * value. The two list readers differ in field names and in what a missing list means, but share
 * the same limits and the same fallback to the fill colour. An undefined result passes through the
 * style step, so that no `textShadow` is set at all.
 */
import { isRecord, type UnknownRecord } from '@engine/base/records'
import { readList, readStrictNumber } from '@engine/content/read'
import { px, safeVisualUIColor } from './css-values'
import { MAX_TEXT_SHADOW_BLUR, MAX_TEXT_SHADOW_OFFSET, MAX_TEXT_SHADOWS } from './limits'

export interface TextShadowLayer {
  offsetX: number
  offsetY: number
  blur: number
  color: string
}

const DEFAULT_DIALOGUE_SHADOW: TextShadowLayer = { offsetX: 1, offsetY: 1, blur: 4, color: '#131313' }

/** Returns undefined without a list: the text then keeps its inherited shadow, which an empty list removes. */
export function textShadowLayers(shadows: unknown, fillColor: string): TextShadowLayer[] | undefined {
  return Array.isArray(shadows) ? shadowRecords(shadows).map((shadow) => shadowLayer(shadow, fillColor)) : undefined
}

export function dialogueShadowLayers(shadows: unknown, fillColor: string): TextShadowLayer[] {
  // Only undefined brings the default. It is copied, so that a caller who changes the layer leaves
  // the constant as it was.
  if (shadows === undefined) return [{ ...DEFAULT_DIALOGUE_SHADOW }]
  // The renamed offsets come after the spread and win: an `offsetX` in dialogue data is
  // overwritten even when `offset_x` is absent.
  return shadowRecords(shadows).map((shadow) =>
    shadowLayer({ ...shadow, offsetX: shadow.offset_x, offsetY: shadow.offset_y }, fillColor),
  )
}

/** "none" for an empty list. */
export function visualUITextShadowCss(layers: readonly TextShadowLayer[]): string {
  // The default layer gives `1px 1px 4px #131313`. CSS paints the first shadow of the list on top,
  // so the order matters.
  const list = layers.map(({ offsetX, offsetY, blur, color }) => `${px(offsetX)} ${px(offsetY)} ${px(blur)} ${color}`)
  return list.join(', ') || 'none'
}

export function textShadowsStyle(layers: readonly TextShadowLayer[] | undefined): { textShadow: string } | undefined {
  return layers && { textShadow: visualUITextShadowCss(layers) }
}

/**
 * An empty record is dropped, as it would otherwise become a shadow made of nothing but fallbacks.
 */
function shadowRecords(shadows: unknown): UnknownRecord[] {
  return readList(shadows)
    .slice(0, MAX_TEXT_SHADOWS)
    .filter(isRecord)
    .filter((shadow) => Object.keys(shadow).length > 0)
}

function shadowLayer(shadow: UnknownRecord, fillColor: string): TextShadowLayer {
  return {
    offsetX: readStrictNumber(shadow.offsetX, 0, -MAX_TEXT_SHADOW_OFFSET, MAX_TEXT_SHADOW_OFFSET),
    offsetY: readStrictNumber(shadow.offsetY, 0, -MAX_TEXT_SHADOW_OFFSET, MAX_TEXT_SHADOW_OFFSET),
    blur: readStrictNumber(shadow.blur, 0, 0, MAX_TEXT_SHADOW_BLUR),
    color: safeVisualUIColor(shadow.color) ?? fillColor,
  }
}
