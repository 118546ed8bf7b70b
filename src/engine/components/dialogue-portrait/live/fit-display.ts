/*
 * Scales and moves a display's root object so that its bounds, or the cropped part of them, land
 * on the frame; nothing depends on the former transform, so it can be called again at any size.
 */
import type { Size } from '@engine/base/coordinates'
import type { PortraitCrop } from '@engine/types/portrait'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import type { PortraitImageAppearance } from '@engine/ui/components/speaker-portrait/portrait-style'

export interface PortraitFit extends PortraitImageAppearance {
  crop: PortraitCrop | undefined
}

/** As with a still picture, a crop fills the frame exactly and is stretched where their proportions differ. */
export function fitPortraitDisplay(
  { displayObject, bounds }: PortraitDisplay,
  frame: Size,
  { crop, objectFit }: PortraitFit,
): void {
  // An empty frame or display keeps its former transform, which avoids a division by zero.
  if (!(frame.width > 0 && frame.height > 0 && bounds.width > 0 && bounds.height > 0)) return
  const widthRatio = frame.width / bounds.width
  const heightRatio = frame.height / bounds.height
  const { scale, position } = displayObject
  if (crop && crop.w > 0 && crop.h > 0) {
    scale.set(widthRatio / crop.w, heightRatio / crop.h)
    // Along x, bounds 100 wide from 0, a frame of 50 and a crop with x 0.25 and w 0.5 give scale 1
    // and position -25.
    position.set(-(bounds.x + bounds.width * crop.x) * scale.x, -(bounds.y + bounds.height * crop.y) * scale.y)
    return
  }
  scale.set(objectFit === 'cover' ? Math.max(widthRatio, heightRatio) : Math.min(widthRatio, heightRatio))
  position.set(
    frame.width / 2 - (bounds.x + bounds.width / 2) * scale.x,
    frame.height / 2 - (bounds.y + bounds.height / 2) * scale.y,
  )
}
