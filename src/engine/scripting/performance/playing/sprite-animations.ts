import type { QEVEngine } from '@engine/types/engine'
import { OPAnimateSprite } from '../../operations/stage/animate-sprite'
import type { PerformanceCuePlan } from '../planning/cue-plan'
import type { SegmentContent } from '../segment-content'

/**
 * What changes a sprite starts at the moment at which its animation ends, when that one may still lack its last frame.
 * Drawn later, the frame would undo the change.
 */
export function finishSpriteAnimationBefore(
  { index, start, objectKeys }: PerformanceCuePlan,
  content: SegmentContent,
  engine: QEVEngine,
): void {
  const earlier = content.plans
    .slice(0, index)
    .findLast(
      (plan) => plan.objectKeys.some((key) => objectKeys.includes(key)) && animationsOf(plan, content).length > 0,
    )
  if (earlier && earlier.end <= start) finishAnimations([earlier], content, engine)
}

/** The same, for what follows the whole timeline. */
export function finishSpriteAnimations(content: SegmentContent, engine: QEVEngine): void {
  finishAnimations(content.plans, content, engine)
}

function finishAnimations(plans: readonly PerformanceCuePlan[], content: SegmentContent, engine: QEVEngine): void {
  for (const plan of plans) for (const animation of animationsOf(plan, content)) animation.finish(engine)
}

function animationsOf({ bodyIndices }: PerformanceCuePlan, content: SegmentContent): OPAnimateSprite[] {
  return bodyIndices.map((index) => content.runnable(index)).filter((node) => node instanceof OPAnimateSprite)
}
