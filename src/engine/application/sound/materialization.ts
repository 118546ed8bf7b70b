import type { SeekSoundTransaction, SoundPlayer, SoundState } from './state'

/** A start has ended, whichever way: a seek that waited for it need not call it off any more. */
export function settleSeekSoundMaterialization(state: SoundState, player: SoundPlayer, generation: number): void {
  const seek = state.seekSoundTransaction
  if (seek?.phase !== 'settling' || seek.materializingPlayers.get(player) !== generation) return
  seek.materializingPlayers.delete(player)
  endWhenMaterialized(state, seek)
}

export function endWhenMaterialized(state: SoundState, seek: SeekSoundTransaction): void {
  if (state.seekSoundTransaction === seek && seek.materializingPlayers.size === 0)
    state.seekSoundTransaction = undefined
}
