import { clamp } from '@engine/base/numbers'
import { presentMembers } from '@engine/content/members'
import { readNumeric, readOneOf, readText } from '@engine/content/read'
import type { BlockConverter, BlockProps } from '@engine/types/chapter'
import { QEVSoundType } from '@engine/types/kinds'
import { OPAdjustVolume } from '../../operations/sound/adjust-volume'
import { OPPlaySound } from '../../operations/sound/play-sound'
import { OPStopSound } from '../../operations/sound/stop-sound'
import { createMusicPlayMethod } from './gallery'
import { readFadeDuration, readFlag, readLeadingDecimal } from './read-props'

/** The track that a block addresses. "BGS" is not among a block's types: it plays as music. */
export function resolveSoundTrack(props: BlockProps): { type: QEVSoundType; id: string } {
  const type = readOneOf(props.soundType, [QEVSoundType.SE, QEVSoundType.VOCAL], QEVSoundType.BGM)
  return { type, id: readText(props.soundId) || type.toLowerCase() }
}

export function normalizeSoundControlAction(value: unknown): 'stop' | 'pause' | 'resume' {
  return readOneOf(value, ['pause', 'resume'], 'stop')
}

export function normalizeAdjustVolumePercent(value: unknown): number {
  return clamp(readNumeric(value) ?? 100, 0, 100)
}

export function normalizeAdjustVolumeDuration(value: unknown): number {
  return readFadeDuration(value) ?? 0
}

export const convertSound: BlockConverter = ({ props = {} }, context) => {
  const uri = readText(props.uri)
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

export const convertStopSound: BlockConverter = ({ props = {} }) => {
  const track = resolveSoundTrack(props)
  const action = normalizeSoundControlAction(props.action)
  if (action !== 'stop') return new OPStopSound({ ...track, action })
  return new OPStopSound(presentMembers({ ...track, fadeDuration: readFadeDuration(props.fadeDuration) }))
}

export const convertAdjustVolume: BlockConverter = ({ props = {} }) =>
  new OPAdjustVolume({
    ...resolveSoundTrack(props),
    scope: props.scope === 'type' ? 'type' : 'track',
    volume: normalizeAdjustVolumePercent(props.volume) / 100,
    fadeDuration: normalizeAdjustVolumeDuration(props.fadeDuration),
  })
