import type { StageAnimationTarget } from '@engine/types/stage-clip'
import { distinctBy } from '../members'

/** Two targets with the same key are the same object. */
export function stageAnimationTargetKey(target: StageAnimationTarget): string {
  switch (target.kind) {
    case 'camera':
      return 'camera'
    case 'scene':
      return `scene:${target.sceneId}`
    case 'character':
      return `character:${target.characterId}`
    case 'sceneLayer':
      return `sceneLayer:${target.sceneId ?? ''}:${target.layerId}`
  }
}

/** Keeps the first of every object, in order. */
export function distinctTargets<Target extends StageAnimationTarget>(targets: readonly Target[]): Target[] {
  return distinctBy(targets, stageAnimationTargetKey)
}
