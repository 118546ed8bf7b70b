import { attempt } from '@engine/base/errors'
import { clamp01, finiteOr } from '@engine/base/numbers'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundTrack } from '@engine/types/sound'
import { log } from './log'
import type { SoundPlayer, SoundState } from './state'

export function normalizeVolume(volume: unknown): number {
  return clamp01(finiteOr(volume, 1))
}

export function resolveAuthorBaseGain(
  { authorAudioBaseGains: gains }: Pick<SoundState, 'authorAudioBaseGains'>,
  type: QEVSoundType,
): number {
  if (type === QEVSoundType.BGM) return gains.bgm
  return type === QEVSoundType.SE || type === QEVSoundType.BGS ? gains.se : gains.vocal
}

/** Every factor but the master volume and the author gain's share above 1, which come behind the player. */
export function resolvePlayerVolume(
  state: SoundState,
  track: SoundTrack,
  typeVolume = state.typeVolumes.get(track.type),
): number {
  const seek = state.seekSoundTransaction
  const { storyTypeVolumes } = seek?.phase === 'committing' ? seek : state
  return (
    normalizeVolume(track.volume) *
    normalizeVolume(typeVolume) *
    (storyTypeVolumes.get(track.type) ?? 1) *
    Math.min(1, resolveAuthorBaseGain(state, track.type))
  )
}

export function isOutputSilenced(state: SoundState): boolean {
  return state.globallyMuted || state.previewSilenceHolds.size > 0
}

export function getOutputLevel(state: SoundState): number {
  return isOutputSilenced(state) ? 0 : state.masterVolume
}

/** Blips have one gain node for the whole chain, so it may exceed 1. */
export function resolveVoiceBlipGain(state: SoundState): number {
  const { VOCAL } = QEVSoundType
  return (
    getOutputLevel(state) *
    (state.typeVolumes.get(VOCAL) ?? 1) *
    (state.storyTypeVolumes.get(VOCAL) ?? 1) *
    resolveAuthorBaseGain(state, VOCAL)
  )
}

function isPlayerSilenced(state: SoundState, player: SoundPlayer): boolean {
  return isOutputSilenced(state) || player.individuallyMuted
}

function resolveOutputGain(state: SoundState, player: SoundPlayer): number {
  if (isPlayerSilenced(state, player)) return 0
  const masterVolume = player.audio.streaming ? 1 : state.masterVolume
  return masterVolume * Math.max(1, resolveAuthorBaseGain(state, player.type))
}

/** A sound with a gain node is silenced there; only a stream without one has its media element muted. */
export function syncPlayerOutput(state: SoundState, player: SoundPlayer): void {
  const { audio, output } = player
  audio.muteMediaElement(!output && isPlayerSilenced(state, player))
  output?.set(resolveOutputGain(state, player))
}

/** Keeps a start that can no longer be called off from being heard. The next sync undoes it. */
export function silencePlayerOutput({ audio, output }: SoundPlayer): void {
  output?.set(0)
  audio.muteMediaElement(true)
}

/** After a change of the master volume or of the silence. */
export function syncAllOutputs(state: SoundState, failureMessage: string): void {
  state.voiceBlips.sync()
  for (const player of state.players.values()) {
    attempt(
      () => syncPlayerOutput(state, player),
      (error) => log.warn(`${failureMessage}${player.formattedId}`, error),
    )
  }
  const level = getOutputLevel(state)
  if (level === state.announcedOutputLevel) return
  state.announcedOutputLevel = level
  state.emitter.emit('output-level-changed', level)
}

/** Every decoded player gets a gain node; a stream stays off the audio graph until its author gain is above 1. */
export function connectLoadedPlayerOutput(state: SoundState, player: SoundPlayer): void {
  const { audio, formattedId } = player
  if (player.outputResolved || (audio.streaming && resolveAuthorBaseGain(state, player.type) <= 1)) return
  player.outputResolved = true
  if (audio.streaming && !audio.corsPrimed && !state.library.isSafeHtml5BoostSource(player.address)) {
    log.warn(`[音频系统] ${formattedId} 的跨域 HTML5 fallback 不支持超过 100% 的作者增益`)
    return
  }
  try {
    player.output = audio.connectOutput()
    syncPlayerOutput(state, player)
    log.debug(`🎚️ [音频系统] 音频增益调整完毕 (gain=${resolveOutputGain(state, player)})`)
  } catch (error) {
    log.warn(`[音频系统] ${formattedId} 无法接入作者增益，已按最高 100% 播放`, error)
  }
}

/** Brings a loaded player to the loudness it should start with. */
export function applyLoudness(state: SoundState, player: SoundPlayer): void {
  player.audio.setVolume(resolvePlayerVolume(state, state.trackOf(player)))
  connectLoadedPlayerOutput(state, player)
}
