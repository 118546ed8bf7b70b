import { clamp, clamp01, finiteOr } from '@engine/base/numbers'
import type { StageMetrics } from '@engine/content/stage/design-scale'
import { NEAR_CLIP_RATIO, normalizeDepth, projectRealCameraPoint } from '@engine/content/stage/real-camera'
import type { RealCameraPose } from '@engine/types/camera'
import { EPSILON } from './cover-range'
import { type CoveredScreen, realCameraCoverExposure, realCameraPoseView } from './coverage'
import { bisect } from './shot-trial'

/** A swing across this share of the screen's width gets all of its arc and roll. */
const FULL_SWING_RATIO = 0.35
const MAX_DOLLY_RATIO = 0.95
/** A move that changes the subject's size by 12 % is a push or pull already, and gets no arc. */
const ARC_PUSH_FADE = Math.log(1.12)
const ARC_SEARCH_STEPS = 12
const EXPOSURE_TOLERANCE_PX = 0.5

/** A change of pose, judged on the plane at `depth`. */
interface Swing {
  from: RealCameraPose
  to: RealCameraPose
  depth: number
}

/** How many pixels to the right the swing moves what was in the middle of the screen. */
function realCameraSwingShift({ from, to, depth }: Swing, screen: StageMetrics): number {
  const fromView = realCameraPoseView(from, screen)
  const { centerX, centerY } = fromView
  const middle = projectRealCameraPoint(centerX, centerY, depth, fromView)
  const shownX = centerX + (centerX - middle.x) / middle.scale
  return finiteOr(projectRealCameraPoint(shownX, centerY, depth, realCameraPoseView(to, screen)).x - centerX, 0)
}

/** From -1 for a full swing that moves the picture left to 1 for one that moves it right. */
export function measureRealCameraSwing(swing: Swing, screen: StageMetrics): number {
  const shift = realCameraSwingShift(swing, screen)
  return Math.abs(shift) < EPSILON ? 0 : clamp(shift / (screen.screenWidth * FULL_SWING_RATIO), -1, 1)
}

/** The speed of one frame of a follow, from -1 to 1, against the top speed of a follow across a full swing. */
export function realCameraFollowSwingLevel(
  swing: Swing,
  screen: StageMetrics,
  dtSeconds: number,
  omega: number,
): number {
  if (dtSeconds <= 0) return 0
  const fullSpeed = (screen.screenWidth * FULL_SWING_RATIO * omega) / Math.E
  return clamp(realCameraSwingShift(swing, screen) / dtSeconds / fullSpeed, -1, 1)
}

export function realCameraSwingBell(progress: number): number {
  return Math.sin(Math.PI * clamp01(progress)) ** 2
}

/** How much of its arc a swing keeps, from 0 to 1. */
export function realCameraArcPushFade({ from, to, depth }: Swing): number {
  const plane = normalizeDepth(depth)
  const magnification = ({ z, zoom }: RealCameraPose) => (zoom * plane) / Math.max(plane - z, plane * NEAR_CLIP_RATIO)
  const push = Math.abs(Math.log(magnification(to) / magnification(from)))
  return Number.isFinite(push) ? Math.max(0, 1 - push / ARC_PUSH_FADE) ** 2 : 0
}

/** Draws the camera back from the plane, or for a negative amount pushes it in, as far as the background allows. */
export function applyRealCameraArc(
  pose: RealCameraPose,
  { amount, depth }: { amount: number; depth: number },
  screen: CoveredScreen,
): RealCameraPose {
  const plane = normalizeDepth(depth)
  const gap = plane - pose.z
  if (Math.abs(amount) < EPSILON || gap <= plane * NEAR_CLIP_RATIO) return pose

  const arced = (share: number) => ({
    ...pose,
    z: Math.min(plane - gap / Math.max(0.001, 1 - amount * share), plane * MAX_DOLLY_RATIO),
  })
  const limitPx = realCameraCoverExposure(pose, screen) + EXPOSURE_TOLERANCE_PX
  const fits = (share: number) => realCameraCoverExposure(arced(share), screen) <= limitPx
  const share = fits(1) ? 1 : bisect(0, 1, ARC_SEARCH_STEPS, fits)
  return share > 0 ? arced(share) : pose
}
