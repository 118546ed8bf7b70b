/*
 * Offers the engine one entry point for sound and passes nearly all the work to a single `Sounds`
 * object, whose parts look after loudness, suspensions, seeking, the recent voice and voice blips.
 * The constructor connects that object to the engine through small functions, then subscribes it
 * to the performance clock and to the page's gestures; `destroy` undoes both. Calls go straight
 * through to the part concerned, so what this layer adds is mainly defaults, lookups of other
 * subsystems and the handling of failed starts. Changes made during a seek take a separate path:
 * they go to a recording between a begin and a complete or discard.
 */
import { errorMessage } from '@engine/base/errors'
import type { Subscription } from '@engine/base/event-emitter'
import { normalizeAuthorAudioBaseGains } from '@engine/content/author-audio'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { QEVSoundType } from '@engine/types/kinds'
import type { SoundSeekReplayMode } from '@engine/types/seek'
import type {
  AuthorAudioBaseGains,
  DialogueVoiceBlipConfig,
  DialogueVoiceBlipGlyph,
  SoundEvents,
  SoundInspectionSnapshot,
  SoundPlayback,
  SoundPlayCallback,
  SoundPlayOptions,
  SoundSystemApi,
  SoundTrack,
  SoundUsage,
  StoryVolumeChange,
} from '@engine/types/sound'
import { QEVEngineSystem } from '../engine-system'
import type { AudioLibrary } from './library/audio-library'
import { log } from './log'
import { Sounds } from './sounds'

/** The library's volume and the page's gestures belong to the game, not to a preview beside it. */
function withoutPageEffects(library: AudioLibrary): AudioLibrary {
  // The spread copies own properties only, so methods that a library inherits from a class would
  // be lost here. The replaced `unlockOnGestures` still returns a function, because `destroy`
  // calls whatever the subscription gave back.
  return { ...library, setGlobalVolume: () => {}, unlockOnGestures: () => () => {} }
}

/** Plays music, ambience, effects and voices, each addressed by its type and an id. */
export class QEVSoundSystem extends QEVEngineSystem implements SoundSystemApi {
  private readonly sounds: Sounds
  /**
   * Functions that undo what the constructor subscribed; `destroy` empties the list.
   */
  private readonly subscriptions: (() => void)[]

  constructor(engine: QEVEngine, library: AudioLibrary) {
    super(engine)
    // A vocal gain inside `authorAudioBaseGains` wins over the separate `authorVocalBaseGain`.
    // With gains of `{ bgm: 2 }` and a separate 1.5, the normalizer receives `{ bgm: 2, vocal: 1.5
    // }`. Since `??` tests for null and undefined, a vocal gain of 0 is kept.
    const { authorAudioBaseGains: gains, authorVocalBaseGain } = engine.getConfig()
    const performanceClock = engine.getPerformanceClock()
    this.sounds = new Sounds({
      library: engine.isPreviewEngine ? withoutPageEffects(library) : library,
      // This and the next two functions look up their subsystem at the moment of the call, so
      // those subsystems need not be available while this constructor runs.
      resolveAssetURL: (uri) => this.getURL(uri),
      giveWayTo: (fetch) => engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).giveWayTo(fetch),
      isSkipping: () => engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isInSkipMode(),
      performanceClock,
      authorAudioBaseGains: normalizeAuthorAudioBaseGains({ ...gains, vocal: gains?.vocal ?? authorVocalBaseGain }),
    })
    // Both handlers use `this.sounds`, so they are attached after it exists. The gestures come
    // from `this.sounds.library` and not from the parameter, which in a preview engine would still
    // listen to the page.
    this.subscriptions = [
      performanceClock.subscribe((event) => this.sounds.suspensions.followClock(event)),
      this.sounds.library.unlockOnGestures((wasBlocked) => this.sounds.letOut(wasBlocked)),
    ]
  }

  override initialize(): void {
    log.debug('🚀 [音频系统] 初始化完成')
  }

  override destroy(): void {
    // `splice(0)` empties the list as it hands it over, so a second `destroy` unsubscribes nothing
    // twice. Unsubscribing comes first so that no clock event or gesture reaches sounds that are
    // already destroyed.
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe()
    this.sounds.destroy()
  }

  on<Name extends keyof SoundEvents>(event: Name, subscription: Subscription<SoundEvents[Name]>): this {
    this.sounds.emitter.on(event, subscription)
    return this
  }

  off<Name extends keyof SoundEvents>(
    event: Name,
    key?: unknown,
    callback?: (payload: SoundEvents[Name]) => void,
  ): this {
    this.sounds.emitter.off(event, key, callback)
    return this
  }

  getURL(uri: string): string {
    return this.application.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).getURL(uri)
  }

  loadTrack(track: SoundTrack): void {
    this.sounds.loadTrack(track)
  }

  hasLoaded(type: QEVSoundType, id: string): boolean {
    return this.sounds.hasLoaded(type, id)
  }

  /**
   * Works with a track known by its type and id; `loadTrack` is what supplies the address and the
   * other settings.
   */
  play(
    type: QEVSoundType,
    id: string,
    fadeDuration?: number,
    callback?: SoundPlayCallback,
    options?: SoundPlayOptions,
  ): Promise<void> {
    // The options are spread first, so the named arguments win over fields of the same name, even
    // where an argument is undefined.
    const started = this.sounds.play({ ...options, type, id, fadeDuration, callback })
    // Most callers do not wait, and a failure must not reach the page as an unhandled rejection.
    started.catch((error: unknown) => log.error(`❌ [音频系统] ${errorMessage(error)}`))
    // This is the original promise and not the one from `catch`, so a caller that does wait still
    // sees the rejection, in addition to the log entry.
    return started
  }

  /**
   * The pause itself happens before this returns. Being async merely turns an exception into a
   * rejected promise.
   */
  async pause(type: QEVSoundType, id: string): Promise<void> {
    this.sounds.pause(type, id)
  }

  resume(type: QEVSoundType, id: string): Promise<void> {
    return this.sounds.resume(type, id)
  }

  stop(type: QEVSoundType, id: string, fadeDuration?: number): void {
    this.sounds.stop(type, id, fadeDuration)
  }

  /**
   * Does nothing if no player exists for this type and id.
   */
  unloadOnceStopped(type: QEVSoundType, id: string): void {
    this.sounds.playerOf(type, id)?.unloadOnceStopped()
  }

  stopAllSoundsByType(type: QEVSoundType): void {
    this.sounds.stopAllOfType(type)
  }

  stopAndUnloadAll(): void {
    this.sounds.stopAndUnloadAll()
  }

  startTrackForPreview(track: SoundTrack, offsetMs: number): void {
    this.sounds.startForPreview(track, offsetMs)
  }

  preloadAudio(uri: string, signal: AbortSignal, usage?: SoundUsage): Promise<void> {
    return this.sounds.preload(uri, signal, usage)
  }

  /**
   * The dialogue system is fetched for each replay and lent to the recent voice, which keeps this
   * class the one that knows about subsystems.
   */
  replayRecentVoice(): void {
    this.sounds.recentVoice.replay(this.application.getSubSystem(QEVEngineSubSystem.DialogueSystem))
  }

  keepRecentVoice(): () => void {
    return this.sounds.recentVoice.keep()
  }

  clearRecentVoice(): void {
    this.sounds.recentVoice.clear()
  }

  playDialogueVoiceBlip(config: DialogueVoiceBlipConfig, glyph: DialogueVoiceBlipGlyph): void {
    // Text may go on appearing after the system is destroyed, and a blip asked for then is dropped
    // without an error.
    if (!this.sounds.isDestroyed) this.sounds.voiceBlips.play(config, glyph)
  }

  stopDialogueVoiceBlips(): void {
    this.sounds.voiceBlips.stop()
  }

  getInspectionSnapshot(): SoundInspectionSnapshot {
    return this.sounds.getInspectionSnapshot()
  }

  isSoundPlaying(type: QEVSoundType, id: string): boolean {
    return this.sounds.isPlaying(type, id)
  }

  isSoundPaused(type: QEVSoundType, id: string): boolean {
    return this.sounds.isPaused(type, id)
  }

  isTypeOfSoundPlaying(type: QEVSoundType): boolean {
    // Asks the audio of the players themselves, so a type without players counts as not playing.
    return this.sounds.playersOfType(type).some(({ audio }) => audio.playing)
  }

  getSoundPlayback(type: QEVSoundType, id: string): SoundPlayback | undefined {
    return this.sounds.getPlayback(type, id)
  }

  setMasterVolume(volume: number): void {
    this.sounds.loudness.setMasterVolume(volume)
  }

  adjustAllVolumnByType(type: QEVSoundType, volume: number, fadeDuration = 0): void {
    this.sounds.loudness.setTypeVolume(type, volume, fadeDuration)
  }

  adjustPlayerVolume(type: QEVSoundType, id: string, typeVolume: number, fadeDuration = 0): void {
    this.sounds.adjustPlayerVolume(type, id, typeVolume, fadeDuration)
  }

  adjustStoryVolume(change: StoryVolumeChange): void {
    this.sounds.adjustStoryVolume(change)
  }

  setAuthorAudioBaseGains(gains: Partial<AuthorAudioBaseGains>): void {
    this.sounds.loudness.setAuthorGains(gains)
  }

  /**
   * Takes the same path as `setAuthorAudioBaseGains` with `vocal` as its one entry, so a later
   * call of either replaces the vocal gain.
   */
  setAuthorVocalBaseGain(gain: number): void {
    this.sounds.loudness.setAuthorGains({ vocal: gain })
  }

  muteAll(muted: boolean): void {
    this.sounds.loudness.muteAll(muted)
  }

  isMuted(): boolean {
    // Reports the mute alone. `isPreviewSilenced` asks the same object about a preview's hold,
    // while `isOutputSilenced` puts the question to the loudness as a whole.
    return this.sounds.loudness.silence.isMuted
  }

  setMutePlayer(formattedId: string, muted: boolean): void {
    this.sounds.mutePlayer(formattedId, muted)
  }

  getOutputLevel(): number {
    return this.sounds.loudness.outputLevel
  }

  /**
   * The caller receives the function that ends its hold and must keep it; `lingerMs` is given at
   * that point, not when the hold begins.
   */
  holdPreviewSilence(): (options?: { lingerMs?: number }) => void {
    return this.sounds.loudness.silence.holdForPreview()
  }

  endLingeringPreviewSilence(): void {
    this.sounds.loudness.silence.endLingering()
  }

  isPreviewSilenced(): boolean {
    return this.sounds.loudness.silence.isHeldByPreview
  }

  isOutputSilenced(): boolean {
    return this.sounds.loudness.isSilenced
  }

  suspendSoundType(type: QEVSoundType): () => void {
    return this.sounds.suspensions.suspendType(type)
  }

  beginPerformanceSoundScope(): () => void {
    return this.sounds.suspensions.beginPerformanceScope()
  }

  isPerformanceSound(type: QEVSoundType, id: string): boolean {
    // An id without a player is answered with false and not treated as an error.
    return this.sounds.playerOf(type, id)?.isPerforming ?? false
  }

  /**
   * Opens the recording that the `recordSeekSound…` methods write to. Without options the replay
   * mode is passed as undefined, and the choice is left to `seek`.
   */
  beginSeekSoundTransaction(options?: { replayMode?: SoundSeekReplayMode }): void {
    this.sounds.seek.begin(options?.replayMode)
  }

  recordSeekSoundPlay(track: SoundTrack, options?: { fadeDuration?: number; skipIfSame?: boolean }): boolean {
    // The change is handed over as a function, so it is `seek` that decides whether to run it and
    // supplies the recording. The boolean it returns goes back to the caller unchanged; the other
    // record methods work the same way.
    return this.sounds.seek.record((recording) => recording.play(track, options))
  }

  recordSeekSoundVolume(change: StoryVolumeChange): boolean {
    return this.sounds.seek.record((recording) => recording.setVolume(change))
  }

  recordSeekSoundStop(type: QEVSoundType, id: string): boolean {
    return this.sounds.seek.record((recording) => recording.stop(type, id))
  }

  recordSeekSoundControl(type: QEVSoundType, id: string, action: 'pause' | 'resume'): boolean {
    return this.sounds.seek.record((recording) => recording.control(type, id, action))
  }

  recordSeekSoundRestart(type: QEVSoundType, id: string): boolean {
    return this.sounds.seek.record((recording) => {
      // The recording is told what the live players are doing, which it is not asked for here. If
      // `line` is not among the engaged ids of `VOCAL`, the restart is recorded with `wasStopped`
      // true.
      const wasStopped = !this.sounds.engagedIdsOfType(type).includes(id)
      recording.restart(type, id, { wasStopped })
    })
  }

  /**
   * Ends the transaction by carrying it out, and the promise lets the caller wait for that;
   * `discardSeekSoundTransaction` is the way to end it without doing so.
   */
  completeSeekSoundTransaction(options?: { signal?: AbortSignal }): Promise<void> {
    return this.sounds.seek.complete(options?.signal)
  }

  discardSeekSoundTransaction(): void {
    this.sounds.seek.discard()
  }
}
