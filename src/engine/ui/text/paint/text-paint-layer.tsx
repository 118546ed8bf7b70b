import type { CSSProperties, HTMLAttributes, ReactNode, Ref } from 'react'
import { glyphTextureChildren, glyphTextureHostStyle, visualUITextGlyphTextureStyle } from './glyph-texture'
import { textLayerLayout, textStackLayout } from './layer-layout'
import {
  needsVisualUITextPaintLayer,
  needsVisualUITextPairedReveal,
  visualUITextFaceLayerStyle,
  visualUITextOutlineLayerStyle,
  visualUITextPairedRevealKind,
  visualUITextPairedRevealVariables,
} from './layer-styles'
import type { TextPaintStyle } from './paint-properties'
import '../styles/paired-paint.css'
import './text-paint-layer.css'

type SpanAttributes = HTMLAttributes<HTMLSpanElement> & { [name: `data-${string}`]: unknown }

/** `style` is the layout of the text box; it and all other attributes go to the outermost element. */
export interface VisualUITextPaintLayerProps extends SpanAttributes {
  paintStyle: TextPaintStyle
  /** The element that holds the text. It is replaced when a change of paint adds or removes the layers. */
  contentRef?: Ref<HTMLSpanElement>
  /** The element that holds the effects copy of the text, while there are layers. */
  effectRef?: Ref<HTMLSpanElement>
  /** A typewriter writes the text, in place of `children`. */
  commandContentHost?: boolean
  /** Follows the last glyph. */
  afterContent?: ReactNode
  contentProps?: Omit<SpanAttributes, 'style' | 'children'>
  forceLayer?: boolean
}

const UNTOUCHABLE: CSSProperties = { pointerEvents: 'none', userSelect: 'none' }

/** Draws painted text: as one element where that can show the paint, else as a face over an effects layer. */
export function VisualUITextPaintLayer({
  children,
  paintStyle,
  contentRef,
  effectRef,
  commandContentHost = false,
  afterContent,
  contentProps,
  forceLayer = false,
  style = {},
  ...attributes
}: VisualUITextPaintLayerProps) {
  const hasEffects = needsVisualUITextPaintLayer(paintStyle)
  const isPaired = commandContentHost && needsVisualUITextPairedReveal(paintStyle)
  const pairKind = isPaired ? visualUITextPairedRevealKind(paintStyle) : undefined

  const glyphStyle = commandContentHost ? undefined : visualUITextGlyphTextureStyle(paintStyle)
  const split = glyphStyle && glyphTextureChildren(children, glyphStyle)
  const face = (faceStyle: TextPaintStyle) => ({
    ...contentProps,
    ref: contentRef,
    'data-visual-ui-text-texture-scope': split?.complete ? 'glyph' : undefined,
    style: split?.complete ? glyphTextureHostStyle(faceStyle) : faceStyle,
    children: split?.complete ? split.children : children,
  })

  // The keys stop React from turning the lone face into the stack, with a typewriter's glyphs still inside.
  if (!forceLayer && !hasEffects && !pairKind) {
    const className = [attributes.className, contentProps?.className].filter(Boolean).join(' ') || undefined
    return (
      <>
        <span key="face" {...attributes} {...face({ ...style, ...paintStyle })} className={className} />
        {afterContent}
      </>
    )
  }

  // A wrapped face stays inline, so that what follows it continues its last line.
  const isWrapped = commandContentHost || afterContent != null
  const placement = textLayerLayout(style, !isWrapped)
  const faceStyle = visualUITextFaceLayerStyle(paintStyle)
  const effectsStyle = visualUITextOutlineLayerStyle(paintStyle)
  // Inert, or the copy of a link would be an unseen stop for the Tab key.
  const effectsLayer = { 'data-visual-ui-text-paint-effects': '', 'aria-hidden': true, inert: true }
  const effectsHost = {
    ref: effectRef,
    dir: contentProps?.dir,
    'data-visual-ui-text-paint-outline-host': '',
    'data-typewriter-paint-effect-host': '',
    children,
  }
  const faceElement = (
    <span
      key="face"
      {...face({
        ...(!isWrapped && placement),
        ...faceStyle,
        ...(pairKind && visualUITextPairedRevealVariables(faceStyle, effectsStyle)),
      })}
      data-visual-ui-text-paint-face=""
      data-typewriter-paint-face-host=""
      data-typewriter-paint-pair={pairKind}
      data-typewriter-paint-has-effect={hasEffects ? '' : undefined}
    />
  )

  return (
    <span
      key="stack"
      {...attributes}
      data-visual-ui-text-paint-stack=""
      style={{ ...textStackLayout(style, !isWrapped), color: paintStyle.color }}
    >
      {isWrapped ? (
        <>
          <span {...effectsLayer} style={{ ...placement, ...UNTOUCHABLE }}>
            <span {...effectsHost} style={effectsStyle} />
          </span>
          <span data-visual-ui-text-paint-face-layer="" style={placement}>
            {faceElement}
            {afterContent}
          </span>
        </>
      ) : (
        <>
          <span
            key="effects"
            {...effectsLayer}
            {...effectsHost}
            style={{ ...placement, ...effectsStyle, ...UNTOUCHABLE }}
          />
          {faceElement}
        </>
      )}
    </span>
  )
}
