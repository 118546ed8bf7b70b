import { QEVSoundType } from '@engine/types/kinds'
import type { SoundSeekReplayMode } from '@engine/types/seek'
import { SeekRecording, type SeekSoundIntent } from './seek-recording'
import { FORMATTED_SOUND_ID } from './sound-id'
import type { SoundPlayer } from './sound-player'
import type { Sounds } from './sounds'

interface SeekSoundTransaction {
  readonly recording: SeekRecording
  /** "settling": committed, but some of the sounds it started have not begun. */
  phase: 'recording' | 'committing' | 'final-calls' | 'settling'
  /** The generation of each playback that the commit started and that has not begun to sound. */
  readonly materializingPlayers: Map<SoundPlayer, symbol>
}

/** Takes down what a seek asks for, and brings the sounds to the state of its target in one step. */
export class SeekSounds {
  private transaction?: SeekSoundTransaction

  constructor(private readonly sounds: Sounds) {}

  /** While a commit starts sounds: the volumes that hold at its target. */
  get volumesOfCommit(): ReadonlyMap<QEVSoundType, number> | undefined {
    return this.transaction?.phase === 'committing' ? this.transaction.recording.storyTypeVolumes : undefined
  }

  begin(replayMode: SoundSeekReplayMode = 'delta'): void {
    if (this.sounds.isDestroyed) return
    // A delta builds on what the last seek started, also while that is still loading.
    if (replayMode !== 'delta' || this.transaction?.phase !== 'settling') this.discard()
    this.transaction = {
      recording: new SeekRecording(replayMode, this.sounds.tracks, this.sounds.loudness.storyVolumes),
      phase: 'recording',
      materializingPlayers: new Map(),
    }
  }

  /** Returns false when no seek is being recorded: the caller then acts at once. */
  record(write: (recording: SeekRecording) => void): boolean {
    if (this.transaction?.phase !== 'recording') return false
    write(this.transaction.recording)
    return true
  }

  /** Sounds that the commit started but that have not begun do not come. */
  discard(): void {
    const seek = this.transaction
    this.transaction = undefined
    if (!seek || seek.phase === 'final-calls') return
    for (const [player, generation] of seek.materializingPlayers) {
      if (this.sounds.isCurrent(player) && player.generation === generation) this.sounds.stop(player.type, player.id)
    }
  }

  /** A start has ended, whichever way: the seek that waited for it need not call it off any more. */
  settle(player: SoundPlayer, generation: symbol): void {
    const seek = this.transaction
    if (seek?.phase !== 'settling' || seek.materializingPlayers.get(player) !== generation) return
    seek.materializingPlayers.delete(player)
    this.endWhenMaterialized(seek)
  }

  /** Starts come first, in the order the replay met them. What cannot be taken back comes last, in one step. */
  async complete(signal?: AbortSignal): Promise<void> {
    const seek = this.transaction
    if (seek?.phase !== 'recording') return
    seek.phase = 'committing'
    const isAlive = () => {
      if (signal?.aborted && this.transaction === seek) this.discard()
      return this.transaction === seek
    }

    for (const intent of seek.recording.intents.values()) {
      if (!isAlive()) return
      const { playbackAction, latestTrack } = intent
      const track = playbackAction === 'play' ? intent.playTrack : latestTrack
      if (track) this.sounds.loadTrack(track)
      if (playbackAction !== 'play' && playbackAction !== 'resume') continue
      await this.materialize(seek, intent)
      if (isAlive() && latestTrack && latestTrack !== track) this.sounds.loadTrack(latestTrack)
    }
    if (!isAlive()) return

    seek.phase = 'final-calls'
    try {
      this.applyVolumes(seek)
      this.applyPausesAndStops(seek.recording)
    } finally {
      seek.phase = 'settling'
    }
    for (const [player, generation] of seek.materializingPlayers) {
      if (player.hasBegun || !this.sounds.isCurrent(player) || player.generation !== generation)
        seek.materializingPlayers.delete(player)
    }
    this.endWhenMaterialized(seek)
  }

  private endWhenMaterialized(seek: SeekSoundTransaction): void {
    if (this.transaction === seek && seek.materializingPlayers.size === 0) this.transaction = undefined
  }

  private materialize(seek: SeekSoundTransaction, intent: SeekSoundIntent): Promise<void> {
    const { type, id, fadeDuration, skipIfSame, playbackAction } = intent
    const generationBefore = this.sounds.playerOf(type, id)?.generation
    const started =
      playbackAction === 'resume'
        ? this.sounds.resume(type, id)
        : this.sounds.play({ type, id, fadeDuration, skipIfSame })
    const player = this.sounds.playerOf(type, id)
    if (player && player.generation !== generationBefore) seek.materializingPlayers.set(player, player.generation)
    return started
  }

  private applyVolumes({ recording, materializingPlayers }: SeekSoundTransaction): void {
    const changedTypes = this.sounds.loudness.replaceStoryVolumes(recording.storyTypeVolumes)
    for (const [formattedId, player] of this.sounds.players) {
      // What the commit started has its volume already, and may be fading towards it.
      if (recording.intents.get(formattedId)?.playbackAction === 'play' || materializingPlayers.has(player)) continue
      if (recording.volumeTrackIds.has(formattedId) || changedTypes.has(player.type)) player.output.applyStoryVolume()
    }
  }

  private applyPausesAndStops({ intents, replayMode }: SeekRecording): void {
    for (const intent of intents.values()) {
      if (intent.playbackAction === 'pause') this.landPaused(intent)
    }
    for (const { type, id, playbackAction } of intents.values()) {
      if (playbackAction === 'stop') this.sounds.stop(type, id)
    }
    if (replayMode === 'delta') return
    const { BGM } = QEVSoundType
    for (const id of this.sounds.engagedIdsOfType(BGM)) {
      if (!intents.has(FORMATTED_SOUND_ID(BGM, id))) this.sounds.stop(BGM, id)
    }
  }

  private landPaused({ type, id, playTrack, skipIfSame }: SeekSoundIntent): void {
    const player = this.sounds.playerOf(type, id)
    const uri = playTrack?.uri ?? ''
    // A stopped player does not count, even when the sound is paused: an earlier seek may have left another file there.
    const isSameFile = skipIfSame && player?.isEngaged && player.address === this.sounds.resolveAssetURL(uri)
    if (!playTrack || isSameFile) this.sounds.pause(type, id)
    else this.sounds.replacePaused(type, id, { uri, loop: playTrack.loop })
  }
}
