import type { Point, Size } from './camera'

/** The perspective in which a map is seen a little from the front. */
export interface MapLens {
  /** In pixels. */
  readonly distance: number
  /** In radians. The top edge recedes. */
  readonly tilt: number
  readonly scale: number
}

const TILT = (5 * Math.PI) / 180
const DISTANCE_SHARE = 0.72

/** The scale lets the receding top edge still reach the view's, so that no gap opens above the map. */
export function getMapLens({ width, height }: Size): MapLens {
  const distance = Math.max(1, width, height) * DISTANCE_SHARE
  const scale = 1 / (Math.cos(TILT) - (height / (2 * distance)) * Math.sin(TILT))
  return { distance, tilt: TILT, scale }
}

export function lensTransform({ distance, tilt, scale }: MapLens): string {
  return `perspective(${distance}px) rotateX(${tilt}rad) scale(${scale})`
}

/** Returns what `lensTransform` shows at a point of the view. Both count from the centre. */
export function unprojectMapPoint({ x, y }: Point, { distance, tilt, scale }: MapLens): Point {
  const cosine = Math.cos(tilt)
  const divisor = scale * (cosine + (y * Math.sin(tilt)) / distance)
  return { x: (x * cosine) / divisor, y: y / divisor }
}
