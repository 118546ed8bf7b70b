/*
 * Reads authored animation tracks and holds the rules on which properties each kind of target may
 * animate. A track is checked from the outside in: its target, then the property against that
 * target's kind, then the value mode, the further targets and the keyframes. An unusable target or
 * property drops the whole track, while a bad keyframe or mode costs only itself. The small
 * helpers after that apply the same rules for other modules.
 */
import {
  STAGE_ANIMATION_SPRITE_PROPERTIES,
  type StageAnimationKeyframe,
  type StageAnimationProperty,
  type StageAnimationSelection,
  type StageAnimationTarget,
  type StageAnimationTrack,
} from '@engine/types/stage-clip'
import { normalizeCameraEasing } from '../easing'
import { presentMembers } from '../members'
import { optionalFlag, optionalNumber, optionalText, optionalTrimmed } from '../optional-fields'
import { isOneOf, readList, readLooseNumber, readRecord, readTrimmed } from '../read'
import { CAMERA_TWEEN_FIELDS, STAGE_ANIMATION_OBJECT_CAMERA_PROPERTIES } from './camera'
import { createStageAnimationId } from './clip-id'
import { normalizeObjectTargets, normalizeStageAnimationTarget, targetListOf } from './target'
import { distinctTargets } from './target-key'

/**
 * Other properties, rotation for example, are always read as absolute.
 */
const CAMERA_RELATIVE_PROPERTIES = ['x', 'y', 'scaleX', 'scaleY']

/** On a scene these stand for the camera's offset and zoom while that scene is shown. */
const STAGE_ANIMATION_SCENE_PROPERTIES = ['x', 'y', 'scaleX'] as const

const SPRITE_TRACK_PROPERTIES = [...STAGE_ANIMATION_SPRITE_PROPERTIES, ...STAGE_ANIMATION_OBJECT_CAMERA_PROPERTIES]

/** What a track may move, by the kind of its target. */
export const STAGE_ANIMATION_TRACK_PROPERTIES: Readonly<
  Record<StageAnimationTarget['kind'], readonly StageAnimationProperty[]>
> = {
  camera: CAMERA_TWEEN_FIELDS,
  scene: [...STAGE_ANIMATION_SCENE_PROPERTIES, ...STAGE_ANIMATION_OBJECT_CAMERA_PROPERTIES],
  sceneLayer: SPRITE_TRACK_PROPERTIES,
  character: SPRITE_TRACK_PROPERTIES,
}

export function normalizeTrack(value: unknown, clipDuration: number): StageAnimationTrack | undefined {
  const raw = readRecord(value)
  const target = normalizeStageAnimationTarget(raw.target)
  const property = readTrimmed(raw.property)
  // The target has to be known first, as its kind selects the list of allowed properties.
  if (!target || !isOneOf(property, STAGE_ANIMATION_TRACK_PROPERTIES[target.kind])) return undefined
  // An unsuitable relative mode is ignored and the track stays, with its values taken as absolute.
  const isRelative = raw.valueMode === 'cameraRelative' && canBeCameraRelative(target, property)
  return presentMembers({
    id: optionalText(raw.id) ?? createStageAnimationId('track'),
    name: optionalTrimmed(raw.name),
    target,
    targets: targetListOf(
      stageAnimationTrackTargets({
        target,
        targets: normalizeObjectTargets(raw.targets).filter(({ kind }) => kind === target.kind),
      }),
    ),
    property,
    valueMode: isRelative ? 'cameraRelative' : undefined,
    keyframes: readList(raw.keyframes)
      .flatMap((keyframe) => normalizeKeyframe(keyframe, clipDuration) ?? [])
      .sort(byTime),
    muted: optionalFlag(raw.muted),
  })
}

function normalizeKeyframe(entry: unknown, clipDuration: number): StageAnimationKeyframe | undefined {
  const raw = readRecord(entry)
  const value = optionalNumber(raw.value)
  // A keyframe without a readable number is dropped, whereas a bad time is bounded: 9999 in a clip
  // of 3000 becomes 3000.
  if (value === undefined) return undefined
  return {
    id: optionalText(raw.id) ?? createStageAnimationId('key'),
    time: readLooseNumber(raw.time, 0, 0, clipDuration),
    value,
    easing: normalizeCameraEasing(raw.easing),
  }
}

export function canBeCameraRelative(target: StageAnimationTarget, property: StageAnimationProperty): boolean {
  return (target.kind === 'character' || target.kind === 'sceneLayer') && CAMERA_RELATIVE_PROPERTIES.includes(property)
}

/** The distinct objects of a track or an object event. */
export function stageAnimationTrackTargets<Target extends StageAnimationTarget>({
  target,
  targets,
}: StageAnimationSelection<Target>): Target[] {
  // A non-empty list replaces `target` instead of adding to it; `target` then only sets the kind
  // that members must have.
  return targets?.length ? distinctTargets(targets.filter(({ kind }) => kind === target.kind)) : [target]
}

/**
 * Array sorting is stable, so items at the same time keep their authored order.
 */
export function byTime(a: { time: number }, b: { time: number }): number {
  return a.time - b.time
}

/** The field of the global camera that a track on a scene drives, unless it is a lens track. */
export function sceneTrackCameraField(property: StageAnimationProperty): 'offsetX' | 'offsetY' | 'zoom' {
  // Everything except x and y gives zoom, so callers must sort out lens tracks such as
  // `blurAmount` beforehand.
  if (property === 'x') return 'offsetX'
  return property === 'y' ? 'offsetY' : 'zoom'
}
