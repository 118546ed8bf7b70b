import type { Point } from '@engine/base/coordinates'
import { isFiniteNumber, isPositive } from '@engine/base/numbers'
import type { PortraitMotionDirection, PortraitMotionLayout, PortraitRestPose } from '@engine/types/portrait-motion'
import { readStrictNumber } from '../read'

const PORTRAIT_OFFSCREEN_MARGIN = 16

interface OffscreenFrameInput {
  sprite: PortraitRestPose
  layout?: PortraitMotionLayout
  direction: PortraitMotionDirection
  /** The portrait's scale outside the viewport, as a multiple of its scale at rest. */
  scaleRatioX?: number
  scaleRatioY?: number
}

/** Where the portrait stands wholly outside the viewport; undefined when the layout is incomplete. */
export function resolveOffscreenPortraitFrame(input: OffscreenFrameInput): Point | undefined {
  const { sprite, layout = {}, direction } = input
  const { viewportWidth, viewportHeight } = layout
  const across = axisExtents(layout.width, layout.anchorX, sprite.scaleX, input.scaleRatioX)
  const down = axisExtents(layout.height, layout.anchorY, sprite.scaleY, input.scaleRatioY)
  if (!across || !down || !isPositive(viewportWidth) || !isPositive(viewportHeight)) return undefined
  const left = readStrictNumber(layout.viewportX, 0)
  const top = readStrictNumber(layout.viewportY, 0)
  switch (direction) {
    case 'left':
      return { x: left - PORTRAIT_OFFSCREEN_MARGIN - across.after, y: sprite.y }
    case 'right':
      return { x: left + viewportWidth + PORTRAIT_OFFSCREEN_MARGIN + across.before, y: sprite.y }
    case 'up':
      return { x: sprite.x, y: top - PORTRAIT_OFFSCREEN_MARGIN - down.after }
    default:
      return { x: sprite.x, y: top + viewportHeight + PORTRAIT_OFFSCREEN_MARGIN + down.before }
  }
}

/** How far the picture reaches to either side of its anchor; mirroring swaps the sides. */
function axisExtents(size: number | undefined, anchor: number | undefined, scale: number, ratio: number | undefined) {
  if (!isPositive(size) || !isFiniteNumber(anchor) || anchor < 0 || anchor > 1) return undefined
  const drawn = size * (isPositive(ratio) ? ratio : 1)
  const share = scale < 0 ? 1 - anchor : anchor
  return { before: share * drawn, after: (1 - share) * drawn }
}
