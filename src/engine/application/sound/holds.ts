import type { SoundPlayer, SoundState } from './state'

/** True when a suspension takes the player: it must not start now, the end of the suspension starts it. */
export function deferForSuspension(state: SoundState, player: SoundPlayer): boolean {
  const suspension = state.soundTypeSuspensions.get(player.type)
  if (suspension) {
    suspension.players.add(player)
    return true
  }
  if (!player.performance || !state.performanceSoundSuspension) return false
  state.performanceSoundSuspension.set(player, player.generation)
  return true
}

export function forgetSuspendedPlayer(state: SoundState, player: SoundPlayer): void {
  state.soundTypeSuspensions.get(player.type)?.players.delete(player)
  state.performanceSoundSuspension?.delete(player)
}

/** Pauses the player if it sounds or is about to. Returns whether the suspension has to keep it. */
export function interruptForSuspension(state: SoundState, player: SoundPlayer): boolean {
  const { audio } = player
  if (state.pausedPlayers.has(player.formattedId) || player.stopRequested) return false
  if (!audio.loaded) return true
  if (!player.engaged || !(audio.playing || audio.starting)) return false
  state.advancePlayStartToken(player)
  audio.pause()
  state.emitter.emit('sound-track-play-pause', state.trackOf(player))
  return true
}

/** Whether the end of a suspension starts this player. One that is loading starts by itself when it has loaded. */
export function awaitsRestart(state: SoundState, player: SoundPlayer): boolean {
  return state.isCurrent(player) && !player.stopRequested && player.audio.loaded && !player.audio.playing
}
