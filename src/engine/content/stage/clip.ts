/*
 * Turns an unknown value into a complete stage animation clip. The duration is settled first,
 * because events, tracks and the overlap check are all worked out against it. Entries whose
 * normaliser gives nothing are dropped from their list. Text and new clips take the same path as a
 * record, so the rules for a clip stand in one function.
 */
import type { StageAnimationClip } from '@engine/types/stage-clip'
import { presentMembers } from '../members'
import { readJsonText } from '../optional-fields'
import { readList, readLooseNumber, readRecord } from '../read'
import { clampSceneCueOverlaps, normalizeEvent } from './clip-event'
import { byTime, normalizeTrack } from './clip-track'
import { normalizeCameraTargetConfig } from './target'

const DEFAULT_STAGE_ANIMATION_DURATION = 3000
const MAX_STAGE_ANIMATION_DURATION = 600_000

export function normalizeStageAnimationClip(value: unknown): StageAnimationClip {
  const raw = readRecord(value)
  const duration = Math.round(
    readLooseNumber(raw.duration, DEFAULT_STAGE_ANIMATION_DURATION, 1, MAX_STAGE_ANIMATION_DURATION),
  )
  // The empty list makes flatMap drop the entry. The index is the place in the authored list,
  // before dropping and sorting.
  const events = readList(raw.events).flatMap((event, index) => normalizeEvent(event, index, duration) ?? [])
  return presentMembers({
    version: 1,
    duration,
    tracks: readList(raw.tracks).flatMap((track) => normalizeTrack(track, duration) ?? []),
    events: clampSceneCueOverlaps(events.sort(byTime), duration),
    cameraTarget: normalizeCameraTargetConfig(raw.cameraTarget),
  })
}

/** Takes a block's "clipJson" text or a record; what cannot be read gives the empty clip. */
export function parseStageAnimationClip(value: unknown): StageAnimationClip {
  return normalizeStageAnimationClip(readJsonText(value))
}

/** @public For an editor, when its user starts a clip. */
export function createEmptyStageAnimationClip(duration = DEFAULT_STAGE_ANIMATION_DURATION): StageAnimationClip {
  return normalizeStageAnimationClip({ duration })
}
