import type { EventSource } from '../base/event-emitter'
import type { SubSystem } from './engine'
import type { QEVSoundType } from './kinds'
import type { SoundSeekParticipant, SoundSeekReplayMode } from './seek'

export interface SoundTrack {
  type: QEVSoundType
  /** Not empty; the same id may exist once per type. */
  id: string
  uri?: string
  loop?: boolean
  /** 0..1; 1 when absent. */
  volume?: number
  /** Milliseconds. */
  fadeDuration?: number
}

export interface SoundSource {
  uri: string
  loop?: boolean
}

export interface SoundPlayOptions {
  /** Lets a playback of the same file run on instead of restarting it. */
  skipIfSame?: boolean
  /** Milliseconds into the file. */
  startOffset?: number
  /** The part (0..1) of the target volume at which the fade-in starts. */
  fadeFrom?: number
  /** Overrides the registered track for this play. */
  source?: SoundSource
}

export type SoundPlayEvent = 'end' | 'stop' | 'playerror' | 'loaderror'

/** Attached only when `play` creates a player; each event is reported at most once per player. */
export type SoundPlayCallback = (event: SoundPlayEvent, id: string) => void

export interface SoundPlayback {
  /** As registered, not resolved. */
  uri: string
  positionMs: number
}

/** How a file will be played, which decides whether it is decoded or streamed. */
export interface SoundUsage {
  type?: QEVSoundType
  loop?: boolean
}

export interface StoryVolumeChange {
  scope: 'type' | 'track'
  type: QEVSoundType
  id: string
  volume: number
  fadeDuration?: number
}

/** Percent values. */
export interface AuthorAudioSettings {
  bgmBaseVolume: number
  seBaseVolume: number
  vocalBaseVolume: number
}

/** 1 is 100 %. Ambience follows `se`. */
export interface AuthorAudioBaseGains {
  bgm: number
  se: number
  vocal: number
}

export const DIALOGUE_VOICE_BLIP_PRESETS = [
  'classic',
  'soft',
  'bright',
  'deep',
  'digital',
  'girl',
  'teen-girl',
  'adult-woman',
  'mature-woman',
  'boy',
  'teen-boy',
  'adult-man',
  'mature-man',
  'custom',
] as const
export type DialogueVoiceBlipPreset = (typeof DIALOGUE_VOICE_BLIP_PRESETS)[number]

export const DIALOGUE_VOICE_BLIP_WAVEFORMS = ['sine', 'triangle', 'square', 'sawtooth'] as const
export type DialogueVoiceBlipWaveform = (typeof DIALOGUE_VOICE_BLIP_WAVEFORMS)[number]

export interface DialogueVoiceBlipCustomSettings {
  waveform: DialogueVoiceBlipWaveform
  baseFrequencyHz: number
  pitchRangeSemitones: number
  durationMs: number
  /** Percent. */
  volume: number
  minIntervalMs: number
}

export interface DialogueVoiceBlipConfig {
  preset: DialogueVoiceBlipPreset
  /** Only with the preset "custom". */
  custom?: DialogueVoiceBlipCustomSettings
}

export interface DialogueVoiceBlipGlyph {
  glyph: string
  glyphIndex: number
  lineId: string
}

interface SoundTrackInspection {
  id: string
  type: QEVSoundType
  uri?: string
  playing: boolean
  loaded: boolean
  loop: boolean
  authorVolume: number
  /** Absent while the track has no player. */
  playerVolume?: number
}

export interface SoundInspectionSnapshot {
  muted: boolean
  tracks: SoundTrackInspection[]
}

export interface SoundEvents {
  'sound-track-loaded': SoundTrack
  'sound-track-play-start': SoundTrack
  /** Once for each loaded file, at its first end: no later play of it reports one, and no later round of a loop. */
  'sound-track-play-end': SoundTrack
  'sound-track-play-stop': SoundTrack
  'sound-track-play-pause': SoundTrack
  'global-mute-changed': boolean
  'output-level-changed': number
}

/** Each `record…` returns false when no transaction takes it; the caller then acts at once. */
interface SeekSoundApi extends SoundSeekParticipant {
  beginSeekSoundTransaction(options?: { replayMode?: SoundSeekReplayMode }): void
  recordSeekSoundPlay(track: SoundTrack, options?: { fadeDuration?: number; skipIfSame?: boolean }): boolean
  recordSeekSoundVolume(change: StoryVolumeChange): boolean
  recordSeekSoundStop(type: QEVSoundType, id: string): boolean
  recordSeekSoundControl(type: QEVSoundType, id: string, action: 'pause' | 'resume'): boolean
  recordSeekSoundRestart(type: QEVSoundType, id: string): boolean
  completeSeekSoundTransaction(options?: { signal?: AbortSignal }): Promise<void>
  discardSeekSoundTransaction(): void
}

export interface SoundSystemApi extends SubSystem, SeekSoundApi, EventSource<SoundEvents> {
  /** Registers or replaces a track and loads no audio. It must come before `play`. */
  loadTrack(track: SoundTrack): void
  hasLoaded(type: QEVSoundType, id: string): boolean
  /** Ends once the sound has started or waits for its file; rejects for a track that is not registered. */
  play(
    type: QEVSoundType,
    id: string,
    fadeDuration?: number,
    callback?: SoundPlayCallback,
    options?: SoundPlayOptions,
  ): Promise<void>
  pause(type: QEVSoundType, id: string): Promise<void>
  resume(type: QEVSoundType, id: string): Promise<void>
  stop(type: QEVSoundType, id: string, fadeDuration?: number): void
  /** For music that will not be played again: it does not stay loaded after its stop. */
  unloadOnceStopped(type: QEVSoundType, id: string): void
  stopAllSoundsByType(type: QEVSoundType): void
  stopAndUnloadAll(): void
  startTrackForPreview(track: SoundTrack, offsetMs: number): void
  /** The file stays loaded until it is played or the signal aborts. */
  preloadAudio(uri: string, signal: AbortSignal, usage?: SoundUsage): Promise<void>
  replayRecentVoice(): void
  clearRecentVoice(): void
  /** Returns the function that brings back what can be replayed now. */
  keepRecentVoice(): () => void

  isSoundPlaying(type: QEVSoundType, id: string): boolean
  /** Whether `resume` would let the sound go on. */
  isSoundPaused(type: QEVSoundType, id: string): boolean
  isTypeOfSoundPlaying(type: QEVSoundType): boolean
  getSoundPlayback(type: QEVSoundType, id: string): SoundPlayback | undefined
  getURL(uri: string): string
  getInspectionSnapshot(): SoundInspectionSnapshot

  setMasterVolume(volume: number): void
  adjustAllVolumnByType(type: QEVSoundType, volume: number, fadeDuration?: number): void
  adjustPlayerVolume(type: QEVSoundType, id: string, typeVolume: number, fadeDuration?: number): void
  adjustStoryVolume(change: StoryVolumeChange): void
  setAuthorAudioBaseGains(gains: Partial<AuthorAudioBaseGains>): void
  setAuthorVocalBaseGain(gain: number): void
  muteAll(muted: boolean): void
  isMuted(): boolean
  setMutePlayer(formattedId: string, muted: boolean): void
  /** The master volume, or 0 while muted or silenced: what media outside the sound system should play at. */
  getOutputLevel(): number

  /** Holds every sound of the type until the returned function is called. */
  suspendSoundType(type: QEVSoundType): () => void
  /** Sounds started until the returned function is called pause with the performance clock. */
  beginPerformanceSoundScope(): () => void
  isPerformanceSound(type: QEVSoundType, id: string): boolean
  holdPreviewSilence(): (options?: { lingerMs?: number }) => void
  endLingeringPreviewSilence(): void
  isPreviewSilenced(): boolean
  isOutputSilenced(): boolean

  playDialogueVoiceBlip(config: DialogueVoiceBlipConfig, glyph: DialogueVoiceBlipGlyph): void
  stopDialogueVoiceBlips(): void
}
