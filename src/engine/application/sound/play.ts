/*
 * Carries out play and resume commands by choosing the least disruptive way to satisfy each one. A
 * play may adjust the sound that is already running, resume a paused one, reuse a loaded player,
 * wait for one that is still loading or starting, or replace a player whose address differs. Start
 * tokens on the player tie delayed work to the command that asked for it, so a callback that fires
 * late can tell whether a newer command has come in between.
 */
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundPlayCallback, SoundPlayOptions, SoundTrack } from '@engine/types/sound'
import { deferForSuspension } from './holds'
import { log } from './log'
import { applyLoudness, resolvePlayerVolume, silencePlayerOutput, syncPlayerOutput } from './loudness'
import { settleSeekSoundMaterialization } from './materialization'
import { playWithNewPlayer } from './new-player'
import { cancelSettleWaiter, isPlayerTransient, seekPlayerToOffset, whenPlayerSettled } from './settling'
import { FORMATTED_SOUND_ID } from './sound-id'
import { anchorPerformanceSound, beginPlayback, startAsRequested, startPlayer, warnIfStartFails } from './start'
import type { PendingPlay, SoundPlayer, SoundState } from './state'
import { cancelFadeStop, unloadPlayer } from './unload'

export interface PlayCommand extends SoundPlayOptions {
  type: QEVSoundType
  id: string
  fadeDuration?: number
  callback?: SoundPlayCallback
}

/** The sound has its player and its new generation before this first waits. */
export async function play(state: SoundState, command: PlayCommand): Promise<void> {
  const { type, id, fadeDuration, skipIfSame = false, startOffset, fadeFrom } = command
  if (state.destroyed) return log.warn(`⚠️ [音频系统] 系统已销毁，拒绝 play: ${id}`)
  const formattedId = FORMATTED_SOUND_ID(type, id)
  log.debug('▶️ [音频系统] 准备播放音轨', { 音轨ID: formattedId, 类型: type, 淡入时长: fadeDuration, 去重: skipIfSame })
  const registered = state.tracks.get(formattedId)
  if (!registered) throw new Error(`音轨 ${id} 未找到`)
  // The command's source overrides the registered fields for this play only; the registration
  // itself is not changed.
  const track = { ...registered, ...command.source }
  const address = state.resolveAssetURL(track.uri ?? '')
  const request = { track, fadeDuration, startOffset, fadeFrom }

  const existing = state.players.get(formattedId)
  // The same sound id can point to another file by now. Only a player with the same resolved
  // address is reused; any other is stopped and unloaded further down.
  const player = existing?.address === address ? existing : undefined
  if (player) {
    state.idleSePlayers.delete(player)
    cancelFadeStop(player)
    // This comes before the settle waiter is cancelled, because adjusting in place sets up a
    // waiter of its own when the player is in transition.
    if (skipIfSame && player.engaged && player.audio.playing) return adjustInPlace(state, player, track, startOffset)
    cancelSettleWaiter(player)
  }
  if (type === QEVSoundType.VOCAL) {
    state.recentPlayedVoiceId = formattedId
    log.debug(`🎤 [音频系统] 记录最近播放的语音: ${formattedId}`)
  }
  // Resuming is enough only if no offset was asked for and the paused entry is this very player,
  // already loaded. The loaded check also keeps a missing player from matching a missing entry, as
  // both would be undefined.
  if (
    skipIfSame &&
    startOffset === undefined &&
    player?.audio.loaded &&
    state.pausedPlayers.get(formattedId) === player
  ) {
    player.audio.setLoop(track.loop ?? false)
    return resume(state, type, id)
  }

  state.pausedPlayers.delete(formattedId)
  if (player) return playAgain(state, player, request, command)
  if (existing) {
    log.debug(`🔄 [音频系统] 音轨 ${formattedId} 需要换源，先停止并卸载旧实例`)
    existing.audio.stop()
    unloadPlayer(state, existing)
  }
  playWithNewPlayer(state, address, request, command.callback)
}

/** Takes the start that was made earlier for the answer to the latest command, so that its end counts. */
function keepEarlierStart(state: SoundState, player: SoundPlayer): void {
  player.issuedStartToken = player.startToken
  settleSeekSoundMaterialization(state, player, player.generation)
}

function adjustInPlace(state: SoundState, player: SoundPlayer, track: SoundTrack, startOffset?: number): void {
  const { audio } = player
  keepEarlierStart(state, player)
  function adjust(): void {
    const volume = resolvePlayerVolume(state, state.trackOf(player))
    audio.setLoop(track.loop ?? false)
    // A fade that is already heading for this volume is left to finish; setting the volume would
    // cut it short.
    if (!audio.isFadingTo(volume)) audio.setVolume(volume)
    syncPlayerOutput(state, player)
    // Compared with undefined because an offset of 0 is a real request to go back to the
    // beginning.
    if (startOffset === undefined) return
    seekPlayerToOffset(player, startOffset)
    anchorPerformanceSound(state, player, true)
  }
  // On a time-out too: this wait may have displaced that of a fade-in, which left the player at volume 0.
  if (isPlayerTransient(player)) whenPlayerSettled(player, adjust, adjust)
  else adjust()
  log.debug(`⏭️ [音频系统] 相同音轨正在播放，跳过重建: ${player.formattedId} (${track.uri ?? ''})`)
}

async function playAgain(state: SoundState, player: SoundPlayer, request: PendingPlay, command: PlayCommand) {
  const { audio, formattedId } = player
  // This comes first, so that the request stored below and the wait for a settled player both read
  // the token of this play.
  beginPlayback(state, player)
  player.stopRequested = false
  player.pendingPlay = undefined
  audio.setLoop(request.track.loop ?? false)
  if (!audio.loaded) {
    player.pendingPlay = { ...request, startToken: player.startToken }
    deferForSuspension(state, player)
    log.debug(`⏳ [音频系统] 音轨仍在解码，登记待播参数等待完成: ${formattedId}`)
  } else if (deferForSuspension(state, player)) {
    // A start that was being stopped is still under way: the suspension passed it over.
    audio.pause()
    if (request.startOffset) seekPlayerToOffset(player, request.startOffset)
    log.debug(`⏸️ [音频系统] 类型 ${player.type} 已暂停，延后播放: ${formattedId}`)
  } else if (audio.starting) {
    playOnceSettled(state, player, command)
  } else {
    log.debug(`♻️ [音频系统] 复用已解码音轨直接播放: ${formattedId} (${request.track.uri ?? ''})`)
    audio.stop()
    await startAsRequested(state, player, request)
  }
}

function playOnceSettled(state: SoundState, player: SoundPlayer, command: PlayCommand): void {
  const { startToken } = player
  // The earlier start cannot be called off any more, so it is kept inaudible until the player
  // settles and the command is run again.
  silencePlayerOutput(player)
  whenPlayerSettled(
    player,
    () => {
      // The whole command is played again, this time on a settled player. If the token has
      // changed, a newer command owns the player and this one is dropped.
      if (player.startToken === startToken) warnIfStartFails(player, play(state, command))
    },
    () => {
      // The earlier start stands in for this one, and its fade-in may have left it at volume 0.
      applyLoudness(state, player)
      syncPlayerOutput(state, player)
      if (player.startToken === startToken) keepEarlierStart(state, player)
      else settleSeekSoundMaterialization(state, player, player.generation)
    },
  )
  log.debug(`⏳ [音频系统] 音轨 ${player.formattedId} 正在开播途中，等它稳定后按新的参数重新开播`)
}

export async function resume(state: SoundState, type: QEVSoundType, id: string): Promise<void> {
  const formattedId = FORMATTED_SOUND_ID(type, id)
  const paused = state.pausedPlayers.get(formattedId)
  if (!paused || !state.tracks.has(formattedId)) return
  // A paused entry without an audio player is only a track. It goes back through play, with its
  // fields laid over the registered ones.
  if (!('audio' in paused)) return play(state, { type, id, source: paused })
  state.pausedPlayers.delete(formattedId)
  beginPlayback(state, paused)
  if (paused.audio.loaded) return startPlayer(state, paused)
  // The file is still loading, so the stored request is given the current token and stays in place
  // to be started later.
  if (paused.pendingPlay) paused.pendingPlay.startToken = paused.startToken
  deferForSuspension(state, paused)
}
