/*
 * Draws a plain string with the typography and paint of an element's style, by passing both to the
 * shared text paint layer. The paint falls back to the default text colour where the style sets
 * none.
 */
import type { VisualUIStyle } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import type { AssetUrlResolver } from '../../../text/paint/css-values'
import { visualUITextPaintStyle } from '../../../text/paint/paint-style'
import { VisualUITextPaintLayer } from '../../../text/paint/text-paint-layer'
import { DEFAULT_VISUAL_UI_TEXT_COLOR, TEXT_PAINT_CONTENT_PROPS, textStyles } from '../../styles/text-style'

interface Props {
  style: VisualUIStyle | undefined
  resolveAssetUrl: AssetUrlResolver
  align: 'left' | 'center' | 'right'
  /** Overrules the block's own. */
  layout?: CSSProperties | undefined
  children: string
}

/** A block of text in the typography and paint of an element's style, no wider than its box. */
export function PaintedText({ style, resolveAssetUrl, align, layout, children }: Props) {
  // The order of the spreads matters: the element's typography can replace the defaults written
  // before it, and `layout` comes last so that it wins over both.
  return (
    <VisualUITextPaintLayer
      paintStyle={visualUITextPaintStyle(style, resolveAssetUrl, { fallbackColor: DEFAULT_VISUAL_UI_TEXT_COLOR })}
      contentProps={TEXT_PAINT_CONTENT_PROPS}
      style={{
        display: 'block',
        maxWidth: '100%',
        whiteSpace: 'pre-wrap',
        textAlign: align,
        ...textStyles(style),
        ...layout,
      }}
    >
      {children}
    </VisualUITextPaintLayer>
  )
}
