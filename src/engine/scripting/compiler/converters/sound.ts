/*
 * Converts blocks that play, stop and adjust sounds, and describes them to the performance
 * timeline. Both sides go through the same track resolver, so a later block reaches a playing
 * sound only if its type and id resolve alike. A sound with a picture of its lifetime as
 * open-ended runs until a later stop or a new sound on its track, and the timeline can write a
 * fade-in into the compiled node or create the stop block that ends it.
 */
import { clamp } from '@engine/base/numbers'
import { presentMembers } from '@engine/content/members'
import { PERFORMANCE_OBJECT_KEYS } from '@engine/content/performance/object-keys'
import { readNumeric, readOneOf, readText, readTrimmed } from '@engine/content/read'
import type { BlockConverter, BlockProps, ChapterBlock } from '@engine/types/chapter'
import { QEVSoundType } from '@engine/types/kinds'
import { OPAdjustVolume } from '../../operations/sound/adjust-volume'
import { OPPlaySound } from '../../operations/sound/play-sound'
import { OPStopSound } from '../../operations/sound/stop-sound'
import type { BlockType } from '../block-type'
import {
  fadeTiming,
  openEndedTiming,
  type PerformanceBlockTiming,
  type PerformanceOpenEndedChannel,
  POINT,
} from '../performance/block-timing'
import { createMusicPlayMethod } from './gallery'
import { readFadeDuration, readFlag, readLeadingDecimal } from './read-props'

/** "BGS" is not among them: it plays as music, like every unknown type. */
export const BLOCK_SOUND_TYPES = [QEVSoundType.BGM, QEVSoundType.SE, QEVSoundType.VOCAL]

/** The track that a block addresses. */
export function resolveSoundTrack(props: BlockProps): { type: QEVSoundType; id: string } {
  const type = readOneOf(props.soundType, BLOCK_SOUND_TYPES, QEVSoundType.BGM)
  // Without an id the lower-case type serves as one, so blocks of the same type that name no id
  // share a track.
  return { type, id: readText(props.soundId) || type.toLowerCase() }
}

function normalizeSoundControlAction(value: unknown): 'stop' | 'pause' | 'resume' {
  // Whatever is not "pause" or "resume" means stop, including a missing action.
  return readOneOf(value, ['pause', 'resume'], 'stop')
}

function normalizeAdjustVolumePercent(value: unknown): number {
  // Missing or unreadable input means full volume, and 150 is cut to 100. The caller divides by
  // 100.
  return clamp(readNumeric(value) ?? 100, 0, 100)
}

function normalizeAdjustVolumeDuration(value: unknown): number {
  // Here no fade is the number 0, whereas play and stop leave the member out.
  return readFadeDuration(value) ?? 0
}

const convertSound: BlockConverter = ({ props = {} }, context) => {
  const uri = readText(props.uri)
  // A sound without a file compiles to nothing, and soundTiming matches this by treating it as a
  // point.
  if (!uri) return undefined
  const track = resolveSoundTrack(props)
  return new OPPlaySound(
    presentMembers({
      ...track,
      uri,
      // The number 0 stands for "not set"; only the text "0" is silence.
      volume: (readLeadingDecimal(props.volume || undefined) ?? 100) / 100,
      loop: readFlag(props.loop),
      fadeDuration: readFadeDuration(props.fadeDuration),
      skipIfSame: readFlag(props.skipIfSame) || undefined,
      on_play_method: track.type === QEVSoundType.BGM ? createMusicPlayMethod(props, context) : undefined,
    }),
  )
}

const convertStopSound: BlockConverter = ({ props = {} }) => {
  const track = resolveSoundTrack(props)
  const action = normalizeSoundControlAction(props.action)
  // Pausing and resuming carry no fade, so an authored fadeDuration is dropped here.
  if (action !== 'stop') return new OPStopSound({ ...track, action })
  return new OPStopSound(presentMembers({ ...track, fadeDuration: readFadeDuration(props.fadeDuration) }))
}

const convertAdjustVolume: BlockConverter = ({ props = {} }) =>
  new OPAdjustVolume({
    ...resolveSoundTrack(props),
    scope: props.scope === 'type' ? 'type' : 'track',
    volume: normalizeAdjustVolumePercent(props.volume) / 100,
    fadeDuration: normalizeAdjustVolumeDuration(props.fadeDuration),
  })

export const sound: BlockType = {
  convert: convertSound,
  needsOneOf: ['uri'],
  performance: {
    inSegment: 'allowed',
    // Behind the story, effects may repeat, but music and voices have one channel each.
    inLoop: ({ props }) => (props?.soundType === 'SE' ? 'allowed' : 'sound-channel'),
    lane: 'sound',
    timing: soundTiming,
    objectKeys: trackKeys,
    lifetime: {
      fadeInField: 'fadeDuration',
      fadeOutField: 'fadeOutDuration',
      defaultFadeMs: 0,
      // The data object is replaced, not changed in place, so another holder of the old one does
      // not see the new fade. Nodes of a different kind are left alone.
      setFadeIn(node, fadeDuration) {
        if (node instanceof OPPlaySound) node.data = { ...node.data, fadeDuration }
      },
      endBlock({ props = {} }, fadeOutMs) {
        // The type is written in its resolved form, but the id stays as authored. If it is empty,
        // resolving the new stop block fills in the same default, so both address one track.
        const { type: soundType } = resolveSoundTrack(props)
        const soundId = readTrimmed(props.soundId)
        return { type: 'stopSound', props: { action: 'stop', soundType, soundId, fadeDuration: String(fadeOutMs) } }
      },
    },
  },
}

export const stopSound: BlockType = {
  convert: convertStopSound,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'sound',
    // Only a stop can fade, which is why pausing and resuming take no time on the timeline, as in
    // the converter.
    timing: ({ props = {} }) =>
      normalizeSoundControlAction(props.action) === 'stop' ? fadeTiming('fadeDuration', props.fadeDuration) : POINT,
    objectKeys: trackKeys,
  },
}

export const adjustVolume: BlockType = {
  convert: convertAdjustVolume,
  performance: {
    inSegment: 'allowed',
    inLoop: 'other',
    lane: 'sound',
    timing: ({ props }) => fadeTiming('fadeDuration', props?.fadeDuration),
    // With the scope "type" the block affects a whole type of sound and claims that type's key
    // instead of one track's.
    objectKeys: (block) =>
      block.props?.scope === 'type'
        ? [PERFORMANCE_OBJECT_KEYS.soundType(resolveSoundTrack(block.props).type)]
        : trackKeys(block),
  },
}

function trackKeys({ props = {} }: ChapterBlock): string[] {
  // The key is made from the id alone, so two sounds of different types with the same authored id
  // claim the same object.
  return [PERFORMANCE_OBJECT_KEYS.sound(resolveSoundTrack(props).id)]
}

function soundTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  const uri = readText(props.uri)
  // How long the sound lasts is not known from the block, so it is reported as open-ended along
  // with its file and loop flag.
  return uri ? openEndedTiming(playingTrack(props), { uri, loop: readFlag(props.loop) }) : POINT
}

/**
 * The track is resolved once, when the sound starts, and the returned test is then run against
 * later blocks.
 */
function playingTrack(props: BlockProps): PerformanceOpenEndedChannel {
  const playing = resolveSoundTrack(props)
  return {
    isEndedBy({ type, props: later = {} }) {
      const stops = type === 'stopSound' && normalizeSoundControlAction(later.action) === 'stop'
      // A pause does not end the sound, and neither does a sound block without a file, since that
      // one plays nothing. A volume change also leaves it running.
      if (!stops && !(type === 'sound' && readText(later.uri))) return false
      const track = resolveSoundTrack(later)
      // Both parts must match: a new sound of the same type under another id leaves this one
      // playing.
      return track.type === playing.type && track.id === playing.id
    },
  }
}
