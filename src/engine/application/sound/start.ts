import { clamp01, finiteOr, positiveOr } from '@engine/base/numbers'
import type { SoundTrack } from '@engine/types/sound'
import { deferForSuspension } from './holds'
import { log } from './log'
import { applyLoudness, resolvePlayerVolume, syncPlayerOutput } from './loudness'
import { settleSeekSoundMaterialization } from './materialization'
import { type Fade, fadeInAfterPlay, seekPlayerToOffset } from './settling'
import type { PendingPlay, SoundPlayer, SoundState } from './state'

interface StartOptions {
  /** What the start event carries; by default the registration. */
  track?: SoundTrack
  /** The last step before the sound begins. It is given the target volume and may return a fade-in. */
  onStart?: (volume: number) => Fade | undefined
}

/** Makes what follows a playback of its own: late work of the one before no longer applies. */
export function beginPlayback(state: SoundState, player: SoundPlayer): void {
  settleSeekSoundMaterialization(state, player, player.generation)
  player.generation = ++state.playTokenCounter
  state.advancePlayStartToken(player)
  player.engaged = true
  const isPerforming = state.performanceSoundScopes.size > 0 && !state.performanceClock.isPaused()
  player.performance = isPerforming ? {} : undefined
}

export function anchorPerformanceSound(state: SoundState, { performance, audio }: SoundPlayer, force = false): void {
  if (!performance || (performance.anchorMs !== undefined && !force)) return
  performance.anchorMs = state.performanceClock.now() - (audio.positionMs ?? 0)
}

/** Every start of a loaded player goes through here, and gives way to whatever was commanded while it waited. */
export async function startPlayer(state: SoundState, player: SoundPlayer, options: StartOptions = {}): Promise<void> {
  const { audio, startToken, generation } = player
  applyLoudness(state, player)
  if (deferForSuspension(state, player)) return
  await audio.prepareOutput()
  if (player.startToken === startToken && state.isCurrent(player)) {
    if (deferForSuspension(state, player)) return
    sound(state, player, options)
  }
  settleSeekSoundMaterialization(state, player, generation)
}

function sound(state: SoundState, player: SoundPlayer, { track, onStart }: StartOptions): void {
  const { audio } = player
  const target = () => resolvePlayerVolume(state, state.trackOf(player))
  const fade = onStart?.(target())
  // Set before the start, or the first samples would slip out at full volume.
  if (fade) audio.setVolume(fade.from)
  syncPlayerOutput(state, player)
  player.issuedStartToken = player.startToken
  player.refused = false
  player.engaged = true
  audio.play()
  anchorPerformanceSound(state, player)
  if (fade) fadeInAfterPlay(player, fade, target)
  state.emitter.emit('sound-track-play-start', track ?? state.trackOf(player))
}

/** Starts a loaded player that stands at its beginning the way a `play` asked. */
export function startAsRequested(state: SoundState, player: SoundPlayer, request: PendingPlay): Promise<void> {
  const { track, startOffset, fadeFrom } = request
  const durationMs = positiveOr(request.fadeDuration, 0)
  if (startOffset) seekPlayerToOffset(player, startOffset)
  if (player.performance && durationMs > 0) player.performance.fadeIn = { durationMs }
  return startPlayer(state, player, {
    track,
    onStart(volume) {
      log.debug(`🔊 [音频系统] 音轨: ${track.uri ?? ''}, 目标音量: ${volume}`)
      if (durationMs === 0) return undefined
      if (player.performance) player.performance.fadeIn = { durationMs, startedAtMs: state.performanceClock.now() }
      return { from: volume * clamp01(finiteOr(fadeFrom, 0)), to: volume, durationMs }
    },
  })
}

/** For starts that nobody awaits. */
export function warnIfStartFails(player: SoundPlayer, start: Promise<void>): void {
  start.catch((error: unknown) => log.warn(`⚠️ [音频系统] 音轨 ${player.formattedId} 重新开播失败`, error))
}

/** Lets a player that was held go on from where it stands. */
export function restartPlayer(state: SoundState, player: SoundPlayer, onStart: StartOptions['onStart']): void {
  state.advancePlayStartToken(player)
  warnIfStartFails(player, startPlayer(state, player, { onStart }))
}
