/*
 * Gives a sound a player of its own and carries it from the request to its first start, or to its
 * removal if loading fails or a stop came first. The player is registered before its file has
 * loaded, so later calls can already change or replace it. The load callbacks therefore check that
 * it is still the current player, and compare start tokens to see whether the waiting request
 * still holds.
 */
import { attempt, errorMessage } from '@engine/base/errors'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundPlayCallback, SoundPlayEvent, SoundTrack } from '@engine/types/sound'
import type { AudioPlayerFailure } from './library/audio-library'
import { log } from './log'
import { resolvePlayerVolume } from './loudness'
import { settleSeekSoundMaterialization } from './materialization'
import { FORMATTED_SOUND_ID } from './sound-id'
import { soundSourceOptions } from './source-options'
import { beginPlayback, startAsRequested, warnIfStartFails } from './start'
import type { PendingPlay, SoundPlayer, SoundState } from './state'
import { isLongRunning, retireEndedPlayer, unloadPlayer } from './unload'
import { VoiceLoad } from './voice-load'

const MEDIA_ERRORS: Record<number, string> = {
  1: 'MEDIA_ERR_ABORTED(用户中断)',
  2: 'MEDIA_ERR_NETWORK(网络错误)',
  3: 'MEDIA_ERR_DECODE(解码失败)',
  4: 'MEDIA_ERR_SRC_NOT_SUPPORTED(源格式不支持或文件路径不可达)',
}

/**
 * A number is looked up as a media element error code: 3 gives the decoding text, an unlisted 7
 * gives "code=7". An empty value that is not a number gives the text for unknown.
 */
function describeError(error: unknown): string {
  if (typeof error === 'number') return MEDIA_ERRORS[error] ?? `code=${error}`
  return error ? errorMessage(error) : '未知'
}

/** Makes the sound's player, or adopts the one that was preloaded, and starts it when its file has loaded. */
export function playWithNewPlayer(
  state: SoundState,
  address: string,
  request: PendingPlay,
  callback: SoundPlayCallback | undefined,
): void {
  const { track } = request
  const prepared = state.preparedAudio.get(address)
  // From here on the preload no longer looks after this player, so its failures have to be handled
  // below.
  prepared?.detach()
  const player: SoundPlayer = {
    formattedId: FORMATTED_SOUND_ID(track.type, track.id),
    type: track.type,
    id: track.id,
    address,
    audio:
      prepared?.player ??
      state.library.createPlayer({
        ...soundSourceOptions(address, track),
        loop: track.loop ?? false,
        volume: resolvePlayerVolume(state, track),
      }),
    report: createReporter(state, () => player, callback),
    generation: 0,
    startToken: 0,
    refused: false,
    engaged: false,
    stopRequested: false,
    individuallyMuted: false,
    outputResolved: false,
  }
  // An adopted player was not created with this track's options, so its loop setting is brought in
  // line here.
  player.audio.setLoop(track.loop ?? false)
  state.players.set(player.formattedId, player)
  beginPlayback(state, player)
  // The token is read only after playback has begun. The load callback starts the sound only if
  // the player still has the same token then.
  player.pendingPlay = { ...request, startToken: player.startToken }
  followPlayback(state, player, track)

  const onLoaded = () => completeLoad(state, player, track)
  const onFailed = (failure: AudioPlayerFailure) => failLoad(state, player, track, failure)
  if (prepared) {
    // Promise callbacks run later even when the file is ready, so other calls can reach the player
    // before this one does.
    prepared.ready.then(
      () => {
        // A stream can still break off, and the preload has stopped listening.
        player.audio.on('loaderror', onFailed)
        onLoaded()
      },
      (error: unknown) => onFailed({ error }),
    )
    return
  }
  // Both listeners are in place before the load begins, and an exception thrown by the load ends
  // in the same failure path.
  player.audio.on('load', onLoaded)
  player.audio.on('loaderror', onFailed)
  const load = () =>
    attempt(
      () => player.audio.load(),
      (error) => onFailed({ error }),
    )
  if (player.type === QEVSoundType.VOCAL) {
    // Voices hand their load function to a helper that decides when to call it; other sounds load
    // right away.
    player.voiceLoad = new VoiceLoad(state, load)
    player.voiceLoad.start()
  } else load()
}

/**
 * The player is passed as a function because the reporter is created while the player object is
 * still being built. Each event reaches the caller at most once per player.
 */
function createReporter(state: SoundState, getPlayer: () => SoundPlayer, callback: SoundPlayCallback | undefined) {
  const reported = new Set<SoundPlayEvent>()
  return (event: SoundPlayEvent) => {
    const player = getPlayer()
    // Callers know a sound only by its id: they would take the old player's stop for the end of its successor.
    const isReplaced = !state.isCurrent(player) && state.players.has(player.formattedId)
    if (isReplaced || reported.has(event)) return
    reported.add(event)
    callback?.(event, player.id)
  }
}

function followPlayback(state: SoundState, player: SoundPlayer, track: SoundTrack): void {
  const { audio, formattedId } = player
  audio.on('end', () => {
    // Differing tokens mean that a newer start has been asked for but not issued, so this end must
    // not retire the player.
    const wasRestarted = player.startToken !== player.issuedStartToken
    if (!state.isCurrent(player) || audio.playing || audio.starting || wasRestarted) return
    player.engaged = false
    retireEndedPlayer(state, player)
  })
  // Unsubscribes itself, since a looping sound ends once per pass and only the first end is
  // announced.
  const forgetFirstEnd = audio.on('end', () => {
    forgetFirstEnd()
    log.debug(`🏁 [音频系统] 音轨播放结束: ${formattedId}`)
    player.report('end')
    state.emitter.emit('sound-track-play-end', track)
  })
  audio.on('stop', () => {
    log.debug(`⏹️ [音频系统] 音轨停止播放: ${formattedId}`)
    player.report('stop')
  })
  audio.on('playerror', ({ soundId, error }) => {
    // One refusal is logged and reported; further ones are ignored while the flag is set.
    if (!state.isCurrent(player) || player.refused) return
    player.refused = true
    log.error(`❌ [音频系统] 播放错误: ${formattedId}`, {
      音轨URI: track.uri ?? '',
      错误: describeError(error),
      soundId,
    })
    player.report('playerror')
  })
}

function completeLoad(state: SoundState, player: SoundPlayer, track: SoundTrack): void {
  const { formattedId, pendingPlay } = player
  // Comes before the check for a current player, so a replaced voice also ends its load.
  player.voiceLoad?.end()
  log.debug(`✅ [音频系统] 音轨加载成功: ${track.uri ?? ''}`)
  if (!state.isCurrent(player)) {
    log.debug(`⚠️ [音频系统] 播放器 ${formattedId} 似乎被提前停止/卸载了`)
    return
  }
  player.pendingPlay = undefined
  // Equal tokens mean that nothing has superseded the request, so it starts as asked.
  if (pendingPlay?.startToken === player.startToken) {
    warnIfStartFails(player, startAsRequested(state, player, pendingPlay))
    return
  }
  // A later play may have found an adopted player loaded and started it already.
  if (!pendingPlay && !player.stopRequested) return
  // No start will follow from this load, so a seek that waits for this player can stop waiting.
  settleSeekSoundMaterialization(state, player, player.generation)
  if (!player.stopRequested) return
  player.stopRequested = false
  log.debug(`⏹️ [音频系统] 音轨 ${formattedId} 解码完成前已被停止，不开播`)
  // A long-running sound keeps its loaded player after the stop; others are unloaded and then
  // report it.
  if (isLongRunning(player)) return
  unloadPlayer(state, player)
  player.report('stop')
}

function failLoad(state: SoundState, player: SoundPlayer, track: SoundTrack, failure: AudioPlayerFailure): void {
  // Unloading a file that is still being decoded makes the library report a failure.
  if (!state.isCurrent(player)) return
  log.error(`❌ [音频系统] 加载错误: ${player.formattedId}`, {
    音轨URI: track.uri ?? '',
    模式: player.audio.streaming ? 'HTML5 Audio' : 'Web Audio',
    错误: describeError(failure.error),
    soundId: failure.soundId,
  })
  // Unloading comes first, so a caller that reacts to the report by playing the sound again does
  // not meet the failed player.
  unloadPlayer(state, player)
  player.report('loaderror')
}
