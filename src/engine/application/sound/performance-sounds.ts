/*
 * Keeps the sounds of a performance in step with its pausable clock. A pause interrupts them and
 * notes the generation of each in a suspension map on the shared state. The next event that is not
 * a pause clears that map and, unless it is a forced release, restarts the sounds in it that no
 * later command has taken over. Each restart first corrects the position, then works out what is
 * left of the fade-in.
 */
import type { ClockPauseEvent } from '@engine/base/performance-clock'
import { awaitsRestart, interruptForSuspension } from './holds'
import type { Fade } from './settling'
import { restartPlayer } from './start'
import type { PerformanceSoundPlayback, SoundPlayer, SoundState } from './state'

/** Less than this is not noticed against the picture, while the jump that corrects it would be heard. */
const PERFORMANCE_SOUND_DRIFT_TOLERANCE_MS = 80

export function beginPerformanceSoundScope(state: SoundState): () => void {
  // The empty object is a key by identity, so overlapping scopes count separately. Ending one
  // twice does nothing, and the players lose their performance data only when the last scope ends.
  const scope = {}
  state.performanceSoundScopes.add(scope)
  return () => {
    if (!state.performanceSoundScopes.delete(scope) || state.performanceSoundScopes.size > 0) return
    for (const player of state.players.values()) player.performance = undefined
  }
}

export function handlePerformanceClockEvent(state: SoundState, { paused, released }: ClockPauseEvent): void {
  if (paused) {
    // A repeated pause must keep the first map, because the sounds in it are already interrupted
    // and would not be collected again.
    if (!state.performanceSoundSuspension) suspendPerformanceSounds(state)
    return
  }
  const held = state.performanceSoundSuspension
  state.performanceSoundSuspension = undefined
  // A forced release abandons the performance, so its sounds must not come back.
  if (!held || released) return
  for (const [player, generation] of held) {
    if (player.generation !== generation || !awaitsRestart(state, player)) continue
    restartPlayer(state, player, (volume) => {
      const nowMs = state.performanceClock.now()
      correctPerformanceSoundPosition(player, nowMs)
      return player.performance && resolvePerformanceResumeFade(player.performance, volume, nowMs)
    })
  }
}

function suspendPerformanceSounds(state: SoundState): void {
  const held = new Map<SoundPlayer, number>()
  state.performanceSoundSuspension = held
  for (const player of [...state.players.values()]) {
    if (!player.performance || player.pendingFadeStop) continue
    if (interruptForSuspension(state, player)) held.set(player, player.generation)
  }
}

/** The clock leaves paused time out, so the fade goes on where the pause stopped it. */
function resolvePerformanceResumeFade(playback: PerformanceSoundPlayback, to: number, nowMs: number): Fade | undefined {
  const { fadeIn } = playback
  if (!fadeIn) return undefined
  fadeIn.startedAtMs ??= nowMs
  const elapsedMs = Math.max(0, nowMs - fadeIn.startedAtMs)
  if (elapsedMs >= fadeIn.durationMs) return undefined
  // Paused 400 ms into a 1000 ms fade towards 0.8, it resumes from 0.32 and takes the remaining
  // 600 ms.
  return { from: (to * elapsedMs) / fadeIn.durationMs, to, durationMs: fadeIn.durationMs - elapsedMs }
}

function correctPerformanceSoundPosition({ audio, performance }: SoundPlayer, nowMs: number): void {
  const { durationMs, positionMs } = audio
  if (performance?.anchorMs === undefined || durationMs <= 0 || positionMs === undefined) return
  const elapsedMs = nowMs - performance.anchorMs
  // A sound that does not loop is left alone once its length has passed, since the remainder below
  // would put it back near its beginning.
  if (elapsedMs < 0 || (!audio.loop && elapsedMs >= durationMs)) return
  // In a 5000 ms loop, 12500 ms after the anchor gives 2500. A position of 2450 is then only 50 ms
  // off and stays.
  const expectedMs = elapsedMs % durationMs
  if (Math.abs(positionMs - expectedMs) > PERFORMANCE_SOUND_DRIFT_TOLERANCE_MS) audio.seek(expectedMs)
}
