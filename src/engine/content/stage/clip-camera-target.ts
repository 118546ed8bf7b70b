import type { CameraTarget } from '@engine/types/camera'
import type {
  StageAnimationCameraPatchEvent,
  StageAnimationClip,
  StageAnimationEvent,
  StageAnimationObjectTarget,
  StageAnimationProperty,
  StageAnimationSelection,
  StageAnimationTrack,
} from '@engine/types/stage-clip'
import { presentMembers, unlessEmpty } from '../members'
import { willStartStageAnimationShake } from './clip-event'
import { byTime, canBeCameraRelative } from './clip-track'
import { targetListOf } from './target'

/** A patch earlier than this opens the clip; event times are not whole numbers. */
const OPENING_MS = 0.5

/** Turns the clip's camera work into work on the objects or stage layers that its camera target setting names. */
export function compileStageAnimationCameraTarget(clip: StageAnimationClip): StageAnimationClip {
  if (!clip.cameraTarget) return clip
  const { targets, objectTargets = [], selectionPending } = clip.cameraTarget
  // With nothing chosen there are no groups, and the camera work falls away.
  if (selectionPending) return redirectToGroups(clip, [])
  if (objectTargets.length > 0 || targets.length === 0) {
    return redirectToGroups(clip, groupCameraObjectTargets(objectTargets.map(runtimeCameraEffectTarget)))
  }
  return hasCameraContent(clip) ? scopeToLayers(clip, targets) : clip
}

function hasCameraContent({ tracks, events }: StageAnimationClip): boolean {
  return (
    tracks.some((track) => track.target.kind === 'camera' && track.keyframes.length > 0) ||
    events.some(
      (event) => event.type === 'cameraPatch' || (event.type === 'cameraShake' && willStartStageAnimationShake(event)),
    )
  )
}

/** Drops a character's portrait, because a camera effect must not bring the character on stage. */
export function runtimeCameraEffectTarget(target: StageAnimationObjectTarget): StageAnimationObjectTarget {
  if (target.kind !== 'character') return target
  return presentMembers({ kind: 'character', characterId: target.characterId, flipX: target.flipX })
}

/** The objects that can share a track: those of one kind, and of scene layers those of one scene. */
export function groupCameraObjectTargets(targets: readonly StageAnimationObjectTarget[]): StageAnimationSelection[] {
  const groups = new Map<string, { first: StageAnimationObjectTarget; members: StageAnimationObjectTarget[] }>()
  for (const target of targets) {
    const key = target.kind === 'sceneLayer' ? `sceneLayer:${target.sceneId ?? ''}` : target.kind
    const group = groups.get(key) ?? { first: target, members: [] }
    group.members.push(target)
    groups.set(key, group)
  }
  return [...groups.values()].map(({ first, members }) =>
    presentMembers({ target: first, targets: targetListOf(members) }),
  )
}

function redirectToGroups(clip: StageAnimationClip, groups: StageAnimationSelection[]): StageAnimationClip {
  return {
    ...clip,
    tracks: clip.tracks.flatMap((track) =>
      track.target.kind === 'camera'
        ? groups.flatMap((group, index) => compileCameraTrackForObjectGroup(track, group, index))
        : track,
    ),
    events: clip.events.flatMap((event) => redirectEvent(event, groups)),
  }
}

function redirectEvent(event: StageAnimationEvent, groups: StageAnimationSelection[]): StageAnimationEvent[] {
  const idFor = (index: number) => `${event.id}-object-${index}`
  if (event.type === 'cameraShake') {
    return groups.map((group, index) => ({ ...event, id: idFor(index), type: 'objectShake', ...group }))
  }
  if (event.type !== 'cameraPatch') return [event]
  return withoutScope(event).flatMap(({ time, patch }) =>
    groups.map((group, index) => ({ id: idFor(index), type: 'objectCameraPatch', time, ...group, patch })),
  )
}

function compileCameraTrackForObjectGroup(
  track: StageAnimationTrack,
  group: StageAnimationSelection,
  index: number,
): StageAnimationTrack[] {
  return objectPropertiesFor(track.property, group.target).map((property) => {
    const suffix = `-object-${index}-${property}`
    return presentMembers({
      ...track,
      id: track.id + suffix,
      target: group.target,
      targets: group.targets,
      property,
      valueMode: canBeCameraRelative(group.target, property) ? 'cameraRelative' : undefined,
      keyframes: track.keyframes.map((keyframe) => ({ ...keyframe, id: keyframe.id + suffix })),
    })
  })
}

/** What a camera field stands for on an object. */
export function objectPropertiesFor(
  cameraProperty: StageAnimationProperty,
  target: StageAnimationObjectTarget,
): StageAnimationProperty[] {
  switch (cameraProperty) {
    case 'offsetX':
      return ['x']
    case 'offsetY':
      return ['y']
    case 'zoom':
      return target.kind === 'scene' ? ['scaleX'] : ['scaleX', 'scaleY']
    default:
      return [cameraProperty]
  }
}

/** The setting alone decides the scope: it is set once, as the clip opens. */
function scopeToLayers(clip: StageAnimationClip, targets: CameraTarget[]): StageAnimationClip {
  const events = clip.events.flatMap<StageAnimationEvent>((event) =>
    event.type === 'cameraPatch' ? withoutScope(event) : event,
  )
  const opening = events.find((event) => event.type === 'cameraPatch' && event.time < OPENING_MS)
  if (opening?.type === 'cameraPatch')
    events[events.indexOf(opening)] = { ...opening, patch: { ...opening.patch, targets } }
  else events.push({ id: 'camera-target-scope', type: 'cameraPatch', time: 0, patch: { targets } })
  return { ...clip, events: events.sort(byTime) }
}

/** Nothing is left of an event that only set the scope. */
function withoutScope(event: StageAnimationCameraPatchEvent): StageAnimationCameraPatchEvent[] {
  const { targets: _scope, ...patch } = event.patch
  return unlessEmpty(patch) ? [{ ...event, patch }] : []
}
