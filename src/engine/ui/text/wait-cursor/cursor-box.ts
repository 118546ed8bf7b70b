import type { Point, Rect, Size } from '@engine/base/coordinates'
import type { WaitCursorLayout } from '@engine/types/slot-styles'
import type { CSSProperties, RefCallback } from 'react'
import type { AssetUrlResolver } from '../paint/css-values'
import { anchoredPosition, resolveOffsetPair } from '../paint/layer-geometry'
import './cursor-box.css'

/** Where a cursor stands. Positions are pixels of the UI layer, which an anchored cursor's parent must cover. */
interface WaitCursorPlacementProps {
  layout: WaitCursorLayout
  boxPosition: Point
  boxSize: Size
  /** Right after the text instead of anchored to the box. */
  inline?: boolean
  zIndex?: number
  layerRect?: Rect
  layerTransformStyle?: CSSProperties
  resolveAssetUrl?: AssetUrlResolver
}

export interface WaitCursorBoxProps extends WaitCursorPlacementProps {
  shown: boolean
  /** Given while the box's own motion, and not the cursor's fade, brings the cursor in and out. */
  motionRef?: RefCallback<HTMLElement>
}

/** What the outer element of every variant has. `anchoredStyle` is its place, unless it follows the text. */
export function cursorBoxAttributes(name: string, props: WaitCursorBoxProps, anchoredStyle: CSSProperties) {
  const { inline, shown, motionRef, zIndex, layerTransformStyle } = props
  return {
    ref: motionRef,
    className: [name, inline && `${name}--text-end`, shown ? 'show' : 'hide'].filter(Boolean).join(' '),
    style: { ...(!inline && { ...layerTransformStyle, ...anchoredStyle }), zIndex },
    'data-typewriter-decoration': inline ? '' : undefined,
    'data-dialogue-motion-controlled': motionRef ? '' : undefined,
  }
}

export function anchoredCursorRect({ layout, boxPosition, boxSize }: WaitCursorPlacementProps, side: number): Rect {
  const size = { width: side, height: side }
  const offset = resolveOffsetPair(layout.offset, boxSize)
  return { ...anchoredPosition(layout.position, size, { ...boxPosition, ...boxSize }, offset), ...size }
}
