import type { Mover } from '@engine/base/mover'
import { mapSceneAnchor } from '@engine/content/stage/scene-cue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { SceneData } from '@engine/types/scene'
import type { StageAnimationSceneCue } from '@engine/types/stage-clip'
import { log } from '../log'

/** Changes the scene; inside a seek the change is only recorded. A camera reset happens at once either way. */
export async function applyStageAnimationSceneCue(
  engine: QEVEngine,
  cue: StageAnimationSceneCue,
  { animated, isSubstitute, mover }: { animated: boolean; isSubstitute?: boolean; mover: Mover },
): Promise<void> {
  const { sceneId, layers } = cue
  if (!layers?.length) return log.warn(`场景段 ${cue.id} 缺少场景图层，已跳过。`)
  const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const isInSeek = scenes.isSeekSceneTransactionActive()
  if (!isInSeek) {
    const stageLayers = layers.map(({ id, uri, distance = 1, offset }) => ({ id, assetPath: uri, distance, offset }))
    director.applyScene(sceneId, stageLayers)
  }
  if (cue.resetCamera) void director.resetCamera({ mover })

  const scene = { ...sceneRecordOf(cue), animated }
  if (isInSeek) return scenes.changeScene(scene, { deferMaterialization: true })
  await scenes.changeScene(scene, { isSubstitute })
  director.renderNow()
}

/** Two cues with equal records put the same scene on stage in the same way. */
export function sceneRecordOf(cue: StageAnimationSceneCue): SceneData {
  return {
    sceneId: cue.sceneId,
    layers: cue.layers ?? [],
    transition_mode: cue.transitionMode,
    transition_duration: cue.transitionDuration,
    transition_options: cue.transitionOptions,
    wait_for_complete: true,
    reset_camera: cue.resetCamera,
    display_type: cue.displayType ?? 'cover',
    position: cue.position ?? '(center,center)',
    anchor: mapSceneAnchor(cue.anchor),
    size: cue.size,
    lighting: cue.lighting,
  }
}
