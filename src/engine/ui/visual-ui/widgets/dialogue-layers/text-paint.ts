/*
 * Splits the style of a dialogue text into paint and typography. `dialogueTextPaintStyle` merges
 * colour, fill, stroke and shadows from style and props, and `dialogueTypography` gives the
 * remaining text styles. Callers need both, since the underline is in the paint alone.
 */
import { isRecord } from '@engine/base/records'
import { readRecord, readText } from '@engine/content/read'
import type { VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import type { AssetUrlResolver } from '../../../text/paint/css-values'
import type { TextPaintStyle } from '../../../text/paint/paint-properties'
import { visualUITextPaintStyle } from '../../../text/paint/paint-style'
import { resolveSurfaceShadows } from '../../styles/paragraph-surface'
import { textStyles } from '../../styles/text-style'

const DIALOGUE_TEXT_COLOR = '#e7e7e7'
const DEFAULT_FONT_SIZE_PX = 28

/** The stroke and shadows in the props are older than those in the style, which win. */
export function dialogueTextPaintStyle(
  style: VisualUIStyle = {},
  props: VisualUIProps = {},
  resolveAssetUrl?: AssetUrlResolver,
  fallbackColor = DIALOGUE_TEXT_COLOR,
): TextPaintStyle {
  // The fallback to the props uses `??`, so an empty shadow list in the style still wins and
  // switches the older shadows off.
  const { color, textFill, textStroke, textShadows } = style
  return {
    textDecoration: style.underline ? 'underline' : undefined,
    ...visualUITextPaintStyle(
      {
        color,
        textFill,
        textStroke: textStroke ?? resolveTextStroke(props.textStroke),
        textShadows: textShadows ?? resolveSurfaceShadows(props.textShadows),
      },
      resolveAssetUrl,
      { fallbackColor },
    ),
  }
}

/**
 * An outer stroke without a colour takes the main one: a stroke with #ffffff and no outer colour
 * gets #ffffff for both. Other fields are passed on as they are.
 */
function resolveTextStroke(value: unknown) {
  if (!isRecord(value)) return undefined
  const color = strokeColor(value.color, '#000000')
  const outer = readRecord(value.outer)
  return { ...value, color, outer: { ...outer, color: strokeColor(outer.color, color) } }
}

/**
 * The result is never an empty string, because whatever is blank after trimming becomes
 * transparent.
 */
function strokeColor(value: unknown, fallback: string): string {
  return readText(value, fallback).trim() || 'transparent'
}

/** The underline belongs to the paint. */
export function dialogueTypography(style: VisualUIStyle = {}): CSSProperties {
  // The style is spread after the default, so its own font size replaces 28.
  const { textDecoration: _, ...typography } = textStyles({ fontSize: DEFAULT_FONT_SIZE_PX, ...style })
  // Keeps the line breaks and repeated spaces of a text, and still wraps long lines.
  return { ...typography, whiteSpace: 'pre-wrap' }
}
