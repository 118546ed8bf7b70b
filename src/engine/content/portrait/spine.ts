/*
 * Turns a value of unknown form into a Spine portrait configuration. A record without a supported
 * runtime version, a skeleton, an atlas and at least one texture is refused as a whole. Faults in
 * the other fields are milder: values fall back, are clamped or are left out.
 */
import { isFiniteNumber } from '@engine/base/numbers'
import {
  SPINE_PORTRAIT_RUNTIME_VERSIONS,
  type SpinePortraitConfig,
  type SpinePortraitRuntimeVersion,
  type SpinePortraitTrack,
} from '@engine/types/portrait'
import { distinctBy, presentMembers, unlessEmpty } from '../members'
import { isOneOf, readList, readRecord, readStrictNumber, readTrimmed } from '../read'
import { normalizeSpineLipSync } from './spine-lip-sync'

/** Seconds. */
export const DEFAULT_SPINE_MIX_DURATION = 0.2
const MAX_SPINE_MIX_DURATION = 10
const MAX_SPINE_LOOP_DELAY = 3600
export const MAX_SPINE_TRACK_INDEX = 31
/** Track 0, which plays the main animation, is one of them. */
const MAX_SPINE_ANIMATION_TRACKS = 8

function isSpinePortraitRuntimeVersion(value: unknown): value is SpinePortraitRuntimeVersion {
  return isOneOf(value, SPINE_PORTRAIT_RUNTIME_VERSIONS)
}

export function normalizeSpinePortrait(value: unknown): SpinePortraitConfig | undefined {
  const raw = readRecord(value)
  const skeletonAssetPath = readTrimmed(raw.skeletonAssetPath)
  const atlasAssetPath = readTrimmed(raw.atlasAssetPath)
  // A pair counts only if both page and path have text. Pages that become equal by trimming
  // collapse into one, and the last path wins.
  const textures = Object.entries(readRecord(raw.textureAssetPaths))
    .map(([page, path]) => [page.trim(), readTrimmed(path)] as const)
    .filter(([page, path]) => page && path)
  if (!isSpinePortraitRuntimeVersion(raw.runtimeVersion)) return undefined
  if (!skeletonAssetPath || !atlasAssetPath || textures.length === 0) return undefined
  // Members that are undefined disappear here. That is why a missing mix duration is passed as
  // undefined and not as a number: its absence stays visible to the reader of the configuration.
  return presentMembers({
    runtimeVersion: raw.runtimeVersion,
    skeletonAssetPath,
    atlasAssetPath,
    textureAssetPaths: Object.fromEntries(textures),
    animationName: readTrimmed(raw.animationName),
    skinName: readTrimmed(raw.skinName) || undefined,
    loop: raw.loop !== false,
    defaultMixDuration: isFiniteNumber(raw.defaultMixDuration)
      ? readStrictNumber(raw.defaultMixDuration, 0, 0, MAX_SPINE_MIX_DURATION)
      : undefined,
    additionalTracks: unlessEmpty(normalizeTracks(raw.additionalTracks)),
    lipSync: normalizeSpineLipSync(raw.lipSync),
  })
}

/**
 * The default index is the position in the authored list plus one, counted before nameless tracks
 * are removed. The minimum of 1 keeps track 0 free for the main animation. Duplicates go before
 * the cut, so they use up none of the seven places.
 */
function normalizeTracks(value: unknown): SpinePortraitTrack[] {
  const named = readList(value)
    .map(readRecord)
    .map((raw, position) => ({
      animationName: readTrimmed(raw.animationName),
      loop: raw.loop !== false,
      trackIndex: Math.min(MAX_SPINE_TRACK_INDEX, Math.floor(readStrictNumber(raw.trackIndex, position + 1, 1))),
      loopDelay: readStrictNumber(raw.loopDelay, 0, 0, MAX_SPINE_LOOP_DELAY),
    }))
    .filter((track) => track.animationName)
  return distinctBy(named, (track) => track.trackIndex).slice(0, MAX_SPINE_ANIMATION_TRACKS - 1)
}
