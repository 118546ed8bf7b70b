import { CAMERA_OBJECT_KEY } from '@engine/content/performance/object-keys'
import type { QEVEngine } from '@engine/types/engine'
import type { PerformanceCuePlan } from '../planning/cue-plan'
import { finishCameraMotion } from './finish-running'

const movesCamera = ({ objectKeys }: PerformanceCuePlan) => objectKeys.includes(CAMERA_OBJECT_KEY)

/**
 * A move starts at the moment at which the one before it ends, when that one may still lack its last frame. Cut off
 * there, the camera would stop short of where a load puts it.
 */
export function finishCameraMoveBefore(
  plan: PerformanceCuePlan,
  plans: readonly PerformanceCuePlan[],
  engine: QEVEngine,
): void {
  if (!movesCamera(plan)) return
  const earlier = plans.slice(0, plan.index).findLast(movesCamera)
  if (earlier && earlier.end <= plan.start) finishCameraMotion(engine)
}

/** The same, for what follows the whole timeline. */
export function finishCameraMoveAtEnd(
  plans: readonly PerformanceCuePlan[],
  durationMs: number,
  engine: QEVEngine,
): void {
  const last = plans.findLast(movesCamera)
  if (last && last.end >= durationMs) finishCameraMotion(engine)
}
