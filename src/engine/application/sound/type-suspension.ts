import { getOrCreate } from '@engine/base/maps'
import { QEVSoundType } from '@engine/types/kinds'
import { awaitsRestart, interruptForSuspension } from './holds'
import { anchorPerformanceSound, restartPlayer } from './start'
import type { SoundPlayer, SoundState } from './state'
import { stop } from './stop'
import { isLongRunning } from './unload'

/** Counted: the sounds go on when the last holder has released them. */
export function suspendSoundType(state: SoundState, type: QEVSoundType): () => void {
  const suspension = getOrCreate(state.soundTypeSuspensions, type, () => ({
    depth: 0,
    players: new Set<SoundPlayer>(),
  }))
  if (++suspension.depth === 1) {
    for (const player of state.playersOfType(type)) {
      if (interruptForSuspension(state, player)) suspension.players.add(player)
    }
  }
  let released = false
  return () => {
    if (released || state.soundTypeSuspensions.get(type) !== suspension) return
    released = true
    if (--suspension.depth > 0) return
    state.soundTypeSuspensions.delete(type)
    for (const player of suspension.players) continueHeldPlayer(state, player)
  }
}

/**
 * Until the first press a browser turns streams down and holds all other sounds back. Music is still wanted then; an
 * effect would come too late, and together with all that were held back before it. Once sound is allowed, one that is
 * still starting was caused by this press or waits only for the audio device.
 */
export function letSoundsOut(state: SoundState, wasBlocked: boolean): void {
  for (const player of [...state.players.values()]) {
    const { type, id, audio } = player
    const isStillWanted = player.startToken === player.issuedStartToken && isLongRunning(player)
    // A stream may be starting merely because its line is slow.
    const isLateEffect = wasBlocked && type === QEVSoundType.SE && audio.starting && !audio.loop && !audio.streaming
    if (player.refused && isStillWanted) continueHeldPlayer(state, player)
    else if (isLateEffect) stop(state, type, id)
  }
}

function continueHeldPlayer(state: SoundState, player: SoundPlayer): void {
  // One that was fading out has only its stop ahead.
  if (!awaitsRestart(state, player) || player.pendingFadeStop) return
  restartPlayer(state, player, () => {
    anchorPerformanceSound(state, player, true)
    if (player.performance) player.performance.fadeIn = undefined
    return undefined
  })
}
