// How a zoom carries the camera through a field of particles. A particle's "ratio" is its distance from the camera as
// a share of the field's depth: its rest ratio comes from its own depth, its approach ratio from the zooms since.
import type { Point } from '@engine/base/coordinates'
import { clamp, clamp01, finiteOr } from '@engine/base/numbers'
import type { ParticleLayerProjection } from '@engine/content/stage/follow-camera'

const FLY_THROUGH_MIN_LOG_ZOOM = 0.0001
const FLY_THROUGH_CUT_LOG_ZOOM = 0.35
/** At this ratio a particle passes the camera, and comes back at the far one. */
const PARTICLE_PASS_RATIO = 0.04
const PARTICLE_FAR_RATIO = 0.98
const U_NEAR = -Math.log(1 - PARTICLE_PASS_RATIO)
const U_FAR = -Math.log(1 - PARTICLE_FAR_RATIO)
const U_PERIOD = U_FAR - U_NEAR
const PARTICLE_APPROACH_MAX_SIZE = 3
/** In octaves of zoom. */
const PARTICLE_ZOOM_LEVEL_HYSTERESIS = 0.06
/** The golden ratio spreads the thresholds evenly, so the particles change level one by one. */
const ZOOM_PHASE_STEP = 0.6180339887498949

export interface ParticleDepthRange {
  min: number
  max: number
  /** The depth percent over 100; 0 turns depth effects off. */
  strength: number
}

export interface ParticleFlyThrough {
  logZoom: number
  /** The screen point that the zoom step leaves in place. */
  focusX: number
  focusY: number
}

export function isParticleCameraCut(
  previous: ParticleLayerProjection | undefined,
  current: ParticleLayerProjection,
): boolean {
  if (!previous || !(previous.scale > 0 && current.scale > 0)) return true
  return Math.abs(Math.log(current.scale / previous.scale)) > FLY_THROUGH_CUT_LOG_ZOOM
}

export function resolveParticleFlyThrough(
  previous: ParticleLayerProjection | undefined,
  current: ParticleLayerProjection,
  center: Point,
): ParticleFlyThrough | undefined {
  if (!previous || isParticleCameraCut(previous, current)) return undefined
  const zoom = current.scale / previous.scale
  const logZoom = Math.log(zoom)
  if (Math.abs(logZoom) < FLY_THROUGH_MIN_LOG_ZOOM) return undefined
  const focus = (middle: number, offset: number, previousOffset: number) =>
    clamp(finiteOr(middle + (offset - zoom * previousOffset) / (1 - zoom), middle), -middle, 3 * middle)
  return {
    logZoom,
    focusX: focus(center.x, current.offsetX, previous.offsetX),
    focusY: focus(center.y, current.offsetY, previous.offsetY),
  }
}

export function particleRestDepthRatio(depth: number, { max, strength }: ParticleDepthRange): number {
  const share = Math.min(1, depth / max)
  return strength === 1 ? share : share ** strength
}

export function particleDepthForRatio(ratio: number, { min, max, strength }: ParticleDepthRange): number {
  return clamp(max * Math.min(1, ratio) ** (1 / strength), min, max)
}

/** How many times as far as its layer a pan moves a particle at this depth. */
export function resolveParticleDepthFactor(depth: number, { min, max, strength }: ParticleDepthRange): number {
  return max > min ? 1 + strength * clamp01((1 / depth - 1 / max) / (1 / min - 1 / max)) : 1
}

/** `isWrapped`: the particle has passed the camera or the far end, and comes back at the other. */
export function advanceParticleDepthRatio(ratio: number, logZoom: number): { ratio: number; isWrapped: boolean } {
  const moved = -Math.log(Math.max(1e-9, 1 - ratio)) - logZoom
  const isWrapped = logZoom > 0 ? moved < U_NEAR : moved >= U_FAR
  const u = isWrapped ? moved - Math.floor((moved - U_NEAR) / U_PERIOD) * U_PERIOD : moved
  return { ratio: 1 - Math.exp(-u), isWrapped }
}

export function particleApproachGrowth(restRatio: number, ratio: number, scale: number): number {
  const growth = restRatio / ratio
  return growth > 1 && scale > 0 ? Math.min(growth, Math.max(1, PARTICLE_APPROACH_MAX_SIZE / scale)) : growth
}

export function particleApproachFade(restRatio: number, ratio: number): number {
  return ratio >= restRatio ? 1 : clamp01((ratio - PARTICLE_PASS_RATIO) / PARTICLE_PASS_RATIO)
}

export function particleZoomPhase(slot: number): number {
  return (slot * ZOOM_PHASE_STEP) % 1
}

/** Each level halves the magnification of a particle's place, so the field keeps its density at any zoom. */
export function resolveParticleZoomLevel(octaves: number, previous: number | undefined): number {
  const staysOn =
    previous !== undefined &&
    octaves >= previous - PARTICLE_ZOOM_LEVEL_HYSTERESIS &&
    octaves < previous + 1 + PARTICLE_ZOOM_LEVEL_HYSTERESIS
  return staysOn ? previous : Math.floor(octaves)
}

export function wrapIntoWindow(value: number, center: number, width: number): number {
  return width > 0 ? value - Math.floor((value - center) / width + 0.5) * width : value
}
