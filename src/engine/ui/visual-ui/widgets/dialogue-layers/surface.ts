/*
 * Builds inline styles for the boxes of dialogue layers. `layerSurfaceStyle` goes through the
 * shared paragraph surface and lets the caller choose the fallback fill, while `textSurfaceStyle`
 * reads fill, border and radius straight from the style.
 */
import { readLooseNumber, readText } from '@engine/content/read'
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import type { AssetUrlResolver } from '../../../text/paint/css-values'
import {
  resolveLinearGradient,
  resolveVisualUIParagraphSurface,
  visualUIParagraphSurfaceStyle,
} from '../../styles/paragraph-surface'

/** Background, borders and shadow of a layer's box. */
export function layerSurfaceStyle(
  { style, props }: Pick<VisualUIElement, 'style' | 'props'>,
  defaultFill: string,
  resolveAssetUrl: AssetUrlResolver,
): CSSProperties {
  // Fill and gradient come after the spread so that they replace the resolver's values and use
  // this layer's own default.
  const surface = {
    ...resolveVisualUIParagraphSurface({ style, props }),
    fill: readText(style?.fill, defaultFill),
    linearGradient: resolveLinearGradient(props?.linearGradient, defaultFill),
  }
  // Padding and text shadow are dropped, which leaves the look of the box without settings that
  // would shift or shade its content.
  const {
    padding: _padding,
    textShadow: _textShadow,
    ...look
  } = visualUIParagraphSurfaceStyle(
    surface,
    resolveAssetUrl,
    // The renderer blurs what lies behind an element.
    { applyBackdropFilter: false },
  )
  return look
}

/** The panel behind a text. */
export function textSurfaceStyle(style: VisualUIStyle = {}): CSSProperties {
  // A width of 2 with the colour #fff gives "2px solid #fff". At 0 the border is left undefined.
  const borderWidth = readLooseNumber(style.borderWidth, 0, 0)
  return {
    backgroundColor: readText(style.fill, 'transparent'),
    border: borderWidth > 0 ? `${borderWidth}px solid ${readText(style.borderColor, 'transparent')}` : undefined,
    borderRadius: readLooseNumber(style.radius, 0, 0),
  }
}
