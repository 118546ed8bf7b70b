import { Children, type CSSProperties, cloneElement, Fragment, isValidElement, type ReactNode } from 'react'
import { segmentGraphemes } from '../graphemes'
import { visualUITextPairedRevealKind } from './layer-styles'
import type { TextPaintStyle } from './paint-properties'

/** The style of one grapheme, for an image fill that repeats in every glyph; undefined for any other paint. */
export function visualUITextGlyphTextureStyle(paint: TextPaintStyle): CSSProperties | undefined {
  if (visualUITextPairedRevealKind(paint) !== 'image-glyph') return undefined
  const { backgroundColor, backgroundImage, backgroundPosition, backgroundRepeat, backgroundSize } = paint
  return {
    backgroundColor,
    backgroundImage,
    backgroundPosition,
    backgroundRepeat,
    backgroundSize,
    backgroundClip: 'text',
    WebkitBackgroundClip: 'text',
  }
}

/** The graphemes draw the texture, so their host must not. */
export function glyphTextureHostStyle(style: TextPaintStyle): TextPaintStyle {
  return { ...style, backgroundColor: 'transparent', backgroundImage: 'none' }
}

/** Gives every grapheme an element. The text inside a component is out of reach, which leaves the split incomplete. */
export function glyphTextureChildren(content: ReactNode, glyphStyle: CSSProperties, keyPrefix = 'glyph') {
  let glyphCount = 0
  let complete = true

  const split = (pieces: ReactNode, prefix: string): ReactNode =>
    Children.map(pieces, (piece, index) => {
      const key = `${prefix}-${index}`
      if (typeof piece === 'string' || typeof piece === 'number') {
        return segmentGraphemes(String(piece)).map((grapheme) => (
          <span key={`${key}-${glyphCount++}`} data-visual-ui-text-texture-glyph="" style={glyphStyle}>
            {grapheme}
          </span>
        ))
      }
      if (
        isValidElement<{ children?: ReactNode }>(piece) &&
        (piece.type === Fragment || typeof piece.type === 'string')
      ) {
        return cloneElement(piece, undefined, split(piece.props.children, key))
      }
      if (piece !== null) complete = false
      return piece
    })

  const children = split(content, keyPrefix)
  return { children, complete }
}
