import { QEVEventEmitter } from '@engine/base/event-emitter'
import type { PerformanceClock } from '@engine/base/performance-clock'
import type { QEVSoundType } from '@engine/types/kinds'
import type { SoundSeekReplayMode } from '@engine/types/seek'
import type { AuthorAudioBaseGains, SoundEvents, SoundPlayEvent, SoundSource, SoundTrack } from '@engine/types/sound'
import type { VoiceBlips } from './blips/voice-blips'
import type { AudioLibrary, AudioPlayer, OutputGain } from './library/audio-library'
import type { PreparedAudio } from './prepared-audio'
import type { VoiceLoad } from './voice-load'

type Timer = ReturnType<typeof setTimeout>

/** How a playback is to begin. */
export interface PendingPlay {
  track: SoundTrack
  fadeDuration?: number
  startOffset?: number
  fadeFrom?: number
}

export interface PerformanceSoundPlayback {
  /** The clock time at which the file's beginning would have played. */
  anchorMs?: number
  fadeIn?: { durationMs: number; startedAtMs?: number }
}

/** A library player and all that the sound system knows about it. */
export interface SoundPlayer {
  readonly formattedId: string
  readonly type: QEVSoundType
  readonly id: string
  /** The resolved address it was made for. */
  readonly address: string
  readonly audio: AudioPlayer
  /** Tells the callback of the `play` that made this player. */
  readonly report: (event: SoundPlayEvent) => void
  /** Names the current playback; every play and resume changes it. */
  generation: number
  /** Changes with every command, so that a start which had to wait can tell that it was overtaken. */
  startToken: number
  /** The start token under which the library was last told to play. */
  issuedStartToken?: number
  /** The browser turned that start down. */
  refused: boolean
  /** Present until a voice has loaded or was given up. */
  voiceLoad?: VoiceLoad
  /** A playback runs, is paused, is held by a suspension, or is on its way to a start. */
  engaged: boolean
  /** A stop arrived while the file was loading. */
  stopRequested: boolean
  pendingPlay?: PendingPlay & { startToken: number }
  pendingFadeStop?: Timer
  settleWaiter?: Timer
  /** Present while the current playback belongs to a performance. */
  performance?: PerformanceSoundPlayback
  individuallyMuted: boolean
  /** Whether it gets a gain node has been decided. */
  outputResolved: boolean
  output?: OutputGain
}

export interface SeekSoundIntent {
  type: QEVSoundType
  id: string
  playbackAction: 'play' | 'unchanged' | 'pause' | 'resume' | 'stop'
  /** The last registration the replay made. */
  latestTrack?: SoundTrack
  /** The track to start, as it was when the replay played it. */
  playTrack?: SoundTrack
  fadeDuration?: number
  skipIfSame?: boolean
}

export interface SeekSoundTransaction {
  readonly replayMode: SoundSeekReplayMode
  /** "settling": committed, but some of the sounds it started have not begun. */
  phase: 'recording' | 'committing' | 'final-calls' | 'settling'
  readonly intents: Map<string, SeekSoundIntent>
  readonly storyTypeVolumes: Map<QEVSoundType, number>
  readonly volumeTrackIds: Set<string>
  /** The generation of each playback that the commit started and that has not begun to sound. */
  readonly materializingPlayers: Map<SoundPlayer, number>
}

export interface SoundTypeSuspension {
  depth: number
  readonly players: Set<SoundPlayer>
}

export interface PreviewSilenceHold {
  /** Set once the hold was released and only lingers. */
  linger?: Timer
}

export interface SoundEnvironment {
  library: AudioLibrary
  resolveAssetURL: (uri: string) => string
  /** Lets a fetch go before those that are ahead of the story. */
  giveWayTo: (urgentFetch: Promise<unknown>) => void
  isSkipping: () => boolean
  performanceClock: PerformanceClock
  authorAudioBaseGains: AuthorAudioBaseGains
  voiceBlips: VoiceBlips
}

/** Everything the sound system remembers. Maps of sounds are keyed by formatted id. */
export class SoundState {
  readonly library: AudioLibrary
  readonly resolveAssetURL: (uri: string) => string
  readonly giveWayTo: (urgentFetch: Promise<unknown>) => void
  readonly isSkipping: () => boolean
  readonly performanceClock: PerformanceClock
  readonly voiceBlips: VoiceBlips
  readonly emitter = new QEVEventEmitter<SoundEvents>()
  destroyed = false

  readonly tracks = new Map<string, SoundTrack>()
  readonly players = new Map<string, SoundPlayer>()
  /** A source stands for a sound that a seek found paused: resuming starts that file. */
  readonly pausedPlayers = new Map<string, SoundPlayer | SoundSource>()
  /** Oldest first. */
  readonly idleSePlayers = new Set<SoundPlayer>()
  /** Keyed by resolved address. */
  readonly preparedAudio = new Map<string, PreparedAudio>()
  recentPlayedVoiceId = ''
  playTokenCounter = 0

  seekSoundTransaction?: SeekSoundTransaction
  readonly soundTypeSuspensions = new Map<QEVSoundType, SoundTypeSuspension>()
  readonly performanceSoundScopes = new Set<object>()
  /** While the performance clock is paused: the generation of each playback that waits for it. */
  performanceSoundSuspension?: Map<SoundPlayer, number>

  masterVolume = 1
  readonly typeVolumes = new Map<QEVSoundType, number>()
  storyTypeVolumes = new Map<QEVSoundType, number>()
  authorAudioBaseGains: AuthorAudioBaseGains
  globallyMuted = false
  readonly previewSilenceHolds = new Set<PreviewSilenceHold>()
  announcedOutputLevel = 1

  constructor(environment: SoundEnvironment) {
    this.library = environment.library
    this.resolveAssetURL = environment.resolveAssetURL
    this.giveWayTo = environment.giveWayTo
    this.isSkipping = environment.isSkipping
    this.performanceClock = environment.performanceClock
    this.voiceBlips = environment.voiceBlips
    this.authorAudioBaseGains = environment.authorAudioBaseGains
  }

  /** False once the player was replaced or given up: its late events must then change nothing. */
  isCurrent(player: SoundPlayer): boolean {
    return this.players.get(player.formattedId) === player
  }

  playersOfType(type: QEVSoundType): SoundPlayer[] {
    return [...this.players.values()].filter((player) => player.type === type)
  }

  trackOf({ formattedId, type, id }: SoundPlayer): SoundTrack {
    return this.tracks.get(formattedId) ?? { type, id }
  }

  advancePlayStartToken(player: SoundPlayer): void {
    player.startToken = ++this.playTokenCounter
  }
}
