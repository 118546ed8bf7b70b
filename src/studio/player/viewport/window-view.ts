import type { Size } from '@engine/base/coordinates'
import { type Box, boxAt, hasArea, intersects } from './geometry'

declare global {
  interface Navigator {
    /** Only where the keyboard can lie over the page instead of shrinking it. */
    readonly virtualKeyboard?: EventTarget & { readonly boundingRect: Box }
  }
}

const ZOOM_TOLERANCE = 0.01

/** What the platform says about the window at one moment. */
export interface WindowView {
  size: Size
  orientationAngle?: number
  visible: Box
  isZoomed: boolean
  /** A keyboard that covers part of `visible`. */
  keyboard?: Box
}

export function readWindowView(): WindowView {
  const size = { width: window.innerWidth, height: window.innerHeight }
  const { width = Infinity, height = Infinity, offsetLeft = 0, offsetTop = 0, scale = 1 } = window.visualViewport ?? {}
  const visible = boxAt(
    { x: offsetLeft, y: offsetTop },
    { width: Math.min(size.width, width), height: Math.min(size.height, height) },
  )
  const keyboard = navigator.virtualKeyboard?.boundingRect
  return {
    size,
    orientationAngle: screen.orientation?.angle,
    visible,
    isZoomed: Math.abs(scale - 1) >= ZOOM_TOLERANCE,
    keyboard: keyboard && hasArea(keyboard) && intersects(keyboard, visible) ? keyboard : undefined,
  }
}
