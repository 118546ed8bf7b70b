import { readLooseNumber, readOneOf, readRecord } from '@engine/content/read'
import type { DialogueAnchor } from '@engine/types/visual-ui'
import type { CSSProperties, ReactNode } from 'react'
import { px } from '../../../text/paint/css-values'
import { anchoredPosition } from '../../../text/paint/layer-geometry'
import {
  DEFAULT_FRAME_FILL,
  normalizeNameCard,
  normalizeTextPadding,
  normalizeWaitCursor,
  pickTextProps,
} from '../../document/legacy/dialogue-records'
import { DialogueNameSurface } from '../dialogue-layers/name-surface'
import { layerSurfaceStyle, textSurfaceStyle } from '../dialogue-layers/surface'
import { TextEndCursor } from '../dialogue-layers/text-end-cursor'
import { dialogueTextPaintStyle, dialogueTypography } from '../dialogue-layers/text-paint'
import { WaitCursorPicture } from '../dialogue-layers/wait-cursor'
import type { ControlProps } from '../widget'
import './dialogue-box.css'

const NAME_COLOR = '#fff707'

/** The empty box. What is being said is drawn by the game's own dialogue box, which can wear this element's look. */
export function VisualUIDialogueBox(props: ControlProps) {
  return <DialogueBoxFrame {...props} name="" text={textEndCursor(props)} cursor={<AnchoredCursor {...props} />} />
}

interface FrameProps extends ControlProps {
  name: string
  text: ReactNode
  cursor: ReactNode
}

export function DialogueBoxFrame({ el, services, name, text, cursor }: FrameProps) {
  const { style, props = {} } = el
  const surface = layerSurfaceStyle(el, DEFAULT_FRAME_FILL, services.resolveAssetUrl)
  const backdropPercent = readLooseNumber(props.backdropOpacity, 0, 0, 100)
  const { top, right, bottom, left } = normalizeTextPadding(props.textPadding)
  const { fill, borderColor, borderWidth, borderRadius } = readRecord(props.textSurface)
  return (
    <div
      className="vui-dialogue-layer"
      data-visual-ui-smart="dialogue-box"
      data-dialogue-runtime-override={props.runtimeOverride === true}
    >
      {backdropPercent > 0 && (
        <div
          className="vui-dialogue-box-backdrop"
          data-visual-ui-dialogue-backdrop=""
          aria-hidden
          style={{
            borderRadius: surface.borderRadius,
            boxShadow: `0 0 0 100vmax rgb(0 0 0 / ${backdropPercent}%)`,
          }}
        />
      )}
      <div className="vui-dialogue-box-surface" style={surface} />
      <div
        className="vui-dialogue-box-text"
        data-visual-ui-dialogue-text=""
        style={{
          ...dialogueTypography(style),
          ...textSurfaceStyle({ fill, borderColor, borderWidth, radius: borderRadius }),
          textAlign: readOneOf(style?.textAlign, ['center', 'right'], 'left'),
          lineHeight: pickTextProps(props).lineHeight,
          padding: [top, right, bottom, left].map(px).join(' '),
        }}
      >
        {text}
      </div>
      <NameCard el={el} services={services} name={name} />
      {cursor}
    </div>
  )
}

function NameCard({ el, services, name }: ControlProps & { name: string }) {
  const card = normalizeNameCard(el.props?.nameCard)
  if (!card.visible) return null
  const { fill, borderColor, borderWidth, borderRadius, color, textFill } = card
  const frame = { style: { fill, borderColor, borderWidth, radius: borderRadius }, props: card }
  return (
    <div
      className="vui-dialogue-box-part"
      data-visual-ui-dialogue-name-card=""
      style={{
        ...dialogueTypography({ ...card, italic: card.fontStyle === 'italic' }),
        ...partPlace(el, card),
        lineHeight: card.lineHeight,
      }}
    >
      <DialogueNameSurface
        surface={layerSurfaceStyle(frame, 'transparent', services.resolveAssetUrl)}
        align={card.textAlign}
        backgroundOpacity={card.backgroundOpacity}
        textOpacity={card.textOpacity}
        paint={dialogueTextPaintStyle({ color, textFill }, card, services.resolveAssetUrl, NAME_COLOR)}
      >
        {name}
      </DialogueNameSurface>
    </div>
  )
}

export function textEndCursor({ el, services }: ControlProps): ReactNode {
  const cursor = normalizeWaitCursor(el.props?.waitCursor)
  if (!cursor.visible || cursor.placement !== 'text-end') return null
  return <TextEndCursor part="wait-cursor" elementId={el.id} cursor={cursor} services={services} />
}

export function AnchoredCursor({ el, services }: ControlProps) {
  const cursor = normalizeWaitCursor(el.props?.waitCursor)
  if (!cursor.visible || cursor.placement === 'text-end') return null
  return (
    <div
      className="vui-dialogue-box-part"
      data-visual-ui-dialogue-wait-cursor=""
      style={cursorPlace(el, cursor, cursor.size)}
    >
      <WaitCursorPicture cursor={cursor} services={services} />
    </div>
  )
}

export function cursorPlace(
  el: ControlProps['el'],
  { position, offsetX, offsetY }: ReturnType<typeof normalizeWaitCursor>,
  size: number,
): CSSProperties {
  return partPlace(el, { anchor: position, offsetX, offsetY, width: size, height: size })
}

interface Part {
  anchor: DialogueAnchor
  offsetX: number
  offsetY: number
  width: number
  height: number
}

function partPlace({ rect }: ControlProps['el'], { anchor, offsetX, offsetY, width, height }: Part): CSSProperties {
  const frame = { x: 0, y: 0, width: rect.w, height: rect.h }
  const { x, y } = anchoredPosition(anchor, { width, height }, frame, { x: offsetX, y: offsetY })
  return { left: x, top: y, width, height }
}
