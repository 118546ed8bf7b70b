import { isOneOf } from '@engine/content/read'
import { CAMERA_FIELDS, isObjectCameraProperty } from '@engine/content/stage/camera'
import { isExecutableStageAnimationSceneCue, willStartStageAnimationShake } from '@engine/content/stage/clip-event'
import { sceneTrackCameraField, stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import { stageAnimationTargetKey } from '@engine/content/stage/target-key'
import type { StageSceneState } from '@engine/types/stage'
import type {
  StageAnimationAudioCue,
  StageAnimationClip,
  StageAnimationEvent,
  StageAnimationTarget,
  StageAnimationTrack,
} from '@engine/types/stage-clip'
import { expandToSpriteTargets } from './targets'

const SCENE_CHANNEL = 'stage:scene-cue'
const CAMERA_CHANNEL_PREFIX = 'camera:'
/** Held by a clip whose scene cue resets the camera. */
const WHOLE_CAMERA_CHANNEL = 'camera:*'

/** What a clip takes for itself while it plays. */
export interface ClipClaim {
  id: string
  /** One key for each stage value that the clip writes. */
  channels: ReadonlySet<string>
  /** Names the camera targets that the clip frames; null when it sets none. */
  cameraScope: string | null
}

export function claimOf(id: string, clip: StageAnimationClip, scene: StageSceneState): ClipClaim {
  const brought = clip.events.flatMap((event) => (event.type === 'sceneCue' ? event.sceneId : []))
  const sceneIds = new Set([scene.id, ...brought])
  const isSeen = (target: StageAnimationTarget) => target.kind === 'scene' && sceneIds.has(target.sceneId)
  // On a scene that is not shown, a track does nothing to the camera.
  const tracks = clip.tracks.filter(
    (track) =>
      track.keyframes.length > 0 && (!movesCameraThroughScene(track) || stageAnimationTrackTargets(track).some(isSeen)),
  )
  return {
    id,
    channels: new Set([
      ...tracks.flatMap(trackChannels),
      ...clip.events.flatMap((event) => eventChannels(event, scene)),
    ]),
    cameraScope: stageAnimationCameraScope(tracks, clip.events),
  }
}

/** Whether two clips write the same. */
export function claimsConflict(a: ClipClaim, b: ClipClaim): boolean {
  return (
    a.id === b.id ||
    [...a.channels].some((channel) => b.channels.has(channel)) ||
    (a.channels.has(WHOLE_CAMERA_CHANNEL) && stageAnimationChannelsAffectCamera(b.channels)) ||
    (b.channels.has(WHOLE_CAMERA_CHANNEL) && stageAnimationChannelsAffectCamera(a.channels)) ||
    (a.cameraScope !== null && b.cameraScope !== null && a.cameraScope !== b.cameraScope)
  )
}

/** Lens fields of single objects count too, because a camera reset clears them. */
function stageAnimationChannelsAffectCamera(channels: ReadonlySet<string>): boolean {
  return [...channels].some(
    (channel) => channel.startsWith(CAMERA_CHANNEL_PREFIX) || isOneOf(channel.split(':').at(-1), CAMERA_FIELDS),
  )
}

function movesCameraThroughScene({ target, property }: StageAnimationTrack): boolean {
  return target.kind === 'scene' && !isObjectCameraProperty(property)
}

function trackChannels(track: StageAnimationTrack): string[] {
  if (movesCameraThroughScene(track)) return [CAMERA_CHANNEL_PREFIX + sceneTrackCameraField(track.property)]
  return stageAnimationTrackTargets(track).map((target) => `${stageAnimationTargetKey(target)}:${track.property}`)
}

function eventChannels(event: StageAnimationEvent, scene: StageSceneState): string[] {
  switch (event.type) {
    case 'cameraPatch':
      return Object.keys(event.patch).flatMap((field) => (field === 'targets' ? [] : CAMERA_CHANNEL_PREFIX + field))
    case 'cameraShake':
      return willStartStageAnimationShake(event) ? [`${CAMERA_CHANNEL_PREFIX}shake`] : []
    case 'objectCameraPatch':
      return stageAnimationTrackTargets(event).flatMap((target) =>
        Object.keys(event.patch).map((field) => `${stageAnimationTargetKey(target)}:${field}`),
      )
    case 'objectShake':
      if (!willStartStageAnimationShake(event)) return []
      return stageAnimationTrackTargets(event)
        .flatMap((target) => [target, ...expandToSpriteTargets(target, scene)])
        .map((target) => `${stageAnimationTargetKey(target)}:shake`)
    case 'sceneCue':
      if (!isExecutableStageAnimationSceneCue(event)) return []
      return event.resetCamera ? [SCENE_CHANNEL, WHOLE_CAMERA_CHANNEL] : [SCENE_CHANNEL]
    case 'particleCue':
      return [`particle:${event.effectId}`]
    case 'audioCue':
      return [soundChannel(event)]
  }
}

function soundChannel({ soundType, soundId, id }: StageAnimationAudioCue): string {
  return `audio:${soundType}:${soundId ?? id}`
}

function stageAnimationCameraScope(tracks: StageAnimationTrack[], events: StageAnimationEvent[]): string | null {
  const scopes = new Set<string>()
  for (const event of events) {
    if (event.type === 'cameraPatch' && event.patch.targets?.length) scopes.add([...event.patch.targets].sort().join())
  }
  if (scopes.size === 0 && tracks.some(({ target }) => target.kind === 'camera')) scopes.add('characters,scene')
  if (tracks.some(movesCameraThroughScene)) scopes.add('scene')
  return scopes.size > 0 ? [...scopes].sort().join('|') : null
}
