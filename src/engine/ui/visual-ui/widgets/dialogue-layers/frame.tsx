/*
 * Draws the dialogue box's surface and the sheet that darkens the stage. Both are empty divs that
 * take their look from the element's style, and they differ in the fill they fall back to.
 */
import { readText } from '@engine/content/read'
import { DEFAULT_FRAME_FILL } from '../../document/legacy/dialogue-records'
import type { ControlProps } from '../widget'
import { layerSurfaceStyle } from './surface'
import './dialogue-layers.css'

export function DialogueFrameLayer({ el, services }: ControlProps) {
  return (
    <div
      className="vui-dialogue-layer"
      data-visual-ui-dialogue-layer="frame"
      style={layerSurfaceStyle(el, DEFAULT_FRAME_FILL, services.resolveAssetUrl)}
    />
  )
}

/** How dark it makes the stage is the element's own opacity. */
export function DialogueBackdropLayer({ el }: Pick<ControlProps, 'el'>) {
  // Pointer events pass through the sheet, so a press on the darkened stage still reaches what
  // lies beneath.
  return (
    <div
      className="vui-dialogue-layer"
      data-visual-ui-dialogue-layer="backdrop"
      aria-hidden
      style={{ backgroundColor: readText(el.style?.fill, '#000000'), pointerEvents: 'none' }}
    />
  )
}
