// What the form controls have in common.
import { isFiniteNumber } from '@engine/base/numbers'
import { readList, readStrictNumber, readTrimmed } from '@engine/content/read'
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import type { ComponentProps, CSSProperties } from 'react'
import { type AssetUrlResolver, resolveSafeAssetUrl } from '../../text/paint/css-values'
import type { TextPaintStyle } from '../../text/paint/paint-properties'
import { type VisualUITextPaintSource, visualUITextPaintStyle } from '../../text/paint/paint-style'
import { VisualUITextPaintLayer } from '../../text/paint/text-paint-layer'
import { DEFAULT_VISUAL_UI_TEXT_COLOR, TEXT_PAINT_CONTENT_PROPS, textStyles } from '../styles/text-style'

const DEFAULT_CONTROL_ACCENT_COLOR = '#e8a33d'
export const CONTROL_FONT_SIZE_PX = 22
export const CONTROL_RADIUS_PX = 6
export const DEFAULT_FIELD_FILL = 'rgba(16,20,32,0.72)'

const ONE_LINE: CSSProperties = {
  display: 'block',
  minWidth: 0,
  // Outlines and shadows reach beyond the line's box, and `hidden` would cut them off.
  overflow: 'clip',
  overflowClipMargin: '0.75em',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  userSelect: 'none',
}

export function controlAccentColor(style: VisualUIStyle): string {
  return readTrimmed(style.borderColor, DEFAULT_CONTROL_ACCENT_COLOR)
}

export function controlTypography(style: VisualUIStyle, defaultLetterSpacing = 1): CSSProperties {
  return {
    ...textStyles(style),
    fontSize: readStrictNumber(style.fontSize, CONTROL_FONT_SIZE_PX),
    letterSpacing: readStrictNumber(style.letterSpacing, defaultLetterSpacing),
  }
}

export function controlPaint(source: VisualUITextPaintSource, resolveAssetUrl: AssetUrlResolver): TextPaintStyle {
  return visualUITextPaintStyle(source, resolveAssetUrl, { fallbackColor: DEFAULT_VISUAL_UI_TEXT_COLOR })
}

/** An entry that is no plain value has no text: `String` throws on some records. */
export function readLabels(list: unknown): string[] {
  return readList(list).map((entry) => (typeof entry === 'object' ? '' : String(entry)))
}

/** The box of a select or a text field. A background picture replaces its fill, and a border that was not asked for. */
export function readFieldFrame({ props = {}, style = {} }: VisualUIElement, resolveAssetUrl: AssetUrlResolver) {
  const imageUrl = resolveSafeAssetUrl(props.bgImage, resolveAssetUrl)
  const ownColor = readTrimmed(props.frameBorderColor)
  const color = ownColor || readTrimmed(style.borderColor, 'rgba(245,245,240,0.3)')
  const width = readStrictNumber(props.frameBorderWidth, readStrictNumber(style.borderWidth, 1, 0), 0)
  const hasBorder = !imageUrl || ownColor !== '' || isFiniteNumber(props.frameBorderWidth)
  const box: CSSProperties = {
    border: hasBorder ? `${width}px solid ${color}` : undefined,
    borderRadius: readStrictNumber(style.radius, CONTROL_RADIUS_PX),
    background: imageUrl ? undefined : readTrimmed(style.fill, DEFAULT_FIELD_FILL),
  }
  return { imageUrl, box }
}

/** Draws nothing without an address. */
export function Picture({ src, ...attributes }: ComponentProps<'img'>) {
  return src ? <img className="vui-picture" src={src} alt="" draggable={false} {...attributes} /> : null
}

interface ControlTextProps {
  /** Names the text for authors' CSS. */
  part: string
  paint: TextPaintStyle
  style: CSSProperties
  forceLayer?: boolean
  children: string
}

/** One line of painted text, cut with an ellipsis. */
export function ControlText({ part, paint, style, forceLayer, children }: ControlTextProps) {
  return (
    <VisualUITextPaintLayer
      paintStyle={paint}
      forceLayer={forceLayer}
      contentProps={{ ...TEXT_PAINT_CONTENT_PROPS, 'data-visual-ui-control-text': part }}
      style={{ position: 'relative', ...ONE_LINE, ...style }}
    >
      {children}
    </VisualUITextPaintLayer>
  )
}
