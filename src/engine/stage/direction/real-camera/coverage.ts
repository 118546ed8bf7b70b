import { finiteOr, positiveOr } from '@engine/base/numbers'
import type { StageMetrics } from '@engine/content/stage/design-scale'
import { projectRealCameraPoint } from '@engine/content/stage/real-camera'
import type { RealCameraCoverLayer, RealCameraPose, RealCameraView } from '@engine/types/camera'
import { clampToRange, type Range } from './cover-range'

const SMALLEST_ANGLE = 0.000000001

/** The screen, and the scene layers that must go on filling it. */
export interface CoveredScreen extends StageMetrics {
  cover: readonly RealCameraCoverLayer[]
}

/** The view of a pose alone: nothing is clamped, and the ordinary camera is left out. */
export function realCameraPoseView(pose: RealCameraPose, screen: StageMetrics): RealCameraView {
  const scale = positiveOr(screen.designScale, 1)
  return {
    centerX: screen.screenWidth / 2,
    centerY: screen.screenHeight / 2,
    cameraX: pose.x * scale,
    cameraY: pose.y * scale,
    panX: pose.panX * scale,
    panY: pose.panY * scale,
    z: pose.z,
    zoom: pose.zoom,
  }
}

/** The part of the screen's plane that every cover layer fills; without layers it is endless. */
function coveredArea(pose: RealCameraPose, screen: CoveredScreen): { x: Range; y: Range } {
  const view = realCameraPoseView(pose, screen)
  const x = { lo: -Infinity, hi: Infinity }
  const y = { lo: -Infinity, hi: Infinity }
  for (const { left, top, right, bottom, depth } of screen.cover) {
    const start = projectRealCameraPoint(left, top, depth, view)
    const end = projectRealCameraPoint(right, bottom, depth, view)
    x.lo = Math.max(x.lo, start.x)
    x.hi = Math.min(x.hi, end.x)
    y.lo = Math.max(y.lo, start.y)
    y.hi = Math.min(y.hi, end.y)
  }
  return { x, y }
}

/** How many pixels the edge of a cover layer has come into the screen. */
export function realCameraCoverExposure(pose: RealCameraPose, screen: CoveredScreen): number {
  const { x, y } = coveredArea(pose, screen)
  return Math.max(0, x.lo, y.lo, screen.screenWidth - x.hi, screen.screenHeight - y.hi)
}

/**
 * The pose, panned just enough to keep the cover layers' edges out of view. Both ends of a move are covered, but on the
 * way the zoom grows geometrically and falls behind the pan, which grows linearly.
 */
export function keepCovered(pose: RealCameraPose, screen: CoveredScreen): RealCameraPose {
  const { x, y } = coveredArea(pose, screen)
  const shiftX = clampToRange(0, { lo: screen.screenWidth - x.hi, hi: -x.lo })
  const shiftY = clampToRange(0, { lo: screen.screenHeight - y.hi, hi: -y.lo })
  if (shiftX === 0 && shiftY === 0) return pose
  return { ...pose, panX: pose.panX + shiftX / screen.designScale, panY: pose.panY + shiftY / screen.designScale }
}

/** The scale about the middle at which the cover layers fill the screen when the picture is turned by `angle`. */
function requiredCoverScale(pose: RealCameraPose, angle: number, screen: CoveredScreen): number {
  const { x, y } = coveredArea(pose, screen)
  const halfWidth = screen.screenWidth / 2
  const halfHeight = screen.screenHeight / 2
  const cos = Math.abs(Math.cos(angle))
  const sin = Math.abs(Math.sin(angle))
  const scale = Math.max(
    scaleToReach(halfWidth * cos + halfHeight * sin, x, halfWidth),
    scaleToReach(halfWidth * sin + halfHeight * cos, y, halfHeight),
  )
  return finiteOr(scale, 1)
}

/** The screen's turned corners reach equally far to both sides. An edge that has crossed the middle is past helping. */
function scaleToReach(reach: number, covered: Range, middle: number): number {
  const scaleFor = (extent: number) => (extent > 0 ? reach / extent : 1)
  return Math.max(1, scaleFor(middle - covered.lo), scaleFor(covered.hi - middle))
}

/** How much a tilted picture must grow so that the tilt uncovers no corner. */
export function computeRealCameraTiltOverscan(pose: RealCameraPose, angle: number, screen: CoveredScreen): number {
  if (!Number.isFinite(angle) || Math.abs(angle) < SMALLEST_ANGLE) return 1
  return Math.max(1, requiredCoverScale(pose, angle, screen) / requiredCoverScale(pose, 0, screen))
}
