/*
 * Pausing and stopping tracks. A stop first clears what could bring the sound back or end it
 * twice: the pause entry, the fade timer, the settle waiter and the suspension hold. It then
 * advances the start token and picks one way out by what the player is doing: not yet loading,
 * loading, starting, fading or plain. Except while a file loads, these ways end in finishStop,
 * which ends playback and decides whether the player stays loaded.
 */
import { QEVSoundType } from '@engine/types/kinds'
import { forgetSuspendedPlayer } from './holds'
import { log } from './log'
import { silencePlayerOutput, syncPlayerOutput } from './loudness'
import { settleSeekSoundMaterialization } from './materialization'
import { cancelSettleWaiter, PLAYER_SETTLE_POLL_MS, whenPlayerSettled } from './settling'
import { FORMATTED_SOUND_ID, IS_SOUND_ID_KIND_OF_TYPE, SOUND_ID_WITHOUT_TYPE_PREFIX } from './sound-id'
import type { SoundPlayer, SoundState } from './state'
import { cancelFadeStop, isLongRunning, unloadPlayer } from './unload'

export function pause(state: SoundState, type: QEVSoundType, id: string): void {
  const formattedId = FORMATTED_SOUND_ID(type, id)
  const player = state.players.get(formattedId)
  if (!player?.engaged || state.pausedPlayers.has(formattedId)) return
  state.pausedPlayers.set(formattedId, player)
  // The timer of a running fade-out would find the paused audio not playing and stop the track for
  // good.
  cancelFadeStop(player)
  forgetSuspendedPlayer(state, player)
  // This alone keeps a loading player from starting.
  state.advancePlayStartToken(player)
  player.audio.pause()
  state.emitter.emit('sound-track-play-pause', state.trackOf(player))
}

export function stop(state: SoundState, type: QEVSoundType, id: string, fadeMs = 0): void {
  const formattedId = FORMATTED_SOUND_ID(type, id)
  // Runs before the player lookup, so the pause entry goes even when no player is left. A paused
  // sound has nothing to fade, so it is stopped at once whatever fadeMs says.
  const wasPaused = state.pausedPlayers.delete(formattedId)
  const player = state.players.get(formattedId)
  if (!player) {
    log.debug(`ℹ️ [音频系统] 音轨 ${formattedId} 未在播放，无需停止`)
    return
  }
  cancelFadeStop(player)
  cancelSettleWaiter(player)
  state.idleSePlayers.delete(player)
  forgetSuspendedPlayer(state, player)
  state.advancePlayStartToken(player)
  log.debug('⏹️ [音频系统] 停止音轨', { 音轨ID: formattedId, 类型: type, 淡出时长: fadeMs })

  // Comes before the check for loaded, which is false here too: a held voice has not begun to
  // load, so there is no decoding worth keeping.
  if (player.voiceLoad?.isHeld) dropUnheardVoice(state, player)
  else if (!player.audio.loaded) requestStop(state, player)
  else if (player.audio.starting) stopOnceSettled(state, player)
  else if (fadeMs > 0 && !wasPaused) fadeOut(state, player, fadeMs)
  else finishStop(state, player)
}

export function stopAllSoundsByType(state: SoundState, type: QEVSoundType): void {
  if (type === QEVSoundType.VOCAL) state.voiceBlips.stop()
  // A paused id may have no current player, so both maps are read. The list is complete before the
  // loop, because stop removes entries from them.
  const known = new Set([...state.players.keys(), ...state.pausedPlayers.keys()])
  const formattedIds = [...known].filter((formattedId) => IS_SOUND_ID_KIND_OF_TYPE(formattedId, type))
  log.debug(`🛑 [音频系统] 停止所有 ${type} 类型的音频`, { 数量: formattedIds.length, 音轨ID列表: formattedIds })
  for (const formattedId of formattedIds) stop(state, type, SOUND_ID_WITHOUT_TYPE_PREFIX(formattedId, type))
}

function dropUnheardVoice(state: SoundState, player: SoundPlayer): void {
  finishStop(state, player)
  player.report('stop')
}

/** Loading goes on, so that a play that follows finds the file ready. */
function requestStop(state: SoundState, player: SoundPlayer): void {
  player.stopRequested = true
  player.pendingPlay = undefined
  player.engaged = false
  // Files that gave way to this voice may go on now, although its own load continues.
  player.voiceLoad?.end()
  log.debug(`⏳ [音频系统] 音轨 ${player.formattedId} 仍在解码，登记停止意图并保留解码任务`)
  state.emitter.emit('sound-track-play-stop', state.trackOf(player))
}

function stopOnceSettled(state: SoundState, player: SoundPlayer): void {
  const { startToken } = player
  silencePlayerOutput(player)
  player.engaged = false
  function finish(): void {
    // A later play, pause or stop that advances the token takes over, and this stop must then do
    // nothing.
    if (player.startToken !== startToken) return
    finishStop(state, player)
    // A player that stays loaded was muted above and would be silent at its next play. An unloaded
    // one is no longer current.
    if (state.isCurrent(player)) syncPlayerOutput(state, player)
  }
  whenPlayerSettled(player, finish, finish)
}

function fadeOut(state: SoundState, player: SoundPlayer, fadeMs: number): void {
  const { audio } = player
  log.debug(`🔉 [音频系统] 开始淡出，原始音量: ${audio.volume}, 淡出时长: ${fadeMs}ms`)
  audio.fade(audio.volume, 0, fadeMs)
  function finishWhenSilent(): void {
    // The audio device's clock may lag behind the page's, and the rest of the fade would be cut off. While nothing
    // plays the device may sleep, and its clock stands still.
    if (audio.playing && audio.isFadingTo(0))
      player.pendingFadeStop = setTimeout(finishWhenSilent, PLAYER_SETTLE_POLL_MS)
    else finishStop(state, player)
  }
  // While this handle is set, volume changes and the release of a suspension leave the player
  // alone.
  player.pendingFadeStop = setTimeout(finishWhenSilent, fadeMs)
}

function finishStop(state: SoundState, player: SoundPlayer): void {
  const staysLoaded = isLongRunning(player)
  player.pendingFadeStop = undefined
  player.engaged = false
  player.audio.stop()
  // A suspension that began during the fade-out would bring the sound back.
  forgetSuspendedPlayer(state, player)
  // Unloading settles this too, but a player that stays loaded does not get there.
  settleSeekSoundMaterialization(state, player, player.generation)
  if (!staysLoaded) unloadPlayer(state, player)
  log.debug(`✅ [音频系统] 音轨 ${player.formattedId} 已停止${staysLoaded ? '（保留解码缓存备用）' : '并卸载'}`)
  state.emitter.emit('sound-track-play-stop', state.trackOf(player))
}
