import { QEVSoundType } from '@engine/types/kinds'
import { forgetSuspendedPlayer } from './holds'
import { settleSeekSoundMaterialization } from './materialization'
import { cancelSettleWaiter } from './settling'
import type { SoundPlayer, SoundState } from './state'

/** Enough for the footsteps, doors and clicks that a scene repeats. */
export const MAX_IDLE_SE_PLAYERS = 16

/** Music and ambience come back, and decoding them takes long: they stay loaded after a stop. */
export function isLongRunning({ type }: SoundPlayer): boolean {
  return type === QEVSoundType.BGM || type === QEVSoundType.BGS
}

export function cancelFadeStop(player: SoundPlayer): void {
  clearTimeout(player.pendingFadeStop)
  player.pendingFadeStop = undefined
}

/** Gives the player up with all that waits on it. Its track stays registered. */
export function unloadPlayer(state: SoundState, player: SoundPlayer): void {
  player.voiceLoad?.end()
  settleSeekSoundMaterialization(state, player, player.generation)
  cancelFadeStop(player)
  cancelSettleWaiter(player)
  forgetSuspendedPlayer(state, player)
  state.idleSePlayers.delete(player)
  if (state.pausedPlayers.get(player.formattedId) === player) state.pausedPlayers.delete(player.formattedId)
  if (state.isCurrent(player)) state.players.delete(player.formattedId)
  player.output?.disconnect()
  player.audio.unload()
}

/** For a player that has played to its end. Effects are kept for a while; a voice is rarely heard twice. */
export function retireEndedPlayer(state: SoundState, player: SoundPlayer): void {
  if (player.type === QEVSoundType.VOCAL) unloadPlayer(state, player)
  if (player.type !== QEVSoundType.SE || state.trackOf(player).loop) return
  state.idleSePlayers.add(player)
  for (const oldest of state.idleSePlayers) {
    if (state.idleSePlayers.size <= MAX_IDLE_SE_PLAYERS) break
    unloadPlayer(state, oldest)
  }
}
