/*
 * Keeps the register of tracks and answers questions about them. Loading a track here means
 * registering it under its type and id; no player is made. What is playing comes from the players,
 * which may be absent for a registered track.
 */
import type { QEVSoundType } from '@engine/types/kinds'
import type { SoundInspectionSnapshot, SoundPlayback, SoundTrack } from '@engine/types/sound'
import { log } from './log'
import { FORMATTED_SOUND_ID } from './sound-id'
import type { SoundState } from './state'

function checkedSoundId(type: QEVSoundType, id: string): string {
  if (id) return FORMATTED_SOUND_ID(type, id)
  log.error('❌ [音频系统] 音轨ID为空')
  throw new Error('音轨ID为空')
}

export function loadTrack(state: SoundState, track: SoundTrack): void {
  // Checked before the id, so after destruction even an empty id is refused with a warning and
  // does not throw.
  if (state.destroyed) {
    log.warn('⚠️ [音频系统] 系统已销毁，拒绝 loadTrack')
    return
  }
  const { type, id, uri, loop, volume } = track
  const formattedId = checkedSoundId(type, id)
  log.debug('📦 [音频系统] 加载音轨', { 音轨ID: formattedId, 类型: type, URI: uri, 循环: loop, 音量: volume })
  // A second registration under the same id replaces the first.
  state.tracks.set(formattedId, track)
  state.emitter.emit('sound-track-loaded', track)
}

export function hasLoaded(state: SoundState, type: QEVSoundType, id: string): boolean {
  return state.tracks.has(checkedSoundId(type, id))
}

export function isSoundPlaying(state: SoundState, type: QEVSoundType, id: string): boolean {
  return state.players.get(checkedSoundId(type, id))?.audio.playing ?? false
}

export function getSoundPlayback(state: SoundState, type: QEVSoundType, id: string): SoundPlayback | undefined {
  const player = state.players.get(FORMATTED_SOUND_ID(type, id))
  if (!player?.audio.playing) return undefined
  const { uri } = state.trackOf(player)
  const { positionMs } = player.audio
  // Position 0 is a valid answer, hence the comparison with undefined.
  return uri && positionMs !== undefined ? { uri, positionMs } : undefined
}

export function getInspectionSnapshot(state: SoundState): SoundInspectionSnapshot {
  // The register leads: without a player a track counts as neither playing nor loaded, and its
  // loop flag comes from the registration. With one, the player's own flag wins.
  const tracks = [...state.tracks].map(([formattedId, { id, type, uri, loop, volume }]) => {
    const audio = state.players.get(formattedId)?.audio
    return {
      id,
      type,
      uri,
      playing: audio?.playing ?? false,
      loaded: audio?.loaded ?? false,
      loop: audio?.loop ?? loop ?? false,
      authorVolume: volume ?? 1,
      playerVolume: audio?.volume,
    }
  })
  return { muted: state.globallyMuted, tracks }
}
