import { getOrCreate } from '@engine/base/maps'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundSeekReplayMode } from '@engine/types/seek'
import type { SoundTrack, StoryVolumeChange } from '@engine/types/sound'
import { normalizeVolume } from './loudness'
import { FORMATTED_SOUND_ID } from './sound-id'
import type { SeekSoundIntent, SeekSoundTransaction, SoundState } from './state'
import { stop } from './stop'

export function beginSeekSoundTransaction(state: SoundState, replayMode: SoundSeekReplayMode = 'delta'): void {
  if (state.destroyed) return
  // A delta builds on what the last seek started, also while that is still loading.
  if (replayMode !== 'delta' || state.seekSoundTransaction?.phase !== 'settling') discardSeekSoundTransaction(state)
  state.seekSoundTransaction = {
    replayMode,
    phase: 'recording',
    intents: new Map(),
    storyTypeVolumes: new Map(replayMode === 'delta' ? state.storyTypeVolumes : []),
    volumeTrackIds: new Set(),
    materializingPlayers: new Map(),
  }
}

/** Sounds that the commit started but that have not begun do not come. */
export function discardSeekSoundTransaction(state: SoundState): void {
  const seek = state.seekSoundTransaction
  state.seekSoundTransaction = undefined
  if (!seek || seek.phase === 'final-calls') return
  for (const [player, generation] of seek.materializingPlayers) {
    if (state.isCurrent(player) && player.generation === generation) stop(state, player.type, player.id)
  }
}

function openTransaction({ seekSoundTransaction: seek }: SoundState): SeekSoundTransaction | undefined {
  return seek?.phase === 'recording' ? seek : undefined
}

function intentOf(seek: SeekSoundTransaction, type: QEVSoundType, id: string): SeekSoundIntent {
  const formattedId = FORMATTED_SOUND_ID(type, id)
  return getOrCreate(seek.intents, formattedId, () => ({ type, id, playbackAction: 'unchanged' }))
}

/** Only music and looping effects are heard at the target; the others are registered and no more. */
export function recordSeekSoundPlay(
  state: SoundState,
  track: SoundTrack,
  { fadeDuration, skipIfSame }: { fadeDuration?: number; skipIfSame?: boolean } = {},
): boolean {
  const seek = openTransaction(state)
  if (!seek) return false
  const intent = intentOf(seek, track.type, track.id)
  intent.latestTrack = { ...track }
  if (track.type === QEVSoundType.BGM || (track.type === QEVSoundType.SE && track.loop === true)) {
    intent.playbackAction = 'play'
    intent.playTrack = intent.latestTrack
    intent.fadeDuration = fadeDuration
    intent.skipIfSame = skipIfSame
  } else if (
    intent.playTrack ||
    (seek.replayMode === 'delta' && state.tracks.get(FORMATTED_SOUND_ID(track.type, track.id))?.loop)
  ) {
    // In play the one-shot takes the place of the loop that has its id.
    recordSeekSoundStop(state, track.type, track.id)
  }
  return true
}

export function recordSeekSoundVolume(state: SoundState, change: StoryVolumeChange): boolean {
  const seek = openTransaction(state)
  if (!seek) return false
  const volume = normalizeVolume(change.volume)
  if (change.scope === 'type') {
    seek.storyTypeVolumes.set(change.type, volume)
    return true
  }
  const formattedId = FORMATTED_SOUND_ID(change.type, change.id)
  const registered = seek.replayMode === 'delta' ? state.tracks.get(formattedId) : undefined
  const base = seek.intents.get(formattedId)?.latestTrack ?? registered
  if (!base) return true
  const intent = intentOf(seek, change.type, change.id)
  intent.latestTrack = { ...base, volume }
  intent.playTrack &&= { ...intent.playTrack, volume }
  seek.volumeTrackIds.add(formattedId)
  return true
}

export function recordSeekSoundStop(state: SoundState, type: QEVSoundType, id: string): boolean {
  const seek = openTransaction(state)
  if (!seek) return false
  const formattedId = FORMATTED_SOUND_ID(type, id)
  const latestTrack = seek.intents.get(formattedId)?.latestTrack
  seek.intents.set(formattedId, { type, id, playbackAction: 'stop', latestTrack })
  return true
}

export function recordSeekSoundControl(
  state: SoundState,
  type: QEVSoundType,
  id: string,
  action: 'pause' | 'resume',
): boolean {
  const seek = openTransaction(state)
  if (!seek) return false
  const formattedId = FORMATTED_SOUND_ID(type, id)
  const before = seek.intents.get(formattedId)
  if (before?.playbackAction === 'stop' || (seek.replayMode === 'full-replay' && !before?.playTrack)) return true
  const intent = intentOf(seek, type, id)
  intent.latestTrack ??= state.tracks.get(formattedId)
  intent.playbackAction = action === 'resume' && intent.playTrack ? 'play' : action
  return true
}
