import { normalizeStageAnimationClipForPlayback } from '@engine/content/stage/clip-playback'
import type {
  StageAnimationClipsApi,
  StageAnimationPlayOptions,
  StageAnimationSampleOptions,
  StageAnimationSampleResult,
} from '@engine/types/animation'
import type { CameraState, CameraTarget } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { SceneData } from '@engine/types/scene'
import type { SpriteTarget, StageAnimationClip, StageAnimationPlayData } from '@engine/types/stage-clip'
import { registerPerformancePreviewAnimationSource } from '../../render/preview-animations'
import type { SpriteMover } from '../sprite-mover'
import type { CameraSuppression } from './camera-suppression'
import { type ClipClaim, claimOf } from './channels'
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
    const onStart = (starting: StageAnimationPlayer) => this.makeRoom(starting.claim, starting)
    const waitForScene = (waiting: StageAnimationPlayer) => this.waitForScene(undefined, waiting)
    const request = { ...options, data, startMs, onEnd, onStart, waitForScene }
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

  releaseScene(successorId?: string): SceneData[] {
    return [...this.players].flatMap((player) => player.leaveScene(new Set([successorId])))
  }

  waitForScene(sceneId?: string, newer?: StageAnimationPlayer): Promise<unknown> | undefined {
    const older = [...this.players].filter((player) => player !== newer)
    const arrivals = older.flatMap((player) => player.waitForScene(sceneId) ?? [])
    return arrivals.length > 0 ? Promise.all(arrivals) : undefined
  }

  moversOf(target: SpriteTarget): SpriteMover[] {
    return [...this.players].flatMap((player) => player.moverOf(target) ?? [])
  }

  getArrivingCamera(camera: CameraState): CameraState {
    let led = camera
    for (const player of this.players) led = player.getArrivingCamera(led)
    return led
  }

  getArrivingCameraTargets(targets: readonly CameraTarget[]): readonly CameraTarget[] {
    let led = targets
    for (const player of this.players) led = player.getArrivingCameraTargets(led)
    return led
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

  /** One clip plays only once at a time. Others go on with what the newer one leaves alone. */
  private makeRoom(claim: ClipClaim, newer?: StageAnimationPlayer): void {
    for (const player of this.playersOf()) {
      if (player === newer) continue
      if (player.claim.id !== claim.id) {
        const passedOver = player.yieldTo(claim)
        newer?.passOver(passedOver)
      } else if (newer) player.cancel()
      else player.complete()
    }
  }

  /** A copy, since a player leaves the set as it ends. Without an id, every player. */
  private playersOf(clipId?: string): StageAnimationPlayer[] {
    return [...this.players].filter(({ claim }) => clipId === undefined || claim.id === clipId)
  }
}
