import { CAMERA_FIELDS } from '@engine/content/stage/camera'
import { mapSceneAnchor } from '@engine/content/stage/scene-cue'
import type { CameraField } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { SceneData } from '@engine/types/scene'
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
    suppressed = NO_SUPPRESSED_STAGE_CAMERA_FIELDS,
  }: { animated: boolean; isSubstitute?: boolean; suppressed?: SuppressedCamera },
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
  await scenes.changeScene(scene, { isSubstitute })
  director.renderNow()
}

/**
 * For a scene to which the story did not wait to come: it appears only if none of the pictures of its successor can be
 * loaded. `onCome` is called just before.
 */
export async function standInForMissingScene(
  engine: QEVEngine,
  cue: StageAnimationSceneCue,
  options: { animated: boolean; onCome(): void },
): Promise<void> {
  const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const run = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
  for (let arrival = scenes.waitForSceneLayers(); arrival; arrival = scenes.waitForSceneLayers()) await arrival
  const successorId = scenes.getStorySceneId()
  // The director drops a scene that turns out to have no picture.
  if (run.aborted || successorId === undefined || successorId === director.getSnapshot().scene.id) return
  options.onCome()
  const record = { ...cue, resetCamera: undefined }
  await applyStageAnimationSceneCue(engine, record, { animated: options.animated, isSubstitute: true })
}

/** A reset spares what others have taken over since the clip began: a load makes their changes after it. */
export function resettableCameraFields(suppressed: SuppressedCamera): CameraField[] {
  return suppressed.has('reset') ? [] : CAMERA_FIELDS.filter((field) => !suppressed.has(field))
}

export function resetCameraForScene(engine: QEVEngine, suppressed: SuppressedCamera): void {
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const fields = resettableCameraFields(suppressed)
  if (fields.length === 0) return
  if (fields.length === CAMERA_FIELDS.length) {
    void director.resetCamera()
    return
  }
  if (!suppressed.hasObjectLenses) director.clearScopedCameraEffects()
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
