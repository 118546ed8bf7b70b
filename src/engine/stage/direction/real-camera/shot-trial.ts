import { clamp01, lerp } from '@engine/base/numbers'
import {
  type CoverInterval,
  cameraRange,
  clampToRange,
  coverRange,
  EPSILON,
  fitsRange,
  type Lens,
  lensFor,
  panToTarget,
  type ShotAxis,
} from './cover-range'

/** The share of the screen height to which a close shot brings the eye line. */
const EYE_TARGET_RATIO = 0.36
/** The magnification above 1 over which the eye line travels there. */
const EYE_BLEND_RANGE = 0.8
const MAX_EXTRA_ZOOM = 1.3
const ZOOM_BISECTION_STEPS = 24
/** The safe area, in shares of the screen: this margin at the sides and at the top, down to `SAFE_BOTTOM`. */
const SAFE_MARGIN = 0.1
const SAFE_BOTTOM = 0.75

/** What all trials of one shot have in common, in stage pixels. Without a subject the middle stands in for one. */
export interface ShotGeometry {
  width: number
  height: number
  hasSubject: boolean
  depth: number
  subjectX: number
  eyeLineY: number
  targetX: number
  headroomPx: number
  maxDolly: number
  horizontalCover: readonly CoverInterval[]
  verticalCover: readonly CoverInterval[]
}

interface AxisPose {
  camera: number
  pan: number
  /** Where the subject ends up. */
  onScreen: number
}

export interface ShotTrial {
  magnification: number
  lens: Lens
  x: AxisPose
  y: AxisPose
  /** How many pixels the subject lies outside the safe area. */
  miss: number
  isFramed: boolean
}

/** The best pose for one magnification and approach that keeps the backgrounds covering the screen. */
export function tryShot(geometry: ShotGeometry, magnification: number, approach: number): ShotTrial {
  const { width, height, depth, subjectX, eyeLineY, targetX, hasSubject } = geometry
  const z = Math.min(depth * (1 - 1 / magnification ** approach), geometry.maxDolly)
  const eyeBlend = hasSubject ? clamp01((magnification - 1) / EYE_BLEND_RANGE) : 0
  const horizontal: ShotAxis = {
    center: width / 2,
    extent: width,
    subject: subjectX,
    target: targetX,
    preferred: (subjectX - width / 2) * depth - (targetX - width / 2) * (depth - z),
    intervals: geometry.horizontalCover,
  }
  const vertical: ShotAxis = {
    center: height / 2,
    extent: height,
    subject: eyeLineY,
    target: lerp(eyeLineY, height * EYE_TARGET_RATIO, eyeBlend) + geometry.headroomPx,
    preferred: (eyeLineY - height / 2) * depth,
    intervals: geometry.verticalCover,
  }

  const baseZoom = Math.max(1, (magnification * (depth - z)) / depth)
  const lens = chooseLens(horizontal, vertical, (extraZoom) => lensFor(depth, z, baseZoom * extraZoom))
  const x = resolveAxis(horizontal, lens)
  const y = resolveAxis(vertical, lens)
  const miss = hasSubject
    ? distanceOutside(x.onScreen, width * SAFE_MARGIN, width * (1 - SAFE_MARGIN)) +
      distanceOutside(y.onScreen, height * SAFE_MARGIN, height * SAFE_BOTTOM)
    : 0
  return { magnification, lens, x, y, miss, isFramed: miss <= EPSILON }
}

/** Adds the least zoom under which a true sideways move, with its parallax, shows no edge of a background. */
function chooseLens(horizontal: ShotAxis, vertical: ShotAxis, lensAt: (extraZoom: number) => Lens): Lens {
  const judge = (extraZoom: number) => {
    const lens = lensAt(extraZoom)
    const range = coverRange(horizontal, lens)
    if (!fitsRange(range) || !fitsRange(coverRange(vertical, lens))) return 'uncovered'
    return distanceOutside(horizontal.preferred, range.lo, range.hi) <= EPSILON ? 'clean' : 'covered'
  }
  if (judge(1) === 'clean') return lensAt(1)
  const atMost = judge(MAX_EXTRA_ZOOM)
  if (atMost !== 'clean') return lensAt(atMost === 'covered' ? MAX_EXTRA_ZOOM : 1)
  return lensAt(bisect(MAX_EXTRA_ZOOM, 1, ZOOM_BISECTION_STEPS, (extraZoom) => judge(extraZoom) === 'clean'))
}

/** Covering the screen comes before hitting the target. */
function resolveAxis(axis: ShotAxis, lens: Lens): AxisPose {
  const range = coverRange(axis, lens)
  const hitsTarget = fitsRange(range)
  const camera = hitsTarget
    ? clampToRange(axis.preferred, range)
    : clampToRange(-panToTarget(axis, lens, 0) / lens.parallax, cameraRange(axis, lens))
  const pan = hitsTarget ? panToTarget(axis, lens, camera) : 0
  const onScreen = axis.center + (axis.subject - axis.center) * lens.scale - camera * lens.parallax + pan
  return { camera, pan, onScreen }
}

function distanceOutside(value: number, min: number, max: number): number {
  return Math.max(0, min - value, value - max)
}

/** The value nearest to `bad` that is known to be good after that many halvings. */
export function bisect(good: number, bad: number, steps: number, isGood: (value: number) => boolean): number {
  if (steps === 0) return good
  const middle = (good + bad) / 2
  return isGood(middle) ? bisect(middle, bad, steps - 1, isGood) : bisect(good, middle, steps - 1, isGood)
}
