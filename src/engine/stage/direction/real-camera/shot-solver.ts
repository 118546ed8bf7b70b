import { clamp, clamp01, finiteOr, isFiniteNumber, lerp, positiveOr } from '@engine/base/numbers'
import type { StageMetrics } from '@engine/content/stage/design-scale'
import { MIN_DEPTH, normalizeDepth } from '@engine/content/stage/real-camera'
import { normalizeRealCameraShot } from '@engine/content/stage/real-camera-shot'
import type { RealCameraCoverLayer, RealCameraPose, RealCameraShot, RealCameraSubject } from '@engine/types/camera'
import { bisect, type ShotGeometry, type ShotTrial, tryShot } from './shot-trial'

/** The eye line lies this share of the subject's height below its top. */
const EYE_LINE_RATIO = 0.2
/** Shares of the width, off the middle: up to the first a subject has no side, from the second on it fully has. */
const CENTERED_RATIO = 0.05
const FULL_SIDE_RATIO = 0.15
const MAX_DOLLY_COVER_RATIO = 0.8
const MAX_DOLLY_SUBJECT_RATIO = 0.95
const MAX_MAGNIFICATION = 1000
const FRAMING_BISECTION_STEPS = 20
const SEARCH_STEPS = 12
const SAME_MISS_PX = 0.5

export interface RealCameraSolverInput extends StageMetrics {
  shot?: Partial<RealCameraShot>
  subject?: RealCameraSubject
  focusDepth?: number
  cover: readonly RealCameraCoverLayer[]
}

/** From -1 for a subject on the left to 1 for one on the right. */
export function realCameraFramingSide(centerX: number, width: number): number {
  if (width <= 0 || !Number.isFinite(centerX)) return 0
  const offCenter = (centerX - width / 2) / width
  return Math.sign(offCenter) * clamp01((Math.abs(offCenter) - CENTERED_RATIO) / (FULL_SIDE_RATIO - CENTERED_RATIO))
}

/** Never below 1: the camera does not draw back past its rest position, where backgrounds end. */
function resolveRealCameraMagnification(
  size: number,
  subject: RealCameraSubject | undefined,
  screenHeight: number,
): number {
  if (!subject) return 1
  const height = finiteOr(subject.bottom, 0) - finiteOr(subject.top, 0)
  return clamp(height > 1 && screenHeight > 0 ? (size * screenHeight) / height : size, 1, MAX_MAGNIFICATION)
}

/** The pose that frames the subject inside the safe area while every cover layer still fills the screen. */
export function solveRealCameraShot(input: RealCameraSolverInput): RealCameraPose {
  const shot = normalizeRealCameraShot(input.shot)
  const geometry = resolveGeometry(input, shot)
  const magnification = resolveRealCameraMagnification(shot.size, input.subject, geometry.height)
  const { x, y, lens } = chooseTrial(geometry, magnification, shot.approach)
  const designScale = positiveOr(input.designScale, 1)
  const pose = {
    x: x.camera / designScale,
    y: y.camera / designScale,
    panX: x.pan / designScale,
    panY: y.pan / designScale,
    z: lens.z,
    zoom: lens.zoom,
  }
  if (!isFiniteNumber(input.focusDepth)) return { ...pose, aperture: 0 }
  return { ...pose, focus: Math.max(MIN_DEPTH, input.focusDepth), aperture: shot.aperture }
}

function resolveGeometry(input: RealCameraSolverInput, shot: RealCameraShot): ShotGeometry {
  const { subject } = input
  const width = positiveOr(input.screenWidth, 0)
  const height = positiveOr(input.screenHeight, 0)
  const cover = input.cover.filter(({ left, top, right, bottom, depth }) => depth > 0 && right > left && bottom > top)
  const depth = normalizeDepth(subject?.depth)
  const subjectX = finiteOr(subject?.centerX, width / 2)
  const side = subject && shot.framingMode === 'screen' ? 1 : realCameraFramingSide(subjectX, width)
  return {
    width,
    height,
    hasSubject: subject !== undefined,
    depth,
    subjectX,
    eyeLineY: lerp(finiteOr(subject?.top, height / 2), finiteOr(subject?.bottom, height / 2), EYE_LINE_RATIO),
    targetX: width / 2 + side * shot.framing * width,
    headroomPx: shot.headroom * height,
    maxDolly: Math.min(depth * MAX_DOLLY_SUBJECT_RATIO, ...cover.map((layer) => layer.depth * MAX_DOLLY_COVER_RATIO)),
    horizontalCover: cover.map((layer) => ({ lo: layer.left, hi: layer.right, depth: layer.depth })),
    verticalCover: cover.map((layer) => ({ lo: layer.top, hi: layer.bottom, depth: layer.depth })),
  }
}

/** To get the subject into the safe area it gives up approach first, then magnification. */
function chooseTrial(geometry: ShotGeometry, magnification: number, approach: number): ShotTrial {
  const wanted = tryShot(geometry, magnification, approach)
  if (wanted.isFramed) return wanted
  return (
    largestFramed(0, approach, (lesser) => tryShot(geometry, magnification, lesser)) ??
    largestFramed(1, magnification, (lesser) => tryShot(geometry, lesser, approach)) ??
    leastMissing(geometry, wanted, approach)
  )
}

function largestFramed(least: number, wanted: number, trialAt: (value: number) => ShotTrial): ShotTrial | undefined {
  const isFramed = (value: number) => trialAt(value).isFramed
  if (wanted <= least || !isFramed(least)) return undefined
  return trialAt(bisect(least, wanted, FRAMING_BISECTION_STEPS, isFramed))
}

/** Among trials that miss alike, the magnification nearest the wanted one wins. */
function leastMissing(geometry: ShotGeometry, wanted: ShotTrial, approach: number): ShotTrial {
  const shortfall = (trial: ShotTrial) => Math.abs(wanted.magnification - trial.magnification)
  let best = wanted
  for (let step = 0; step <= SEARCH_STEPS; step++) {
    for (const candidate of [approach, 0]) {
      const trial = tryShot(geometry, lerp(1, wanted.magnification, step / SEARCH_STEPS), candidate)
      const gain = best.miss - trial.miss
      if (gain > SAME_MISS_PX || (gain >= -SAME_MISS_PX && shortfall(trial) < shortfall(best))) best = trial
    }
  }
  return best
}
