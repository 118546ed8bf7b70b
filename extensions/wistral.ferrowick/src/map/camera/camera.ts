export interface Point {
  readonly x: number
  readonly y: number
}

export interface Size {
  readonly width: number
  readonly height: number
}

/** Where the picture's centre lies from the view's centre, in pixels of the map plane. */
export interface MapCamera extends Point {
  /** Over the cover fit: at 1 the picture just covers the view. */
  readonly zoom: number
}

/** The picture's own pixels. */
export const MAP_SIZE: Size = { width: 1672, height: 941 }

export const MIN_ZOOM = 1
export const MAX_ZOOM = 2.8

/** A little over the cover fit, so that the first drag already moves the picture. */
export const INITIAL_CAMERA: MapCamera = { x: 0, y: 0, zoom: 1.02 }

const EASE_TIME_MS = 67
/** After a long frame the glide goes on where it was, instead of jumping to its end. */
const LONGEST_STEP_MS = 48
const ARRIVED_PX = 0.35
const ARRIVED_ZOOM = 0.0006

export const clamp = (value: number, min: number, max: number): number => Math.min(Math.max(value, min), max)

export function getMapDimensions(view: Size, zoom: number): Size {
  const scale = Math.max(view.width / MAP_SIZE.width, view.height / MAP_SIZE.height) * zoom
  return { width: MAP_SIZE.width * scale, height: MAP_SIZE.height * scale }
}

/** Moves the camera back to where the picture covers the whole view. */
export function clampCamera({ x, y, zoom }: MapCamera, view: Size): MapCamera {
  const { width, height } = getMapDimensions(view, zoom)
  const maxX = Math.max(0, (width - view.width) / 2)
  const maxY = Math.max(0, (height - view.height) / 2)
  return { x: clamp(x, -maxX, maxX), y: clamp(y, -maxY, maxY), zoom }
}

/** Zooms, and brings what lay under the anchor to the destination, as far as the picture's edges allow. */
export function zoomCamera(
  camera: MapCamera,
  view: Size,
  factor: number,
  anchor: Point,
  destination: Point = anchor,
): MapCamera {
  const zoom = clamp(camera.zoom * factor, MIN_ZOOM, MAX_ZOOM)
  const ratio = zoom / camera.zoom
  const x = destination.x - (anchor.x - camera.x) * ratio
  const y = destination.y - (anchor.y - camera.y) * ratio
  return clampCamera({ x, y, zoom }, view)
}

/** Returns the camera after one frame of a glide: the target itself once it is close enough. */
export function easeCamera(current: MapCamera, target: MapCamera, elapsedMs: number): MapCamera {
  const amount = -Math.expm1(-clamp(elapsedMs, 0, LONGEST_STEP_MS) / EASE_TIME_MS)
  const toward = (from: number, to: number) => from + (to - from) * amount
  const next = {
    x: toward(current.x, target.x),
    y: toward(current.y, target.y),
    zoom: toward(current.zoom, target.zoom),
  }
  const isClose = Math.hypot(target.x - next.x, target.y - next.y) < ARRIVED_PX
  return isClose && Math.abs(target.zoom - next.zoom) < ARRIVED_ZOOM ? target : next
}
