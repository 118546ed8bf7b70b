import type { StageSprite } from '@engine/types/sprite'
import type { RemovalTarget } from './character-ids'
import type { CharacterParts } from './character-parts'
import { leaveRealCamera } from './leave-real-camera'
import { resolveMotionTween } from './motion/motion-tweens'
import { runInBackground } from './run-in-background'

/** Waits for the exit unless its motion says not to. One that is under way is not begun anew. */
export async function removeCharacter(parts: CharacterParts, target: RemovalTarget): Promise<void> {
  const { exits } = parts.stage
  const sprite = parts.stage.getSprite(target.id)
  const exit = target.animated === false ? undefined : sprite && exits.get(sprite)
  let removal: Promise<void>
  if (sprite && exit) removal = endExitInTime(parts, target, sprite, exit)
  else {
    leaveRealCamera(parts, target.id)
    removal = takeOffStage(parts, target, releaseCharacter(parts, target.id))
    if (sprite) exits.set(sprite, removal)
  }
  if (target.exitMotion?.waitForComplete === false) runInBackground(removal, '非阻塞立绘退场失败')
  else await removal
}

/** The exit under way gets no more time than the newly requested one would take. */
async function endExitInTime(
  parts: CharacterParts,
  { id, exitMotion }: RemovalTarget,
  sprite: StageSprite,
  exit: Promise<void>,
): Promise<void> {
  const { engine, exits } = parts.stage
  const { duration } = resolveMotionTween(parts.stage, sprite, 'exit', exitMotion)
  await Promise.race([exit, engine.getPerformanceAnimationClock().delay(duration)])
  if (exits.get(sprite) === exit) finishExit(parts, id)
}

/** Cuts an exit short, so that a show finds an empty place as it would after a load. */
export function finishExit(parts: CharacterParts, id: string): void {
  const { stage } = parts
  if (stage.getSprite(id) === stage.getStandingSprite(id)) return
  releaseCharacter(parts, id)
  runInBackground(stage.layer.removeSprite(id, false), '非阻塞立绘退场失败')
  stage.director.stageCharacter.hideCharacter(id)
}

/** Ends and forgets all that is kept for the character. Returns a check that no request has come since. */
export function releaseCharacter(
  { stage, motion, placements, poses, focus }: CharacterParts,
  id: string,
): () => boolean {
  const isLatest = stage.beginRequest(id)
  focus.invalidateTarget(id)
  motion.settleEntryForReplacement(id)
  placements.stop(id)
  poses.forget(id)
  stage.pendingLayoutBases.delete(id)
  return isLatest
}

async function takeOffStage(
  { stage, motion }: CharacterParts,
  { id, animated = true, exitMotion }: RemovalTarget,
  isLatest: () => boolean,
): Promise<void> {
  const sprite = stage.getSprite(id)
  if (sprite) sprite.isLeaving = true
  try {
    if (animated && sprite && stage.isCameraBound(id)) {
      await motion.exitThroughCamera(sprite, exitMotion)
      if (isLatest()) await stage.layer.removeSprite(id, false)
    } else {
      await stage.layer.removeSprite(id, animated, exitMotion)
    }
  } finally {
    if (sprite) stage.exits.delete(sprite)
    // The layer drops the sprite even when its exit fails.
    if (isLatest() && !stage.getSprite(id)) stage.director.stageCharacter.hideCharacter(id)
  }
}
