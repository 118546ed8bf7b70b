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
  const earlier = plans.slice(0, plan.index).findLast(movesCamera)
  if (!earlier) return
  // A line may move the camera too. Long after the earlier move, what runs is another line's, and goes on.
  const isOver = movesCamera(plan) ? earlier.end <= plan.start : plan.text && earlier.end === plan.start
  if (isOver) finishCameraMotion(engine)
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
