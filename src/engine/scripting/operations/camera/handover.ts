/** The camera has several authors. Before one of them writes, it tells the others what it takes over. */
import { definedCameraFields, isObjectCameraProperty } from '@engine/content/stage/camera'
import { isExecutableStageAnimationSceneCue } from '@engine/content/stage/clip-event'
import { normalizeStageAnimationClipForPlayback } from '@engine/content/stage/clip-playback'
import { sceneTrackCameraField, stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import type { CameraPatch, CameraTarget } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { StageAnimationClip, StageAnimationTrack } from '@engine/types/stage-clip'

/** Stands for every field of the camera. */
const WHOLE_CAMERA = '*'

/** Running clips stop writing the fields of the patch. */
export function prepareForCameraPatch(engine: QEVEngine, patch: CameraPatch): void {
  const fields = new Set(definedCameraFields(patch))
  if (fields.size === 0) return
  engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).suppressStageAnimationCameraForExternalPatch(fields)
}

/** Whatever else drives the camera lets go of it, or its next frame would undo the reset. */
export function prepareForCameraReset(engine: QEVEngine): void {
  engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).suppressStageAnimationCameraForReset()
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  characters.completePortraitFocusAnimations()
  characters.releasePortraitFocusCameraOwnership()
}

/** What the camera will see when all that moves it is over, as a load has it. */
export function arrivingCameraTargets(engine: QEVEngine): readonly CameraTarget[] {
  const { camera } = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  return engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).getArrivingCameraTargets(camera.getArrivingTargets())
}

/** Binds the characters on stage and those that a seek has only recorded so far. */
export function bindCharactersToCamera(engine: QEVEngine): void {
  engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).bindCharactersToCamera()
}

/** The fields of the stage camera that a clip writes, with "*" for a scene cue that resets it. */
export function stageAnimationGlobalCameraFields(clip: StageAnimationClip): Set<string> {
  const { tracks, events } = normalizeStageAnimationClipForPlayback(clip)
  return new Set([
    ...tracks.flatMap(cameraFieldsOfTrack),
    ...events.flatMap((event) => {
      if (event.type === 'cameraPatch') return Object.keys(event.patch)
      return event.type === 'sceneCue' && event.resetCamera && isExecutableStageAnimationSceneCue(event)
        ? [WHOLE_CAMERA]
        : []
    }),
  ])
}

function cameraFieldsOfTrack(track: StageAnimationTrack): string[] {
  const { property, keyframes } = track
  if (keyframes.length === 0) return []
  return stageAnimationTrackTargets(track).flatMap(({ kind }) => {
    if (kind === 'camera') return [property, 'targets']
    if (kind !== 'scene' || isObjectCameraProperty(property)) return []
    return [sceneTrackCameraField(property), 'targets']
  })
}
