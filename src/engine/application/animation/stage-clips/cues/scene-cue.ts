import { CAMERA_FIELDS } from '@engine/content/stage/camera'
import { mapSceneAnchor } from '@engine/content/stage/scene-cue'
import type { CameraField } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { SceneData, SceneMutationOptions } from '@engine/types/scene'
import type { StageAnimationSceneCue } from '@engine/types/stage-clip'
import { NO_SUPPRESSED_STAGE_CAMERA_FIELDS, type SuppressedCamera } from '../camera-suppression'
import { log } from '../log'

/** Changes the scene; inside a seek the change is only recorded. A camera reset happens at once either way. */
export async function applyStageAnimationSceneCue(
  engine: QEVEngine,
  cue: StageAnimationSceneCue,
  {
    animated,
    isSubstitute,
    orElse,
    suppressed = NO_SUPPRESSED_STAGE_CAMERA_FIELDS,
  }: { animated: boolean; suppressed?: SuppressedCamera } & Pick<SceneMutationOptions, 'isSubstitute' | 'orElse'>,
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
  if (cue.resetCamera) resetCameraForScene(engine, suppressed)

  const scene = { ...sceneRecordOf(cue), animated }
  if (isInSeek) return scenes.changeScene(scene, { deferMaterialization: true })
  await scenes.changeScene(scene, { isSubstitute, orElse })
  director.renderNow()
}

/** A reset spares what others have taken over since the clip began: a load makes their changes after it. */
export function resettableCameraFields(suppressed: SuppressedCamera): CameraField[] {
  return suppressed.has('reset') ? [] : CAMERA_FIELDS.filter((field) => !suppressed.has(field))
}

export function resetCameraForScene(engine: QEVEngine, suppressed: SuppressedCamera): void {
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const fields = resettableCameraFields(suppressed)
  if (fields.length === 0) return
  if (fields.length === CAMERA_FIELDS.length && !suppressed.sparesObjectLenses) {
    void director.resetCamera()
    return
  }
  if (!suppressed.sparesObjectLenses) director.clearScopedCameraEffects()
  director.restoreCameraPatch({}, fields)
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
