import type { CSSProperties } from 'react'
import { strokeBuriesFill } from '../paint/layer-styles'
import type { TextPaintStyle } from '../paint/paint-properties'
import type { TextShadowLayer } from '../paint/shadows'
import './cursor-box.css'

const FACE_ATTRIBUTES = { 'data-visual-ui-dialogue-auto-wait-text': '', 'data-visual-ui-text-paint': '' }

export interface AutoWaitCursorTextProps {
  text: string
  baseStyle: CSSProperties
  paintStyle: TextPaintStyle
  /** The same paint with a solid fill. */
  effectStyle: TextPaintStyle
  effectShadow: string | undefined
}

/** The glow of an indicator that lists no shadows, over two dark ones that keep it legible on a bright stage. */
export function autoTextGlow(blur: number, color: string): TextShadowLayer[] {
  const glows = blur > 0 ? [1, 2, 3, 4] : []
  return [
    { offsetX: 0, offsetY: 1, blur: 2, color: 'rgba(0, 0, 0, 0.85)' },
    { offsetX: 0, offsetY: 0, blur: 1, color: 'rgba(0, 0, 0, 0.65)' },
    ...glows.map((factor) => ({ offsetX: 0, offsetY: 0, blur: Math.round(blur * factor), color })),
  ]
}

export function DialogueAutoWaitCursorText(props: AutoWaitCursorTextProps) {
  const { text, baseStyle, paintStyle, effectStyle, effectShadow } = props
  if (!strokeBuriesFill(paintStyle)) {
    return (
      <span
        className="auto-mode"
        {...FACE_ATTRIBUTES}
        style={{ ...baseStyle, ...paintStyle, textShadow: effectShadow }}
      >
        {text}
      </span>
    )
  }
  return (
    <span
      className="auto-mode"
      data-visual-ui-dialogue-auto-wait-text-stack=""
      style={{ ...baseStyle, position: 'relative', isolation: 'isolate' }}
    >
      <span
        aria-hidden
        data-visual-ui-dialogue-auto-wait-text-effects=""
        style={{
          ...effectStyle,
          position: 'absolute',
          inset: 0,
          WebkitTextFillColor: 'transparent',
          textShadow: effectShadow,
          filter: 'none',
          pointerEvents: 'none',
          userSelect: 'none',
        }}
      >
        {text}
      </span>
      <span
        {...FACE_ATTRIBUTES}
        style={{
          ...paintStyle,
          position: 'relative',
          display: 'block',
          height: '100%',
          WebkitTextStrokeWidth: 0,
          textShadow: 'none',
          filter: 'none',
        }}
      >
        {text}
      </span>
    </span>
  )
}
