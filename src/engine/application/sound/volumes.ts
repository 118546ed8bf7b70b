/*
 * Applies volume changes from the player's settings, the story and the author's base gains. Each
 * change is stored first, so that volumes resolved afterwards include it, and then brought to the
 * players that exist. Changes to single players end in moveVolume, which fades or jumps and leaves
 * alone a player that is fading out to its stop.
 */
import { positiveOr } from '@engine/base/numbers'
import { normalizeAuthorAudioBaseGains } from '@engine/content/author-audio'
import { QEVSoundType } from '@engine/types/kinds'
import type { AuthorAudioBaseGains, StoryVolumeChange } from '@engine/types/sound'
import { log } from './log'
import {
  connectLoadedPlayerOutput,
  normalizeVolume,
  resolveAuthorBaseGain,
  resolvePlayerVolume,
  syncAllOutputs,
  syncPlayerOutput,
} from './loudness'
import { FORMATTED_SOUND_ID } from './sound-id'
import type { SoundPlayer, SoundState } from './state'

export function setMasterVolume(state: SoundState, volume: number): void {
  state.masterVolume = normalizeVolume(volume)
  state.library.setGlobalVolume(state.masterVolume)
  syncAllOutputs(state, '[音频系统] 设置主音量失败: ')
}

export function adjustAllVolumnByType(state: SoundState, type: QEVSoundType, volume: number, fadeMs: number): void {
  const typeVolume = normalizeVolume(volume)
  state.typeVolumes.set(type, typeVolume)
  // Voice blips are not among the players, so the loop below would miss them.
  if (type === QEVSoundType.VOCAL) state.voiceBlips.sync()
  const players = state.playersOfType(type)
  log.debug('🎛️ [音频系统] 批量调节音量', {
    类型: type,
    目标音量: typeVolume,
    淡变时长: fadeMs,
    影响数量: players.length,
  })
  for (const { id } of players) adjustPlayerVolume(state, type, id, typeVolume, fadeMs)
}

export function adjustPlayerVolume(
  state: SoundState,
  type: QEVSoundType,
  id: string,
  typeVolume: number,
  fadeMs: number,
): void {
  const formattedId = FORMATTED_SOUND_ID(type, id)
  const player = state.players.get(formattedId)
  if (!player) {
    log.warn(`⚠️ [音频系统] 播放器未找到: ${formattedId}`)
    return
  }
  const track = state.trackOf(player)
  // The registered volume of the track and the new type volume both enter the target, so tracks of
  // one type can end at different levels.
  const target = resolvePlayerVolume(state, track, typeVolume)
  log.debug('🎚️ [音频系统] 调节音量', {
    音轨ID: formattedId,
    原始音量: normalizeVolume(track.volume),
    目标音量: target,
    百分比: normalizeVolume(typeVolume),
    淡变时长: fadeMs,
  })
  // Every change of a setting sets all volumes anew: one that stays the same must not cut a fade short.
  if (fadeMs > 0 || !player.audio.isFadingTo(target)) moveVolume(player, target, fadeMs)
}

/**
 * A change for a type is kept in its own map and reaches all players of the type. One for a single
 * track rewrites its registration, and is dropped when the track is not registered.
 */
export function adjustStoryVolume(state: SoundState, change: StoryVolumeChange): void {
  if (state.destroyed) return
  const volume = normalizeVolume(change.volume)
  const fadeMs = positiveOr(change.fadeDuration, 0)
  if (change.scope === 'type') {
    state.storyTypeVolumes.set(change.type, volume)
    if (change.type === QEVSoundType.VOCAL) state.voiceBlips.sync()
    for (const player of state.playersOfType(change.type)) applyStoryVolume(state, player, fadeMs)
    return
  }
  const formattedId = FORMATTED_SOUND_ID(change.type, change.id)
  const track = state.tracks.get(formattedId)
  if (!track) return
  // A changed copy, since the registered object is the one the caller of loadTrack passed in. It
  // must be in place before the player's volume is resolved from it.
  state.tracks.set(formattedId, { ...track, volume })
  const player = state.players.get(formattedId)
  if (player) applyStoryVolume(state, player, fadeMs)
}

export function setAuthorAudioBaseGains(state: SoundState, gains: Partial<AuthorAudioBaseGains>): void {
  // Keeps the old gains for the comparison below. The next line assigns a new object and leaves
  // this one as it was.
  const before = { authorAudioBaseGains: state.authorAudioBaseGains }
  state.authorAudioBaseGains = normalizeAuthorAudioBaseGains({ ...state.authorAudioBaseGains, ...gains })
  state.voiceBlips.sync()
  for (const player of state.players.values()) {
    // Without this, a change for one type would set the volume of the others at once and cut their
    // fades short.
    if (resolveAuthorBaseGain(state, player.type) === resolveAuthorBaseGain(before, player.type)) continue
    applyStoryVolume(state, player)
    // A stream that is still starting has passed the point where it would get its amplifier.
    if (player.audio.playing || player.audio.starting) {
      connectLoadedPlayerOutput(state, player)
      void player.audio.prepareOutput()
    }
    // Also for players that are loaded but silent, whose output is not connected above.
    syncPlayerOutput(state, player)
  }
}

/** A player that is still loading takes its volume from the registration when it starts. */
export function applyStoryVolume(state: SoundState, player: SoundPlayer, fadeMs = 0): void {
  if (!player.audio.loaded) return
  // A fade is of use only while the sound is playing; otherwise the new volume is set at once.
  moveVolume(player, resolvePlayerVolume(state, state.trackOf(player)), player.audio.playing ? fadeMs : 0)
}

function moveVolume({ audio, pendingFadeStop }: SoundPlayer, target: number, fadeMs: number): void {
  // A sound on its way out would come back at full volume and then be cut off.
  if (pendingFadeStop) return
  // Starts from the volume the audio has now, so a change during playback does not jump first.
  if (fadeMs > 0) audio.fade(audio.volume, target, fadeMs)
  else audio.setVolume(target)
}
