import type { Point, Size } from '@engine/base/coordinates'
import { UI_LENS_NOISE_TILE_SIZE } from './ui-lens-assets'
import type { UILensParams } from './ui-lens-params'

const ANIMATION_INTERVAL_MS = 1000 / 24
const JITTER_INTERVAL_MS = 1000 / 7
const SCAN_CYCLES_PER_SECOND = 11 / (2 * Math.PI)

/** Where the pictures of grain, noise, tears and scan lines lie, in pixels. */
export interface UILensAnimationState {
  readonly grainOrigin: Point
  readonly noiseOrigin: Point
  readonly jitterY: number
  readonly scanY: number
}

/** Moves the pictures at the pace of film, whatever the display's: every step makes the page filter the UI anew. */
export class UILensAnimation implements UILensAnimationState {
  grainOrigin = { x: 0, y: 0 }
  noiseOrigin = { x: 0, y: 0 }
  jitterY = 0
  scanY = 0
  private lastStepMs = -Infinity
  private lastJitterMs = -Infinity

  /** Returns whether a step was due. */
  advance(timeMs: number, { size, grain, vhs }: UILensParams): boolean {
    if (timeMs - this.lastStepMs < ANIMATION_INTERVAL_MS) return false
    this.lastStepMs = timeMs
    if (grain) this.grainOrigin = randomTileOrigin(grain.cell, size)
    if (!vhs) return true

    this.noiseOrigin = randomTileOrigin(vhs.noise.cell, size)
    this.scanY = Math.round((((timeMs / 1000) * SCAN_CYCLES_PER_SECOND) % 1) * vhs.scanPeriod)
    if (timeMs - this.lastJitterMs >= JITTER_INTERVAL_MS) {
      this.lastJitterMs = timeMs
      this.jitterY = -Math.floor(Math.random() * (vhs.jitterStripHeight - size.height))
    }
    return true
  }
}

function randomTileOrigin(cell: number, { width, height }: Size): Point {
  const along = (extent: number) =>
    Math.floor(Math.random() * (Math.floor(uiLensNoiseOriginRange(cell, extent) / cell) + 1)) * cell
  return { x: along(width), y: along(height) }
}

/** The tile must lie inside the filtered area, or only its visible part is repeated. */
function uiLensNoiseOriginRange(cell: number, extent: number): number {
  const tileSize = UI_LENS_NOISE_TILE_SIZE * cell
  return Math.max(0, Math.min(tileSize, extent - tileSize))
}
