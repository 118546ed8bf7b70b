// What must happen before the camera is changed or reset. Which motion then writes a value, `base/mover.ts` decides.
import { isObjectCameraProperty } from '@engine/content/stage/camera'
import { isExecutableStageAnimationSceneCue } from '@engine/content/stage/clip-event'
import { normalizeStageAnimationClipForPlayback } from '@engine/content/stage/clip-playback'
import { sceneTrackCameraField, stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import type { CameraTarget } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { StageAnimationClip, StageAnimationTrack } from '@engine/types/stage-clip'

/** Stands for every field of the camera. */
const WHOLE_CAMERA = '*'

/** Clips that are being previewed start afresh from the camera as it will be. */
export function prepareForCameraPatch(engine: QEVEngine): void {
  engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).invalidateStageAnimationPreviewForExternalCameraAuthor()
}

/** The focus lets go of the camera, or its next frame would undo the reset. */
export function prepareForCameraReset(engine: QEVEngine): void {
  prepareForCameraPatch(engine)
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  characters.completePortraitFocusAnimations()
  characters.releasePortraitFocusCameraOwnership()
}

/**
 * Binds the characters on stage and those that a seek has only recorded so far, if the camera is to see them. Without
 * targets of its own a change keeps those that the camera has, or is getting back from a reset.
 */
export function bindCharactersToCamera(engine: QEVEngine, targets: readonly CameraTarget[] | undefined): void {
  const { camera } = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  if (!(targets ?? camera.getArrivingCamera().targets).includes('characters')) return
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
