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
import { VoiceBlips } from './blips/voice-blips'
import type { AudioLibrary } from './library/audio-library'
import { log } from './log'
import { getOutputLevel, isOutputSilenced, resolveVoiceBlipGain } from './loudness'
import { beginPerformanceSoundScope, handlePerformanceClockEvent } from './performance-sounds'
import { play, resume } from './play'
import { preloadAudio } from './prepared-audio'
import { startTrackForPreview } from './preview-start'
import { clearRecentVoice, replayRecentVoice } from './recent-voice'
import { completeSeekSoundTransaction } from './seek-commit'
import * as seek from './seek-recording'
import { endLingeringPreviewSilence, holdPreviewSilence, muteAll, setMutePlayer } from './silence'
import { FORMATTED_SOUND_ID } from './sound-id'
import { SoundState } from './state'
import { pause, stop, stopAllSoundsByType } from './stop'
import { destroySounds, stopAndUnloadAll } from './teardown'
import { getInspectionSnapshot, getSoundPlayback, hasLoaded, isSoundPlaying, loadTrack } from './tracks'
import { letSoundsOut, suspendSoundType } from './type-suspension'
import {
  adjustAllVolumnByType,
  adjustPlayerVolume,
  adjustStoryVolume,
  setAuthorAudioBaseGains,
  setMasterVolume,
} from './volumes'

/** The library's volume and the page's gestures belong to the game, not to a preview beside it. */
function withoutPageEffects(library: AudioLibrary): AudioLibrary {
  return { ...library, setGlobalVolume: () => {}, unlockOnGestures: () => () => {} }
}

/** Plays music, ambience, effects and voices, each addressed by its type and an id. */
export class QEVSoundSystem extends QEVEngineSystem implements SoundSystemApi {
  private readonly state: SoundState
  private readonly subscriptions: (() => void)[]

  constructor(engine: QEVEngine, library: AudioLibrary) {
    super(engine)
    const { authorAudioBaseGains: gains, authorVocalBaseGain } = engine.getConfig()
    const state = new SoundState({
      library: engine.isPreviewEngine ? withoutPageEffects(library) : library,
      resolveAssetURL: (uri) => this.getURL(uri),
      giveWayTo: (fetch) => engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).giveWayTo(fetch),
      isSkipping: () => engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isInSkipMode(),
      performanceClock: engine.getPerformanceClock(),
      authorAudioBaseGains: normalizeAuthorAudioBaseGains({ ...gains, vocal: gains?.vocal ?? authorVocalBaseGain }),
      voiceBlips: new VoiceBlips(library, () => resolveVoiceBlipGain(this.state)),
    })
    this.state = state
    this.subscriptions = [
      state.performanceClock.subscribe((event) => handlePerformanceClockEvent(state, event)),
      state.library.unlockOnGestures((wasBlocked) => letSoundsOut(state, wasBlocked)),
    ]
  }

  override initialize(): void {
    log.debug('🚀 [音频系统] 初始化完成')
  }

  override destroy(): void {
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe()
    destroySounds(this.state)
  }

  on<Name extends keyof SoundEvents>(event: Name, subscription: Subscription<SoundEvents[Name]>): this {
    this.state.emitter.on(event, subscription)
    return this
  }

  off<Name extends keyof SoundEvents>(
    event: Name,
    key?: unknown,
    callback?: (payload: SoundEvents[Name]) => void,
  ): this {
    this.state.emitter.off(event, key, callback)
    return this
  }

  getURL(uri: string): string {
    return this.application.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).getURL(uri)
  }

  loadTrack(track: SoundTrack): void {
    loadTrack(this.state, track)
  }

  hasLoaded(type: QEVSoundType, id: string): boolean {
    return hasLoaded(this.state, type, id)
  }

  play(
    type: QEVSoundType,
    id: string,
    fadeDuration?: number,
    callback?: SoundPlayCallback,
    options?: SoundPlayOptions,
  ): Promise<void> {
    const started = play(this.state, { ...options, type, id, fadeDuration, callback })
    // Most callers do not wait, and a failure must not reach the page as an unhandled rejection.
    started.catch((error: unknown) => log.error(`❌ [音频系统] ${errorMessage(error)}`))
    return started
  }

  async pause(type: QEVSoundType, id: string): Promise<void> {
    pause(this.state, type, id)
  }

  resume(type: QEVSoundType, id: string): Promise<void> {
    return resume(this.state, type, id)
  }

  stop(type: QEVSoundType, id: string, fadeDuration?: number): void {
    stop(this.state, type, id, fadeDuration)
  }

  stopAllSoundsByType(type: QEVSoundType): void {
    stopAllSoundsByType(this.state, type)
  }

  stopAndUnloadAll(): void {
    stopAndUnloadAll(this.state)
  }

  startTrackForPreview(track: SoundTrack, offsetMs: number): void {
    startTrackForPreview(this.state, track, offsetMs)
  }

  preloadAudio(uri: string, signal: AbortSignal, usage?: SoundUsage): Promise<void> {
    return preloadAudio(this.state, uri, signal, usage)
  }

  replayRecentVoice(): void {
    replayRecentVoice(this.state, this.application.getSubSystem(QEVEngineSubSystem.DialogueSystem))
  }

  clearRecentVoice(): void {
    clearRecentVoice(this.state)
  }

  playDialogueVoiceBlip(config: DialogueVoiceBlipConfig, glyph: DialogueVoiceBlipGlyph): void {
    if (!this.state.destroyed) this.state.voiceBlips.play(config, glyph)
  }

  stopDialogueVoiceBlips(): void {
    this.state.voiceBlips.stop()
  }

  getInspectionSnapshot(): SoundInspectionSnapshot {
    return getInspectionSnapshot(this.state)
  }

  isSoundPlaying(type: QEVSoundType, id: string): boolean {
    return isSoundPlaying(this.state, type, id)
  }

  isSoundPaused(type: QEVSoundType, id: string): boolean {
    return this.state.pausedPlayers.has(FORMATTED_SOUND_ID(type, id))
  }

  isTypeOfSoundPlaying(type: QEVSoundType): boolean {
    return this.state.playersOfType(type).some(({ audio }) => audio.playing)
  }

  getSoundPlayback(type: QEVSoundType, id: string): SoundPlayback | undefined {
    return getSoundPlayback(this.state, type, id)
  }

  setMasterVolume(volume: number): void {
    setMasterVolume(this.state, volume)
  }

  adjustAllVolumnByType(type: QEVSoundType, volume: number, fadeDuration = 0): void {
    adjustAllVolumnByType(this.state, type, volume, fadeDuration)
  }

  adjustPlayerVolume(type: QEVSoundType, id: string, typeVolume: number, fadeDuration = 0): void {
    adjustPlayerVolume(this.state, type, id, typeVolume, fadeDuration)
  }

  adjustStoryVolume(change: StoryVolumeChange): void {
    adjustStoryVolume(this.state, change)
  }

  setAuthorAudioBaseGains(gains: Partial<AuthorAudioBaseGains>): void {
    setAuthorAudioBaseGains(this.state, gains)
  }

  setAuthorVocalBaseGain(gain: number): void {
    setAuthorAudioBaseGains(this.state, { vocal: gain })
  }

  muteAll(muted: boolean): void {
    muteAll(this.state, muted)
  }

  isMuted(): boolean {
    return this.state.globallyMuted
  }

  setMutePlayer(formattedId: string, muted: boolean): void {
    setMutePlayer(this.state, formattedId, muted)
  }

  getOutputLevel(): number {
    return getOutputLevel(this.state)
  }

  holdPreviewSilence(): (options?: { lingerMs?: number }) => void {
    return holdPreviewSilence(this.state)
  }

  endLingeringPreviewSilence(): void {
    endLingeringPreviewSilence(this.state)
  }

  isPreviewSilenced(): boolean {
    return this.state.previewSilenceHolds.size > 0
  }

  isOutputSilenced(): boolean {
    return isOutputSilenced(this.state)
  }

  suspendSoundType(type: QEVSoundType): () => void {
    return suspendSoundType(this.state, type)
  }

  beginPerformanceSoundScope(): () => void {
    return beginPerformanceSoundScope(this.state)
  }

  isPerformanceSound(type: QEVSoundType, id: string): boolean {
    return this.state.players.get(FORMATTED_SOUND_ID(type, id))?.performance !== undefined
  }

  beginSeekSoundTransaction(options?: { replayMode?: SoundSeekReplayMode }): void {
    seek.beginSeekSoundTransaction(this.state, options?.replayMode)
  }

  recordSeekSoundPlay(track: SoundTrack, options?: { fadeDuration?: number; skipIfSame?: boolean }): boolean {
    return seek.recordSeekSoundPlay(this.state, track, options)
  }

  recordSeekSoundVolume(change: StoryVolumeChange): boolean {
    return seek.recordSeekSoundVolume(this.state, change)
  }

  recordSeekSoundStop(type: QEVSoundType, id: string): boolean {
    return seek.recordSeekSoundStop(this.state, type, id)
  }

  recordSeekSoundControl(type: QEVSoundType, id: string, action: 'pause' | 'resume'): boolean {
    return seek.recordSeekSoundControl(this.state, type, id, action)
  }

  completeSeekSoundTransaction(options?: { signal?: AbortSignal }): Promise<void> {
    return completeSeekSoundTransaction(this.state, options?.signal)
  }

  discardSeekSoundTransaction(): void {
    seek.discardSeekSoundTransaction(this.state)
  }
}
