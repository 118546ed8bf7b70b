import { normalizeStageAnimationClipForPlayback } from '@engine/content/stage/clip-playback'
import type {
  StageAnimationClipsApi,
  StageAnimationPlayOptions,
  StageAnimationSampleResult,
} from '@engine/types/animation'
import type { QEVEngine } from '@engine/types/engine'
import type { StageAnimationClip, StageAnimationPlayData } from '@engine/types/stage-clip'
import { registerPerformancePreviewAnimationSource } from '../../render/preview-animations'
import type { CameraSuppression } from './camera-suppression'
import { claimsConflict } from './channels'
import { StageAnimationPlayer } from './clip-player'
import { ClipPreviews } from './clip-previews'

/** Plays and samples stage animation clips, and decides which of them may run side by side. */
export class StageClips implements StageAnimationClipsApi {
  private readonly players = new Set<StageAnimationPlayer>()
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
    const onEnd = (ended: StageAnimationPlayer) => void players.delete(ended)
    const player = new StageAnimationPlayer(engine, previews, { ...options, data, startMs, onEnd })
    for (const other of [...players]) {
      if (claimsConflict(player.claim, other.claim)) other.cancel()
    }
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
    { isCurrent = () => true }: { isCurrent?: () => boolean } = {},
  ): Promise<StageAnimationSampleResult> {
    if (!isCurrent()) return { revision: this.previews.revision, applied: false }
    this.cancelStageAnimation()
    return this.previews.sample({ clipId, clip: normalizeStageAnimationClipForPlayback(clip), timeMs, isCurrent })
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

  suppressStageAnimationCameraForExternalPatch(fields: ReadonlySet<string>): void {
    this.yieldCamera((suppression) => suppression.yieldToPatch(fields))
  }

  suppressStageAnimationCameraForReset(): void {
    this.yieldCamera((suppression) => suppression.yieldToReset())
  }

  suppressStageAnimationCameraForPortraitFocus(): void {
    this.yieldCamera((suppression) => suppression.yieldToPortraitFocus())
  }

  suppressStageAnimationCameraForShake(): void {
    this.yieldCamera((suppression) => suppression.yieldToShake())
  }

  private yieldCamera(suppress: (suppression: CameraSuppression) => void): void {
    this.invalidateStageAnimationPreviewForExternalCameraAuthor()
    for (const player of this.players) suppress(player.suppression)
  }

  /** A copy, since a player leaves the set as it ends. Without an id, every player. */
  private playersOf(clipId?: string): StageAnimationPlayer[] {
    return [...this.players].filter(({ claim }) => clipId === undefined || claim.id === clipId)
  }
}
