/*
 * Draws a speaker's name as two sibling boxes, one with the background and one with the painted
 * text. They are siblings because CSS opacity also fades descendants: with the text inside the
 * background, the two could not fade independently. The caller supplies finished styles and
 * percentages.
 */
import type { CSSProperties, ReactNode } from 'react'
import type { TextPaintStyle } from '../../../text/paint/paint-properties'
import { VisualUITextPaintLayer } from '../../../text/paint/text-paint-layer'
import { USER_CONTENT } from '../../../text/user-content'
import './dialogue-layers.css'

/**
 * The text box places its content by flex rules, so the text alignment is translated.
 */
const JUSTIFICATION = { left: 'flex-start', center: 'center', right: 'flex-end' }
const NAME_CONTENT = { ...USER_CONTENT, 'data-visual-ui-dialogue-name-paint': '' }

interface Props {
  surface: CSSProperties
  align: keyof typeof JUSTIFICATION
  /** In percent. */
  backgroundOpacity?: number
  textOpacity?: number
  paint: TextPaintStyle
  children: ReactNode
}

export function DialogueNameSurface(props: Props) {
  const { surface, align, backgroundOpacity = 100, textOpacity = 100 } = props
  // Borders take up room, so the text box gets the same ones as the background and the name is
  // laid out within them.
  const { borderTop, borderRight, borderBottom, borderLeft, borderRadius } = surface
  return (
    <div className="vui-dialogue-name-surface">
      <div
        data-visual-ui-dialogue-name-background=""
        aria-hidden
        style={{ ...surface, opacity: backgroundOpacity / 100 }}
      />
      <div
        data-visual-ui-dialogue-name-text=""
        style={{
          ...{ borderTop, borderRight, borderBottom, borderLeft, borderRadius },
          justifyContent: JUSTIFICATION[align],
          opacity: textOpacity / 100,
        }}
      >
        <VisualUITextPaintLayer
          paintStyle={props.paint}
          contentProps={NAME_CONTENT}
          style={{ display: 'block', maxWidth: '100%' }}
        >
          {props.children}
        </VisualUITextPaintLayer>
      </div>
    </div>
  )
}
