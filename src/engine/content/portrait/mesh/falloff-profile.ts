/*
 * Describes how far a mesh pulls in each direction as a radius that runs linearly between sampled
 * angles. Directions arrive in degrees and are blended with the plain falloff, then stored as
 * sectors in radians that cover the full turn without gaps. Lookups search those sectors by angle,
 * so they must stay in ascending order.
 */
import type { PortraitMeshFalloffDirection } from '@engine/types/portrait'
import { smoothStep, wrapDegrees } from './geometry'

/** Between two sampled directions the radius changes linearly with the angle. */
export interface FalloffSector {
  /** Radians. */
  from: number
  to: number
  radius: number
  slope: number
}

/** How far a mesh pulls in each direction, in fractions of the picture's short side. */
export interface PortraitMeshFalloffProfile {
  /** Ascending, from 0 to a full turn. */
  sectors: FalloffSector[]
  /** The radius, when it is the same all round. */
  uniform?: number
  max: number
}

const FULL_TURN = 2 * Math.PI
const SAMPLE_STEP_DEGREES = 5

export function radialProfile(
  falloff: number,
  directions: readonly PortraitMeshFalloffDirection[],
): PortraitMeshFalloffProfile {
  const regular = Array.from({ length: 360 / SAMPLE_STEP_DEGREES }, (_, step) => step * SAMPLE_STEP_DEGREES)
  // Peaks and spread ends are sampled exactly, or a peak at 32 degrees would be cut off between 30
  // and 35.
  const authored = directions.flatMap(({ angle, spread }) => [angle, angle - spread, angle + spread].map(wrapDegrees))
  const samples = [...new Set([...regular, ...authored])]
    .sort((a, b) => a - b)
    .map((degrees) => ({ angle: (degrees * Math.PI) / 180, radius: blendedRadius(degrees, falloff, directions) }))

  // A sample equal to both neighbours adds nothing, so flat stretches merge into one sector. The
  // first stays in any case, so that the sectors start at 0.
  const kept = samples.filter(
    ({ radius }, index) =>
      index === 0 || radius !== samples[index - 1]?.radius || radius !== samples[(index + 1) % samples.length]?.radius,
  )
  const closing = { angle: FULL_TURN, radius: kept[0]?.radius ?? falloff }
  const sectors = kept.map(({ angle, radius }, index) => {
    const next = kept[index + 1] ?? closing
    const width = next.angle - angle
    return { from: angle, to: next.angle, radius, slope: width > 0 ? (next.radius - radius) / width : 0 }
  })
  const max = Math.max(...kept.map(({ radius }) => radius))
  return { sectors, uniform: kept.every(({ radius }) => radius === max) ? max : undefined, max }
}

function blendedRadius(degrees: number, falloff: number, directions: readonly PortraitMeshFalloffDirection[]): number {
  let weights = 0
  let weightedRanges = 0
  let strongest = 0
  for (const { angle, range, spread } of directions) {
    // The shorter way round: 350 against 10 gives 160 - 180, so 20 degrees rather than 340.
    const away = Math.abs(((degrees - angle + 540) % 360) - 180)
    // Also skips a spread of 0, which would otherwise divide by zero below.
    if (away >= spread) continue
    const weight = 1 - smoothStep(away / spread)
    weights += weight
    weightedRanges += weight * range
    strongest = Math.max(strongest, weight)
  }
  // Overlapping ranges are averaged, not added. With falloff 0.2 and one range of 0.6 at weight
  // 0.5 the radius is 0.4.
  return weights > 0 ? falloff * (1 - strongest) + (weightedRanges / weights) * strongest : falloff
}

export function sectorRadius(sector: FalloffSector, angle: number): number {
  return sector.radius + sector.slope * (angle - sector.from)
}

/** The direction of a vector, from 0 to a full turn. */
export function directionOf(x: number, y: number): number {
  const angle = Math.atan2(y, x)
  return angle < 0 ? angle + FULL_TURN : angle
}

export function profileRadius({ sectors, max }: PortraitMeshFalloffProfile, angle: number): number {
  let low = 0
  let high = sectors.length - 1
  while (low < high) {
    // Rounding up is what ends the search: with low 0 and high 1, rounding down would pick 0 again
    // for ever.
    const middle = Math.ceil((low + high) / 2)
    if ((sectors[middle]?.from ?? 0) <= angle) low = middle
    else high = middle - 1
  }
  const sector = sectors[low]
  return sector ? sectorRadius(sector, angle) : max
}
