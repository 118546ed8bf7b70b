/*
 * Holds a story's sounds by type and id and turns commands into work on audio players. A track
 * must be registered with `loadTrack` before `play` can find it; `play` then reuses the current
 * player if the resolved address is the same, and otherwise puts a new one in its place. Pauses
 * are kept in a map of their own, because a paused sound need not have a player. Players report
 * back when they end or are unloaded, and are compared by identity so that an old one cannot
 * disturb its successor. Loudness, suspensions, seeking and preloading are left to helpers that
 * share this state.
 */
import { QEVEventEmitter } from '@engine/base/event-emitter'
import { positiveOr } from '@engine/base/numbers'
import type { PerformanceClock } from '@engine/base/performance-clock'
import { QEVSoundType } from '@engine/types/kinds'
import type {
  AuthorAudioBaseGains,
  SoundEvents,
  SoundInspectionSnapshot,
  SoundPlayback,
  SoundPlayCallback,
  SoundPlayOptions,
  SoundSource,
  SoundTrack,
  SoundUsage,
  StoryVolumeChange,
} from '@engine/types/sound'
import { VoiceBlips } from './blips/voice-blips'
import type { VoiceLoadSurroundings } from './file-load'
import type { AudioLibrary, AudioPlayer } from './library/audio-library'
import { log } from './log'
import { Loudness, normalizeVolume } from './loudness'
import { PreparedAudios } from './prepared-audio'
import { RecentVoice } from './recent-voice'
import { SeekSounds } from './seek-sounds'
import { FORMATTED_SOUND_ID, IS_SOUND_ID_KIND_OF_TYPE, SOUND_ID_WITHOUT_TYPE_PREFIX } from './sound-id'
import { type PlayRequest, SoundPlayer } from './sound-player'
import { Suspensions } from './suspensions'

/** Enough for the footsteps, doors and clicks that a scene repeats. */
export const MAX_IDLE_SE_PLAYERS = 16

interface SoundEnvironment extends VoiceLoadSurroundings {
  library: AudioLibrary
  resolveAssetURL: (uri: string) => string
  performanceClock: PerformanceClock
  authorAudioBaseGains: AuthorAudioBaseGains
}

/**
 * The callback goes only to a player that this command creates; a reused player keeps the one it
 * was made with.
 */
interface PlayCommand extends SoundPlayOptions {
  type: QEVSoundType
  id: string
  fadeDuration?: number
  callback?: SoundPlayCallback
}

/** Every sound by its type and id: its track, its player, and whether it is paused. Maps are keyed by formatted id. */
export class Sounds {
  readonly library: AudioLibrary
  readonly performanceClock: PerformanceClock
  readonly emitter = new QEVEventEmitter<SoundEvents>()
  readonly loudness: Loudness
  readonly suspensions: Suspensions
  /**
   * Created before the constructor body runs, when `library`, `loudness` and `suspensions` are
   * still unset, so its constructor must not read them from here. The same holds for
   * `recentVoice`.
   */
  readonly seek = new SeekSounds(this)
  readonly voiceBlips: VoiceBlips
  readonly recentVoice = new RecentVoice(this)

  private destroyed = false
  /**
   * Registrations outlive their players: stopping a sound leaves its track here, ready for another
   * `play`.
   */
  private readonly registeredTracks = new Map<string, SoundTrack>()
  private readonly currentPlayers = new Map<string, SoundPlayer>()
  /** A source stands for a sound that a seek found paused: resuming starts that file. */
  private readonly paused = new Map<string, SoundPlayer | SoundSource>()
  /** Oldest first. */
  private readonly idleEffects = new Set<SoundPlayer>()
  /**
   * The usage decides only whether the file is streamed. Each player begins silent and without a
   * loop, so the playback that adopts it has to bring its own volume and loop setting.
   */
  private readonly prepared = new PreparedAudios((address, usage) =>
    this.createAudioPlayer(address, usage, { loop: false, volume: 0 }),
  )

  constructor(private readonly environment: SoundEnvironment) {
    this.library = environment.library
    this.performanceClock = environment.performanceClock
    this.loudness = new Loudness(this, environment.authorAudioBaseGains)
    // This is the live map, not a copy. `currentPlayers` must therefore be changed in place and
    // never be swapped for another map.
    this.suspensions = new Suspensions(this.currentPlayers, environment.performanceClock)
    this.voiceBlips = new VoiceBlips(environment.library, () => this.loudness.voiceBlipGain)
  }

  get isDestroyed(): boolean {
    return this.destroyed
  }

  get tracks(): ReadonlyMap<string, SoundTrack> {
    return this.registeredTracks
  }

  get players(): ReadonlyMap<string, SoundPlayer> {
    return this.currentPlayers
  }

  get voiceLoadSurroundings(): VoiceLoadSurroundings {
    return this.environment
  }

  resolveAssetURL(uri: string): string {
    return this.environment.resolveAssetURL(uri)
  }

  playerOf(type: QEVSoundType, id: string): SoundPlayer | undefined {
    return this.players.get(FORMATTED_SOUND_ID(type, id))
  }

  playersOfType(type: QEVSoundType): SoundPlayer[] {
    return [...this.players.values()].filter((player) => player.type === type)
  }

  /**
   * Without a registration the result has neither `uri` nor `loop`, so callers must expect both to
   * be undefined.
   */
  trackOf({ formattedId, type, id }: SoundPlayer): SoundTrack {
    return this.tracks.get(formattedId) ?? { type, id }
  }

  /** False once the player was replaced or given up: its late events must then change nothing. */
  isCurrent(player: SoundPlayer): boolean {
    return this.players.get(player.formattedId) === player
  }

  /**
   * Not the opposite of `isCurrent`: a player that was given up without a successor is neither
   * current nor replaced.
   */
  isReplaced(player: SoundPlayer): boolean {
    return this.players.has(player.formattedId) && !this.isCurrent(player)
  }

  isPaused(type: QEVSoundType, id: string): boolean {
    return this.paused.has(FORMATTED_SOUND_ID(type, id))
  }

  /** Those that sound, are paused, or are on their way to a start. */
  engagedIdsOfType(type: QEVSoundType): string[] {
    // Paused sounds are added separately because one that is held as a source may have no player.
    // One that stands in both lists is returned once.
    const engaged = this.playersOfType(type).filter((player) => player.isEngaged)
    const formattedIds = ofType([...this.paused.keys(), ...engaged.map((player) => player.formattedId)], type)
    return formattedIds.map((formattedId) => SOUND_ID_WITHOUT_TYPE_PREFIX(formattedId, type))
  }

  /**
   * Only registers the track. A player that already exists for this id is not touched here, and an
   * empty id throws before anything is stored.
   */
  loadTrack(track: SoundTrack): void {
    if (this.destroyed) {
      log.warn('⚠️ [音频系统] 系统已销毁，拒绝 loadTrack')
      return
    }
    const { type, id, uri, loop, volume } = track
    const formattedId = checkedSoundId(type, id)
    log.debug('📦 [音频系统] 加载音轨', { 音轨ID: formattedId, 类型: type, URI: uri, 循环: loop, 音量: volume })
    this.registeredTracks.set(formattedId, track)
    this.emitter.emit('sound-track-loaded', track)
  }

  /**
   * Tells whether the track is registered, not whether its audio file has loaded.
   */
  hasLoaded(type: QEVSoundType, id: string): boolean {
    return this.tracks.has(checkedSoundId(type, id))
  }

  isPlaying(type: QEVSoundType, id: string): boolean {
    return this.players.get(checkedSoundId(type, id))?.audio.playing ?? false
  }

  getPlayback(type: QEVSoundType, id: string): SoundPlayback | undefined {
    const player = this.playerOf(type, id)
    if (!player?.audio.playing) return undefined
    const { uri } = this.trackOf(player)
    const { positionMs } = player.audio
    // Position 0 is a valid answer, hence the comparison with undefined instead of a truth test.
    return uri && positionMs !== undefined ? { uri, positionMs } : undefined
  }

  getInspectionSnapshot(): SoundInspectionSnapshot {
    // Goes by registrations, so a track without a player is listed too, as neither playing nor
    // loaded and with `playerVolume` undefined. For `loop` the player's present setting wins over
    // the registered one.
    const tracks = [...this.tracks].map(([formattedId, { id, type, uri, loop, volume }]) => {
      const audio = this.players.get(formattedId)?.audio
      return {
        id,
        type,
        uri,
        playing: audio?.playing ?? false,
        loaded: audio?.loaded ?? false,
        loop: audio?.loop ?? loop ?? false,
        authorVolume: volume ?? 1,
        playerVolume: audio?.volume,
      }
    })
    return { muted: this.loudness.silence.isMuted, tracks }
  }

  /** The sound has its player and its new generation before this first waits. */
  async play(command: PlayCommand): Promise<void> {
    const { type, id, fadeDuration, skipIfSame = false, startOffset, fadeFrom } = command
    if (this.destroyed) return log.warn(`⚠️ [音频系统] 系统已销毁，拒绝 play: ${id}`)
    const formattedId = FORMATTED_SOUND_ID(type, id)
    log.debug('▶️ [音频系统] 准备播放音轨', {
      音轨ID: formattedId,
      类型: type,
      淡入时长: fadeDuration,
      去重: skipIfSame,
    })
    const registered = this.tracks.get(formattedId)
    // As the method is async, callers get this as a rejected promise, not as a synchronous throw.
    if (!registered) throw new Error(`音轨 ${id} 未找到`)
    // Fields of the source win for this playback only; the registration stays as it was.
    const track = { ...registered, ...command.source }
    const address = this.resolveAssetURL(track.uri ?? '')
    const request = { track, fadeDuration, startOffset, fadeFrom }

    const existing = this.players.get(formattedId)
    // Resolved addresses are compared, so two URIs that lead to the same address share the player.
    const player = existing?.address === address ? existing : undefined
    if (player) {
      // An effect left in the idle set could be unloaded as the oldest while it plays again.
      this.idleEffects.delete(player)
      // A sound that already plays this file is adjusted without a restart. The recent voice is
      // left alone too, as it is remembered further down.
      if (skipIfSame && player.isEngaged && player.audio.playing) return player.adjustInPlace(track, startOffset)
      player.cancelWaits()
    }
    if (type === QEVSoundType.VOCAL) this.recentVoice.remember(id)
    // The entry may also be a source or belong to a player of another file, so only this very
    // player counts as paused here.
    const isPausedFile = player?.audio.loaded && this.paused.get(formattedId) === player
    if (skipIfSame && startOffset === undefined && isPausedFile) {
      player.audio.setLoop(track.loop ?? false)
      // Must come before the pause entry is deleted below, since `resume` does nothing without it.
      // With an explicit `startOffset`, even 0, this shortcut is not taken and the sound is played
      // anew.
      return this.resume(type, id)
    }

    this.paused.delete(formattedId)
    // The function passed along runs the whole command again, so track, address and player are
    // looked up afresh at that time.
    if (player) return player.playAgain(request, () => this.play(command))
    if (existing) {
      log.debug(`🔄 [音频系统] 音轨 ${formattedId} 需要换源，先停止并卸载旧实例`)
      existing.audio.stop()
      existing.unload()
    }
    // Nothing is awaited here: for a new player the promise resolves without waiting for the file
    // to load or sound.
    this.playWithNewPlayer(address, request, command.callback)
  }

  /** Starts the track as it would sound `offsetMs` after its cue, with what is left of its fade-in. */
  startForPreview(track: SoundTrack, offsetMs: number): void {
    const { type, id } = track
    if (this.destroyed || !id) return
    const startOffset = positiveOr(offsetMs, 0)
    const fadeMs = positiveOr(track.fadeDuration, 0)
    // With a fade of 1000 ms and an offset of 250 ms, 750 ms are left and the fade begins at 0.25
    // of the volume. From an offset of 1000 ms on, the fade is over and none is passed.
    const fade = fadeMs > startOffset ? { fadeDuration: fadeMs - startOffset, fadeFrom: startOffset / fadeMs } : {}
    this.loadTrack(track)
    this.play({ type, id, skipIfSame: true, startOffset, ...fade }).catch((error: unknown) =>
      log.warn(`⚠️ [音频系统] 预览按时间线位置开播失败: ${FORMATTED_SOUND_ID(type, id)}`, error),
    )
  }

  pause(type: QEVSoundType, id: string): void {
    const player = this.playerOf(type, id)
    // A second pause changes nothing, and a sound that is not engaged cannot be paused.
    if (!player?.isEngaged || this.paused.has(player.formattedId)) return
    // Recorded first, so that `isPaused` already holds for whatever `player.pause()` sets off.
    this.paused.set(player.formattedId, player)
    player.pause()
  }

  async resume(type: QEVSoundType, id: string): Promise<void> {
    const formattedId = FORMATTED_SOUND_ID(type, id)
    const paused = this.paused.get(formattedId)
    if (!paused || !this.tracks.has(formattedId)) return
    // A source has no position to go on from, so the file is played from its beginning. `play`
    // removes the pause entry itself.
    if (!(paused instanceof SoundPlayer)) return this.play({ type, id, source: paused })
    this.paused.delete(formattedId)
    return paused.resume()
  }

  stop(type: QEVSoundType, id: string, fadeMs = 0): void {
    const formattedId = FORMATTED_SOUND_ID(type, id)
    // Done before the player is looked up, because a sound paused as a source may have no player
    // and must still lose its pause.
    const wasPaused = this.paused.delete(formattedId)
    const player = this.players.get(formattedId)
    if (!player) {
      log.debug(`ℹ️ [音频系统] 音轨 ${formattedId} 未在播放，无需停止`)
      return
    }
    this.idleEffects.delete(player)
    log.debug('⏹️ [音频系统] 停止音轨', { 音轨ID: formattedId, 类型: type, 淡出时长: fadeMs })
    // A paused sound is silent already, so a fade would only delay its stop.
    player.stop(wasPaused ? 0 : fadeMs)
  }

  /** Stops the sound and leaves it paused at the beginning of another file. */
  replacePaused(type: QEVSoundType, id: string, source: SoundSource): void {
    // The order matters: `stop` deletes the pause entry and would erase the new one if it came
    // second. An unregistered sound gets no entry, as `resume` could not start it.
    this.stop(type, id)
    const formattedId = FORMATTED_SOUND_ID(type, id)
    if (this.tracks.has(formattedId)) this.paused.set(formattedId, source)
  }

  stopAllOfType(type: QEVSoundType): void {
    if (type === QEVSoundType.VOCAL) this.voiceBlips.stop()
    // Both maps are needed to reach sounds that are paused without a player. The ids are gathered
    // into a list first, since each `stop` changes these maps.
    const formattedIds = ofType([...this.players.keys(), ...this.paused.keys()], type)
    log.debug(`🛑 [音频系统] 停止所有 ${type} 类型的音频`, { 数量: formattedIds.length, 音轨ID列表: formattedIds })
    for (const formattedId of formattedIds) this.stop(type, SOUND_ID_WITHOUT_TYPE_PREFIX(formattedId, type))
  }

  /**
   * Until the first press a browser turns streams down and holds all other sounds back. Music is still wanted then; an
   * effect would come too late, and together with all that were held back before it. Once sound is allowed, one that is
   * still starting was caused by this press or waits only for the audio device.
   */
  letOut(wasBlocked: boolean): void {
    // Loops over a copy, because stopping or continuing a player may change the map.
    for (const player of [...this.players.values()]) {
      const { type, id, audio } = player
      // A stream may be starting merely because its line is slow.
      const isLateEffect = wasBlocked && type === QEVSoundType.SE && audio.starting && !audio.loop && !audio.streaming
      // Refused long-running sounds go on whether or not sound was blocked before. Effects are
      // stopped only if it was, and a looping or streaming one is spared even then.
      if (player.isRefused && player.isLongRunning) player.continueAfterHold()
      else if (isLateEffect) this.stop(type, id)
    }
  }

  adjustStoryVolume({ scope, type, id, ...change }: StoryVolumeChange): void {
    if (this.destroyed) return
    const volume = normalizeVolume(change.volume)
    const fadeMs = positiveOr(change.fadeDuration, 0)
    // For a whole type the `id` is ignored, and no registration changes.
    if (scope === 'type') {
      this.loudness.setStoryTypeVolume(type, volume, fadeMs)
      return
    }
    const formattedId = FORMATTED_SOUND_ID(type, id)
    const track = this.tracks.get(formattedId)
    if (!track) return
    // Stored as a new object, so the one that was handed to `loadTrack` keeps its volume. This
    // works without a player as well: the next `play` reads the new volume. The fade matters only
    // to a player that exists now.
    this.registeredTracks.set(formattedId, { ...track, volume })
    this.players.get(formattedId)?.output.applyStoryVolume(fadeMs)
  }

  /** Gives one sound the volume it would have if its type's volume were this. */
  adjustPlayerVolume(type: QEVSoundType, id: string, typeVolume: number, fadeMs: number): void {
    const player = this.playerOf(type, id)
    if (player) this.loudness.setPlayerTypeVolume(player, typeVolume, fadeMs)
    else log.warn(`⚠️ [音频系统] 播放器未找到: ${FORMATTED_SOUND_ID(type, id)}`)
  }

  /**
   * Takes the formatted id, unlike the methods that take a type and a plain id.
   */
  mutePlayer(formattedId: string, muted: boolean): void {
    const player = this.players.get(formattedId)
    if (!player) {
      log.warn(`⚠️ [音频系统] 播放器 ${formattedId} 不存在，无法设置静音`)
      return
    }
    log.debug('🔇 [音频系统] 设置播放器静音状态', { 播放器ID: formattedId, 静音: muted })
    player.output.setMuted(muted)
  }

  async preload(uri: string, signal: AbortSignal, usage?: SoundUsage): Promise<void> {
    if (signal.aborted) throw signal.reason
    // Resolved the same way as in `play`, so that the address given to `adopt` later matches this
    // one. After `destroy` the call resolves without loading anything.
    if (!this.destroyed) await this.prepared.prepare(this.resolveAssetURL(uri), uri, signal, usage)
  }

  /** For a player that has played to its end. Effects are kept for a while; a voice is rarely heard twice. */
  retireEndedPlayer(player: SoundPlayer): void {
    if (player.type === QEVSoundType.VOCAL) player.unload()
    // Music and looping effects keep their players and are not counted among the idle ones.
    if (player.type !== QEVSoundType.SE || this.trackOf(player).loop) return
    this.idleEffects.add(player)
    // A set iterates in insertion order, so the first is the oldest. With 16 idle effects a 17th
    // makes the size 17, one is unloaded, and the loop breaks at 16. It relies on `unload`
    // reaching `forgetPlayer`, which shrinks the set. An effect played again leaves the set first
    // and so returns as the newest.
    for (const oldest of this.idleEffects) {
      if (this.idleEffects.size <= MAX_IDLE_SE_PLAYERS) break
      oldest.unload()
    }
  }

  /** The player is being unloaded. */
  forgetPlayer(player: SoundPlayer): void {
    const { formattedId } = player
    this.idleEffects.delete(player)
    // The same id may by now belong to a newer player or to a paused source, so an entry is
    // removed only if it still holds this very player.
    if (this.paused.get(formattedId) === player) this.paused.delete(formattedId)
    if (this.isCurrent(player)) this.currentPlayers.delete(formattedId)
  }

  /** Forgets every sound and all that the story set. The player's settings stay. */
  stopAndUnloadAll(): void {
    this.prepared.disposeAll(new DOMException('Audio preload stopped', 'AbortError'))
    this.seek.discard()
    this.voiceBlips.release()
    // Players go before the registrations are cleared, so `trackOf` still finds their tracks while
    // they stop and unload.
    for (const player of [...this.players.values()]) {
      player.audio.stop()
      player.unload()
    }
    // Tracks have to be loaded again before the next `play`, but the system stays usable, as only
    // `destroy` sets the flag that refuses them.
    this.registeredTracks.clear()
    this.paused.clear()
    this.loudness.replaceStoryVolumes(new Map())
    this.suspensions.clear()
  }

  destroy(): void {
    // Counted first, because the map is emptied by the teardown.
    const playerCount = this.players.size
    this.stopAndUnloadAll()
    this.loudness.silence.forgetPreviews()
    this.destroyed = true
    if (playerCount > 0) log.debug(`✅ [音频系统] 销毁完成，已停止 ${playerCount} 个播放器`)
  }

  /** Takes the file's preloaded player where there is one. */
  private playWithNewPlayer(address: string, request: PlayRequest, callback: SoundPlayCallback | undefined): void {
    const { track } = request
    const prepared = this.prepared.adopt(address)
    const volume = this.loudness.resolvePlayerVolume(track)
    // A preloaded player keeps the streaming choice made from the usage given to `preload`, even
    // if this track would have led to another. The volume and loop given here reach only a newly
    // created player.
    const audio = prepared?.player ?? this.createAudioPlayer(address, track, { loop: track.loop ?? false, volume })
    const player = new SoundPlayer(this, address, audio, track, callback)
    // Entered before the first start, since `isCurrent` would otherwise be false for it and its
    // start could be taken for an outdated one.
    this.currentPlayers.set(player.formattedId, player)
    player.playFirst(request, prepared?.ready)
  }

  /** Decoded music takes about 20 MB a minute, but only a decoded file loops without a gap and starts without delay. */
  private createAudioPlayer(
    address: string,
    usage: SoundUsage = {},
    initial: { loop: boolean; volume: number },
  ): AudioPlayer {
    // Music without a loop is streamed; looping music, effects and voices are decoded, and so is a
    // file preloaded without a usage.
    const streaming = usage.type === QEVSoundType.BGM && !usage.loop
    return this.library.createPlayer({ address, streaming, ...initial })
  }
}

/**
 * Guards `loadTrack`, `hasLoaded` and `isPlaying`, which throw on an empty id. The other methods
 * format the id unchecked.
 */
function checkedSoundId(type: QEVSoundType, id: string): string {
  if (id) return FORMATTED_SOUND_ID(type, id)
  log.error('❌ [音频系统] 音轨ID为空')
  throw new Error('音轨ID为空')
}

function ofType(formattedIds: string[], type: QEVSoundType): string[] {
  // The set drops ids that callers gathered from both the player and the pause map, and keeps the
  // order of first appearance.
  return [...new Set(formattedIds)].filter((formattedId) => IS_SOUND_ID_KIND_OF_TYPE(formattedId, type))
}
