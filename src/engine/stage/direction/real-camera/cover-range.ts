import { clamp } from '@engine/base/numbers'

export const EPSILON = 0.000001

export interface Range {
  lo: number
  hi: number
}

/** What a background layer spans on one axis, at rest. */
export interface CoverInterval extends Range {
  depth: number
}

/** One direction of the stage, in stage pixels. */
export interface ShotAxis {
  center: number
  extent: number
  /** Where the subject stands at rest, and where the shot wants it on screen. */
  subject: number
  target: number
  /** The camera position that a true move would take, if no background were in the way. */
  preferred: number
  intervals: readonly CoverInterval[]
}

/** A dolly and a zoom, with what they do to the subject's plane. */
export interface Lens {
  z: number
  zoom: number
  scale: number
  /** Screen pixels that the plane moves for each pixel the camera does. */
  parallax: number
}

export function lensFor(subjectDepth: number, z: number, zoom: number): Lens {
  const gap = subjectDepth - z
  return { z, zoom, scale: (zoom * subjectDepth) / gap, parallax: zoom / gap }
}

/** The pan that puts the subject on its target from that camera position. */
export function panToTarget({ center, subject, target }: ShotAxis, lens: Lens, camera: number): number {
  return target - center - (subject - center) * lens.scale + camera * lens.parallax
}

/** The camera positions from which every interval still spans the screen, panned so that the subject is on target. */
export function coverRange(axis: ShotAxis, lens: Lens): Range {
  const { center, extent } = axis
  const pan = panToTarget(axis, lens, 0)
  const range = { lo: -Infinity, hi: Infinity }
  for (const { lo, hi, depth } of axis.intervals) {
    const gap = depth - lens.z
    if (gap <= EPSILON) continue
    const scale = (lens.zoom * depth) / gap
    const slope = lens.parallax - lens.zoom / gap
    const start = center + (lo - center) * scale + pan
    const end = center + (hi - center) * scale + pan
    if (Math.abs(slope) <= EPSILON) {
      // In the subject's own plane the pan undoes every camera move: the interval covers from anywhere or nowhere.
      if (start > EPSILON || end < extent - EPSILON) return { lo: Infinity, hi: -Infinity }
      continue
    }
    const startAtEdge = -start / slope
    const endAtEdge = (extent - end) / slope
    range.lo = Math.max(range.lo, slope > 0 ? endAtEdge : startAtEdge)
    range.hi = Math.min(range.hi, slope > 0 ? startAtEdge : endAtEdge)
  }
  return range
}

/** The camera positions from which every interval spans the screen without any pan. */
export function cameraRange({ center, extent, intervals }: ShotAxis, { z, zoom }: Lens): Range {
  const range = { lo: -Infinity, hi: Infinity }
  for (const { lo, hi, depth } of intervals) {
    const gap = depth - z
    if (gap <= EPSILON) continue
    const scale = (zoom * depth) / gap
    const parallax = zoom / gap
    range.lo = Math.max(range.lo, (center + (lo - center) * scale) / parallax)
    range.hi = Math.min(range.hi, (center + (hi - center) * scale - extent) / parallax)
  }
  return range
}

export function fitsRange({ lo, hi }: Range): boolean {
  return lo <= hi + EPSILON
}

export function clampToRange(value: number, { lo, hi }: Range): number {
  return lo > hi ? (lo + hi) / 2 : clamp(value, lo, hi)
}
