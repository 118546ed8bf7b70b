import { getOrCreate } from '@engine/base/maps'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundSeekReplayMode } from '@engine/types/seek'
import type { SoundTrack, StoryVolumeChange } from '@engine/types/sound'
import { normalizeVolume } from './loudness'
import { FORMATTED_SOUND_ID } from './sound-id'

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

/** What the replay of a seek asks of each sound, in the order in which it met them. */
export class SeekRecording {
  readonly intents = new Map<string, SeekSoundIntent>()
  readonly storyTypeVolumes: Map<QEVSoundType, number>
  readonly volumeTrackIds = new Set<string>()

  constructor(
    readonly replayMode: SoundSeekReplayMode,
    /** What is registered already, on which a delta builds. */
    private readonly tracks: ReadonlyMap<string, SoundTrack>,
    storyVolumes: ReadonlyMap<QEVSoundType, number>,
  ) {
    this.storyTypeVolumes = new Map(replayMode === 'delta' ? storyVolumes : [])
  }

  /** Only music and looping effects are heard at the target; the others are registered and no more. */
  play(track: SoundTrack, { fadeDuration, skipIfSame }: { fadeDuration?: number; skipIfSame?: boolean } = {}): void {
    const { type, id, loop } = track
    const intent = this.intentOf(type, id)
    intent.latestTrack = { ...track }
    if (type === QEVSoundType.BGM || (type === QEVSoundType.SE && loop === true)) {
      intent.playbackAction = 'play'
      intent.playTrack = intent.latestTrack
      intent.fadeDuration = fadeDuration
      intent.skipIfSame = skipIfSame
    } else if (intent.playTrack || this.registered(FORMATTED_SOUND_ID(type, id))?.loop) {
      // In play the one-shot takes the place of the loop that has its id.
      this.stop(type, id)
    }
  }

  setVolume({ scope, type, id, ...change }: StoryVolumeChange): void {
    const volume = normalizeVolume(change.volume)
    if (scope === 'type') {
      this.storyTypeVolumes.set(type, volume)
      return
    }
    const formattedId = FORMATTED_SOUND_ID(type, id)
    const base = this.intents.get(formattedId)?.latestTrack ?? this.registered(formattedId)
    if (!base) return
    const intent = this.intentOf(type, id)
    intent.latestTrack = { ...base, volume }
    intent.playTrack &&= { ...intent.playTrack, volume }
    this.volumeTrackIds.add(formattedId)
  }

  stop(type: QEVSoundType, id: string): void {
    const formattedId = FORMATTED_SOUND_ID(type, id)
    const latestTrack = this.intents.get(formattedId)?.latestTrack
    this.intents.set(formattedId, { type, id, playbackAction: 'stop', latestTrack })
  }

  control(type: QEVSoundType, id: string, action: 'pause' | 'resume'): void {
    const formattedId = FORMATTED_SOUND_ID(type, id)
    const before = this.intents.get(formattedId)
    if (before?.playbackAction === 'stop' || (this.replayMode === 'full-replay' && !before?.playTrack)) return
    const intent = this.intentOf(type, id)
    intent.latestTrack ??= this.tracks.get(formattedId)
    intent.playbackAction = action === 'resume' && intent.playTrack ? 'play' : action
  }

  /** Resumes what is paused, and starts what is stopped from its beginning. `wasStopped` tells of before the seek. */
  restart(type: QEVSoundType, id: string, { wasStopped }: { wasStopped: boolean }): void {
    const formattedId = FORMATTED_SOUND_ID(type, id)
    const before = this.intents.get(formattedId)
    const isStopped = before?.playbackAction === 'stop' || (wasStopped && !before?.playTrack)
    const track = before?.latestTrack ?? this.registered(formattedId)
    if (isStopped && track) this.play(track)
    else this.control(type, id, 'resume')
  }

  private intentOf(type: QEVSoundType, id: string): SeekSoundIntent {
    return getOrCreate(this.intents, FORMATTED_SOUND_ID(type, id), () => ({ type, id, playbackAction: 'unchanged' }))
  }

  private registered(formattedId: string): SoundTrack | undefined {
    return this.replayMode === 'delta' ? this.tracks.get(formattedId) : undefined
  }
}
