import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
import type { StageSprite } from '@engine/types/sprite'
import type { StageSceneState } from '@engine/types/stage'
import type { SpriteTarget, StageAnimationObjectTarget } from '@engine/types/stage-clip'

export function getStageAnimationSprite(engine: QEVEngine, target: SpriteTarget): StageSprite | undefined {
  if (target.kind === 'character') {
    return engine.getRenderLayer(QEVRenderLayers.NormalCharacter).getSprite(target.characterId)
  }
  const spriteId = QEV_SPRITE_ID_WITH_SCENE(target.sceneId ?? QEV_DEFAULT_SCENE_ID, target.layerId)
  return engine.getRenderLayer(QEVRenderLayers.Scene).getSprite(spriteId)
}

/** The stage snapshot does not tell: a seek does not publish its scenes before it commits. */
export function isStageAnimationSceneActive(engine: QEVEngine, sceneId: string): boolean {
  return engine.getSubSystem(QEVEngineSubSystem.SceneSystem).getStorySceneId() === sceneId
}

/** A scene stands for its layers while it is the one shown, and for nothing otherwise. */
export function expandToSpriteTargets(target: StageAnimationObjectTarget, shown: StageSceneState): SpriteTarget[] {
  if (target.kind !== 'scene') return [target]
  const { sceneId } = target
  return sceneId === shown.id ? shown.layers.map(({ id }) => ({ kind: 'sceneLayer', sceneId, layerId: id })) : []
}
