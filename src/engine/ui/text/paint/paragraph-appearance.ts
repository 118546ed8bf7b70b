/*
 * Takes the fill, stroke and shadow fields out of an element's style and its `readStyle` prop,
 * scales their lengths, and later turns them into a paint style. Resolving keeps the two sets
 * apart, so one result can serve rows both before and after they are read. The style step lays the
 * read set over the base when the caller asks for it, then adds the caller's colour.
 */
import { finiteOr, positiveOr } from '@engine/base/numbers'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { AssetUrlResolver } from './css-values'
import { MAX_TEXT_SHADOWS } from './limits'
import type { TextPaintStyle } from './paint-properties'
import { type VisualUITextPaintSource, visualUITextPaintStyle } from './paint-style'

type ParagraphPaintFields = Omit<VisualUITextPaintSource, 'color'>

/** Lengths are scaled. A field of `read` that is present but empty takes the base's away from read rows. */
export interface ParagraphTextAppearance {
  base: ParagraphPaintFields
  read: ParagraphPaintFields
}

export function resolveVisualUIParagraphTextAppearance(
  element: Pick<VisualUIElement, 'style' | 'props'>,
  lengthScale = 1,
): ParagraphTextAppearance | undefined {
  const scale = positiveOr(lengthScale, 1)
  const props = readRecord(element.props)
  const base = paintFields(readRecord(element.style), scale)
  // `in` asks whether the key is there, not whether its value is usable. A style whose
  // `textShadows` is no list still leaves the key, with undefined, and so keeps the prop from
  // stepping in.
  if (!('textShadows' in base) && Object.hasOwn(props, 'textShadows')) {
    base.textShadows = scaledTextShadows(props.textShadows, scale)
  }
  const read = paintFields(readRecord(props.readStyle), scale)
  // Keys are counted, not values: a read set of `{ textStroke: undefined }` is a real override and
  // must not be taken for no appearance.
  return Object.keys({ ...base, ...read }).length > 0 ? { base, read } : undefined
}

export function visualUIParagraphTextAppearanceStyle(
  appearance: ParagraphTextAppearance | undefined,
  options: { color: string; applyReadOverride?: boolean; resolveAssetUrl?: AssetUrlResolver },
): TextPaintStyle {
  // A read field replaces the base's as a whole, without merging. Base `{ textStroke: { width: 2 }
  // }` under read `{ textStroke: undefined }` ends with no stroke.
  const fields = { ...appearance?.base, ...(options.applyReadOverride && appearance?.read) }
  return visualUITextPaintStyle({ ...fields, color: options.color }, options.resolveAssetUrl)
}

function scaledTextStroke(stroke: unknown, scale: number): UnknownRecord | undefined {
  if (!isRecord(stroke)) return undefined
  return {
    ...scaledWithColor(stroke, ['width'], scale),
    ...(stroke.mode === 'outer' && { mode: 'outer' }),
    ...(isRecord(stroke.outer) && { outer: scaledWithColor(stroke.outer, ['width'], scale) }),
  }
}

function scaledTextShadows(shadows: unknown, scale: number): UnknownRecord[] | undefined {
  if (!Array.isArray(shadows)) return undefined
  // The cut comes before the filter, so entries that are no records use up places too.
  return shadows
    .slice(0, MAX_TEXT_SHADOWS)
    .filter(isRecord)
    .map((shadow) => scaledWithColor(shadow, ['offsetX', 'offsetY', 'blur'], scale))
}

function paintFields(source: Readonly<UnknownRecord>, scale: number): ParagraphPaintFields {
  return {
    ...(Object.hasOwn(source, 'textFill') && { textFill: source.textFill }),
    ...(Object.hasOwn(source, 'textStroke') && { textStroke: scaledTextStroke(source.textStroke, scale) }),
    ...(Object.hasOwn(source, 'textShadows') && { textShadows: scaledTextShadows(source.textShadows, scale) }),
  }
}

/** An absent length stays absent, so that the paint applies its own default. */
function scaledWithColor(source: UnknownRecord, lengths: readonly string[], scale: number): UnknownRecord {
  const scaled: UnknownRecord = typeof source.color === 'string' ? { color: source.color } : {}
  for (const key of lengths) {
    // At scale 1.5, `{ offsetX: 2 }` becomes `{ offsetX: 3 }` and gets no `blur` key.
    if (source[key] !== undefined) scaled[key] = finiteOr(source[key], 0) * scale
  }
  return scaled
}
