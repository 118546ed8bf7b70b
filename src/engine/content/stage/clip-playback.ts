import { isRecord } from '@engine/base/records'
import type { StageAnimationClip } from '@engine/types/stage-clip'
import { readJsonText } from '../optional-fields'
import { readList, readRecord } from '../read'
import { isObjectCameraProperty } from './camera'
import { normalizeStageAnimationClip } from './clip'
import { compileStageAnimationCameraTarget } from './clip-camera-target'
import { willStartStageAnimationShake } from './clip-event'
import { stageAnimationTrackTargets } from './clip-track'

const playbackForms = new WeakMap<object, StageAnimationClip>()

/**
 * The clip as every reader at run time sees it: without muted items, its camera target setting compiled.
 * The result is remembered per clip object and shared, so neither of the two may be edited afterwards.
 */
export function normalizeStageAnimationClipForPlayback(value: unknown): StageAnimationClip {
  if (!isRecord(value)) return compileForPlayback(readJsonText(value))
  let clip = playbackForms.get(value)
  if (!clip) {
    clip = compileForPlayback(value)
    playbackForms.set(value, clip).set(clip, clip)
  }
  return clip
}

function compileForPlayback(value: unknown): StageAnimationClip {
  const raw = readRecord(value)
  // Muted items go first: a muted scene cue must not cut the one before it short.
  const audible = { ...raw, tracks: withoutMuted(raw.tracks), events: withoutMuted(raw.events) }
  return compileStageAnimationCameraTarget(normalizeStageAnimationClip(audible))
}

function withoutMuted(items: unknown): unknown[] {
  return readList(items).filter((item) => readRecord(item).muted !== true)
}

/** Whether the scene's sprites must exist before the clip can be played or sampled at this time. */
export function stageAnimationRequiresSceneSpriteMaterialization(clip: StageAnimationClip, time: number): boolean {
  const movesLayer = clip.tracks.some(
    (track) =>
      !track.muted &&
      track.keyframes.length > 0 &&
      !isObjectCameraProperty(track.property) &&
      track.target.kind === 'sceneLayer',
  )
  return (
    movesLayer ||
    clip.events.some((event) => {
      if (event.type !== 'objectShake' || event.muted || !willStartStageAnimationShake(event)) return false
      const elapsed = time - event.time
      return (
        elapsed >= 0 &&
        elapsed < event.duration &&
        stageAnimationTrackTargets(event).some(({ kind }) => kind !== 'character')
      )
    })
  )
}
