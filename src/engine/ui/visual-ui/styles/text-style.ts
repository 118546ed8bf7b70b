import { isRecord, ownValue } from '@engine/base/records'
import { readNumeric, readRecord, readTrimmed } from '@engine/content/read'
import type { VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import type { AssetUrlResolver } from '../../text/paint/css-values'
import type { TextPaintStyle } from '../../text/paint/paint-properties'
import { type VisualUITextPaintSource, visualUITextPaintStyle } from '../../text/paint/paint-style'
import { resolveVisualUIFontFamily } from './element-style'

export const DEFAULT_VISUAL_UI_TEXT_COLOR = '#f5f5f0'

/** Marks the face of a painted text for authors' CSS. */
export const TEXT_PAINT_CONTENT_PROPS = { 'data-visual-ui-text-paint': '' } as const

const DEFAULT_FONT_SIZE_PX = 24
const DEFAULT_FONT_WEIGHT = 400

/** The typography of an element's style. Its colour and effects are the paint, `visualUITextPaintStyle`. */
export function textStyles(style: VisualUIStyle = {}): CSSProperties {
  return {
    fontFamily: resolveVisualUIFontFamily(style),
    fontSize: readNumeric(style.fontSize) ?? DEFAULT_FONT_SIZE_PX,
    fontWeight: readNumeric(style.fontWeight) ?? (readTrimmed(style.fontWeight) || DEFAULT_FONT_WEIGHT),
    letterSpacing: readNumeric(style.letterSpacing) ?? 0,
    fontStyle: style.italic ? 'italic' : undefined,
    textDecoration: style.underline ? 'underline' : undefined,
  }
}

/** The paint fields that the author gave one of a widget's own texts, such as "title" or "pager". */
export function visualUIRoleTextAppearance(
  props: VisualUIProps | undefined,
  role: string,
): VisualUITextPaintSource | undefined {
  const appearance = ownValue(readRecord(props?.textAppearances), role)
  return isRecord(appearance) ? appearance : undefined
}

export function visualUIRoleTextPaintStyle(
  props: VisualUIProps | undefined,
  role: string,
  fallbackColor: string,
  resolveAssetUrl?: AssetUrlResolver,
): TextPaintStyle {
  return visualUITextPaintStyle(visualUIRoleTextAppearance(props, role), resolveAssetUrl, { fallbackColor })
}
