import { registerPerformancePreviewAnimationSource } from '@engine/application/render/preview-animations'
import { normalizeStageAnimationClipForPlayback } from '@engine/content/stage/clip-playback'
import type {
  StageAnimationClipsApi,
  StageAnimationPlayOptions,
  StageAnimationSampleOptions,
  StageAnimationSampleResult,
} from '@engine/types/animation'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'
import type { StageAnimationClip, StageAnimationPlayData } from '@engine/types/stage-clip'
import { type ClipClaim, claimOf } from './channels'
import { StageAnimationPlayer } from './clip-player'
import { ClipPreviews } from './clip-previews'

/** Plays and samples stage animation clips, and decides which of them may run side by side. */
export class StageClips implements StageAnimationClipsApi {
  private readonly players = new Set<StageAnimationPlayer>()
  /** The ids of the music that stays loaded after its clip. */
  private keptMusic: readonly string[] = []
  private readonly previews: ClipPreviews
  private readonly previewSource = { listPreviewAnimations: () => [...this.players].map(({ preview }) => preview) }

  constructor(private readonly engine: QEVEngine) {
    this.previews = new ClipPreviews(engine)
  }

  playStageAnimation(
    data: StageAnimationPlayData,
    startMs = 0,
    options: StageAnimationPlayOptions = {},
  ): Promise<void> {
    const { engine, previews, players } = this
    if ((options.preparedPreviewRevision ?? previews.revision) !== previews.revision) return Promise.resolve()
    const pendingSamples = previews.invalidate()
    const onEnd = (ended: StageAnimationPlayer) => {
      players.delete(ended)
      this.keepMusic(ended.ownMusic)
    }
    const onStart = (starting: StageAnimationPlayer) => this.makeRoom(starting.claim, starting)
    const request = { ...options, data, startMs, onEnd, onStart }
    const player = new StageAnimationPlayer(engine, previews, request)
    players.add(player)
    registerPerformancePreviewAnimationSource(engine.getPerformanceAnimationClock(), this.previewSource)
    return player.play(pendingSamples)
  }

  finishStageAnimationFrame(clipId: string): void {
    for (const player of this.playersOf(clipId)) player.complete()
  }

  cancelStageAnimationPlayback(clipId: string): void {
    void this.previews.invalidate()
    this.previews.clearCues(clipId)
    for (const player of this.playersOf(clipId)) player.cancel()
  }

  cancelStageAnimation(): void {
    for (const player of this.playersOf()) player.cancel()
  }

  async sampleStageAnimation(
    clipId: string,
    clip: StageAnimationClip,
    timeMs: number,
    { isCurrent = () => true, isPartOfStory = false }: StageAnimationSampleOptions = {},
  ): Promise<StageAnimationSampleResult> {
    if (!isCurrent()) return { revision: this.previews.revision, applied: false }
    const playedClip = normalizeStageAnimationClipForPlayback(clip)
    const { scene } = this.engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot()
    if (isPartOfStory) this.makeRoom(claimOf(clipId, playedClip, scene))
    else this.cancelStageAnimation()
    return this.previews.sample({ clipId, clip: playedClip, timeMs, isCurrent })
  }

  resetStageAnimationPreview(clipId?: string): void {
    void this.previews.invalidate()
    this.previews.clearCues(clipId)
    this.previews.forgetInitials(clipId)
    for (const player of this.playersOf(clipId)) player.silence()
  }

  invalidateStageAnimationPreviewSamples(): Promise<void> | null {
    return this.previews.invalidate()
  }

  invalidateStageAnimationPreviewForExternalCameraAuthor(): void {
    void this.previews.invalidate()
    this.previews.forgetInitials()
  }

  /** The clips jump to their ends one after another, with the scenes that they still have to show. */
  async playOut(): Promise<void> {
    const players = this.playersOf()
    // Some clips and sprite animations may be waiting for these before they begin.
    await this.engine.getSubSystem(QEVEngineSubSystem.SceneSystem).settleSceneTransitions()
    for (const player of players) await player.playOut()
  }

  /** Nobody but its clip can play this music. Only the latest stays loaded, since a clip often plays again. */
  private keepMusic(ids: readonly string[]): void {
    if (ids.length === 0) return
    const sounds = this.engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
    for (const id of this.keptMusic) if (!ids.includes(id)) sounds.unloadOnceStopped(QEVSoundType.BGM, id)
    this.keptMusic = ids
  }

  /** One clip plays only once at a time. Others go on with what the newer one leaves alone. */
  private makeRoom(claim: ClipClaim, newer?: StageAnimationPlayer): void {
    for (const player of this.playersOf()) {
      // Those after it were called later, even if their portraits have come sooner.
      if (player === newer) return
      if (player.claim.id !== claim.id) player.makeRoomFor(claim)
      else if (newer) player.cancel()
      else player.complete()
    }
  }

  /** A copy, since a player leaves the set as it ends. Without an id, every player. */
  private playersOf(clipId?: string): StageAnimationPlayer[] {
    return [...this.players].filter(({ claim }) => clipId === undefined || claim.id === clipId)
  }
}
