/*
 * Ends all sound. Preloads and players are disposed of before the maps are cleared. Destroying
 * does the same, then marks the state, after which new tracks and story volumes are refused.
 */
import { log } from './log'
import { discardSeekSoundTransaction } from './seek-recording'
import type { SoundState } from './state'
import { unloadPlayer } from './unload'

/** Forgets every sound and all that the story set. The player's settings stay. */
export function stopAndUnloadAll(state: SoundState): void {
  for (const prepared of [...state.preparedAudio.values()]) {
    prepared.dispose(new DOMException('Audio preload stopped', 'AbortError'))
  }
  discardSeekSoundTransaction(state)
  state.voiceBlips.release()
  // A copy, because unloadPlayer deletes from this map.
  for (const player of [...state.players.values()]) {
    player.audio.stop()
    unloadPlayer(state, player)
  }
  state.tracks.clear()
  state.pausedPlayers.clear()
  state.storyTypeVolumes.clear()
  // A release function still held by a caller no longer finds its suspension and does nothing.
  state.soundTypeSuspensions.clear()
  state.performanceSoundScopes.clear()
  state.performanceSoundSuspension = undefined
}

export function destroySounds(state: SoundState): void {
  const playerCount = state.players.size
  stopAndUnloadAll(state)
  for (const { linger } of state.previewSilenceHolds) clearTimeout(linger)
  state.previewSilenceHolds.clear()
  state.destroyed = true
  if (playerCount > 0) log.debug(`✅ [音频系统] 销毁完成，已停止 ${playerCount} 个播放器`)
}
