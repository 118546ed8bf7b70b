import { FrameAnimation } from '@engine/application/render/frame-animation'
import { createDeferred } from '@engine/base/deferred'
import { attempt } from '@engine/base/errors'
import { Mover } from '@engine/base/mover'
import { clamp, finiteOr, positiveOr } from '@engine/base/numbers'
import { normalizeStageAnimationClipForPlayback } from '@engine/content/stage/clip-playback'
import type { StageAnimationPlayOptions } from '@engine/types/animation'
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type { PreviewAnimationHandle } from '@engine/types/render'
import type { StageAnimationClip, StageAnimationPlayData } from '@engine/types/stage-clip'
import { normalizeLoop } from '../recorded-animations'
import { type ClipClaim, claimOf, claimsConflict } from './channels'
import type { ClipPreviews } from './clip-previews'
import { TimedEvents } from './cues/timed-events'
import { ClipFrames } from './frames/clip-frames'
import { log } from './log'
import { prepareStageAnimationCharacters } from './prepare-characters'

interface PlayRequest extends StageAnimationPlayOptions {
  data: StageAnimationPlayData
  startMs: number
  /** Called once, as soon as the player stops counting as running. */
  onEnd(player: StageAnimationPlayer): void
  /** Called before the clip takes its start values. */
  onStart(player: StageAnimationPlayer): void
}

/** Plays one clip once: it waits for earlier samples, prepares the characters, then steps on the animation clock. */
export class StageAnimationPlayer {
  readonly claim: ClipClaim
  private readonly clip: StageAnimationClip
  private readonly startMs: number
  private readonly events: TimedEvents
  private readonly rate: number
  /** It is made when the clip is called, which decides between two clips, and not when its portraits have come. */
  private readonly mover = new Mover()
  private readonly begun = createDeferred()
  private readonly ended = createDeferred()
  private isRunning = true
  private completionRequested = false
  private frames?: ClipFrames
  private animation?: FrameAnimation
  private readonly totalMs: number
  private playedMs = 0
  private stopWatchingSprites: (() => void)[] = []

  constructor(
    private readonly engine: QEVEngine,
    private readonly previews: ClipPreviews,
    private readonly request: PlayRequest,
  ) {
    const { id } = request.data
    const { scene } = engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot()
    this.clip = normalizeStageAnimationClipForPlayback(request.data.clip)
    this.startMs = clamp(finiteOr(request.startMs, 0), 0, this.clip.duration)
    this.totalMs = this.clip.duration * (normalizeLoop(request.data.loop) + 1)
    this.rate = positiveOr(request.data.playbackRate, 1)
    this.claim = claimOf(id, this.clip, scene)
    this.events = new TimedEvents(engine, {
      clipId: id,
      clip: this.clip,
      startMs: this.startMs,
      isStartPrepared: request.startStatePrepared === true,
      mover: this.mover,
    })
  }

  /** Absent until the playback has started. */
  get preview(): PreviewAnimationHandle | undefined {
    return this.animation
  }

  get ownMusic(): readonly string[] {
    return this.events.sounds.ownMusicOf(this.clip)
  }

  /** Resolves however the player ends. With nothing to wait for, the playback has started when this returns. */
  play(pendingSamples: Promise<void> | null): Promise<void> {
    this.prepareAndStart(pendingSamples).catch((error: unknown) => this.fail(error))
    return this.ended.promise
  }

  /** Jumps to the last frame; later events never fire. A player that is still preparing does so when it starts. */
  complete(): void {
    this.completionRequested = true
    const { frames } = this
    if (!frames || !this.isRunning) return
    attempt(
      () => frames.apply(this.clip.duration),
      (error) => this.fail(error),
    )
    this.cancel()
  }

  /**
   * Passes the rest of its time at once and unheard. Scenes that come on the way are on stage before it goes on, so that
   * it can move them. An endless clip plays on.
   */
  async playOut(): Promise<void> {
    if (!Number.isFinite(this.totalMs)) return
    await Promise.race([this.begun.promise, this.ended.promise])
    const scenes = this.engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    this.events.hush()
    const lastCycleMs = this.totalMs - this.clip.duration
    for (const timeMs of [...this.events.sceneTimes, this.clip.duration]) {
      if (lastCycleMs + timeMs < this.playedMs) continue
      this.animation?.seek((lastCycleMs + timeMs - this.startMs) / this.rate)
      await scenes.settleSceneTransitions()
    }
  }

  /** Leaves the values as the last frame wrote them, and takes the clip's sounds, particles and shakes away. */
  cancel(): void {
    if (!this.isRunning) return
    this.unregister()
    const hasStarted = this.frames !== undefined
    this.guard('停止 RAF', () => this.animation?.cancel())
    this.events.dropAwaitedStops()
    this.guard('清理音频', () => this.events.sounds.clear())
    if (hasStarted) this.guard('恢复取消态', () => this.events.particles.clear(this.clip))
    this.guard('清理资源', () => this.frames?.restoreShakes())
    this.guard('释放等待者', () => this.ended.resolve())
  }

  /** Goes on with what a newer clip leaves alone. One without an end would do so for ever. */
  makeRoomFor(claim: ClipClaim): void {
    if (!Number.isFinite(this.totalMs) && claimsConflict(this.claim, claim)) this.cancel()
  }

  /** Stops the clip's sounds and lets it play on. */
  silence(): void {
    this.events.sounds.clear()
  }

  private async prepareAndStart(pendingSamples: Promise<void> | null): Promise<void> {
    if (pendingSamples) await pendingSamples
    const layers = movesOnlyLayers(this.clip)
      ? this.engine.getSubSystem(QEVEngineSubSystem.SceneSystem).waitForSceneLayers()
      : undefined
    if (layers) await layers
    const prepared = prepareStageAnimationCharacters(this.engine, this.clip, () => this.isRunning)
    if (prepared) await prepared
    if (this.isRunning) this.start()
  }

  private start(): void {
    const { clip, startMs, engine } = this
    this.request.onStart(this)
    this.events.sounds.startUnderWay(clip, startMs)
    const frames = this.takeInitials()
    this.frames = frames
    frames.mover.isAnimating = true
    this.stopWatchingSprites = [QEVRenderLayers.Scene, QEVRenderLayers.NormalCharacter].map((layer) =>
      engine.getRenderLayer(layer).onSpritesChanged(() => frames.findSprites()),
    )
    if (this.request.reusePreviewInitials) frames.apply(startMs)
    if (this.completionRequested) this.complete()
    else this.animate(frames)
  }

  private takeInitials(): ClipFrames {
    const { clip, previews } = this
    const { id } = this.claim
    if (this.request.reusePreviewInitials) return previews.rewind(id, clip)
    return (
      (this.startMs > 0 ? previews.findInitials(id, clip) : undefined) ?? new ClipFrames(this.engine, clip, this.mover)
    )
  }

  private animate(frames: ClipFrames): void {
    const { duration } = this.clip
    this.animation = new FrameAnimation(this.engine.getPerformanceAnimationClock(), {
      step: (elapsedMs) => {
        const timeMs = Math.max(0, this.startMs + elapsedMs * this.rate)
        if (timeMs >= this.totalMs) {
          this.end(frames, this.totalMs)
          return true
        }
        const beginsRound = Math.floor(timeMs / duration) > Math.floor(this.playedMs / duration)
        // An endless clip would otherwise keep the page drawing.
        if (beginsRound && frames.hasNothingToMove()) return true
        this.playedMs = timeMs
        frames.apply(timeMs % duration)
        this.events.advanceTo(timeMs, { isEnd: false })
        return false
      },
      settle: () => this.complete(),
    })
    // An animation whose frame throws ends by itself, and the story may be waiting for this player.
    void this.animation.finished.then(() => this.cancel())
    this.begun.resolve()
  }

  private end(frames: ClipFrames, totalMs: number): void {
    // The events go first here: no later frame would mend what a scene cue's camera reset does to the last one.
    this.events.advanceTo(totalMs, { isEnd: true })
    frames.apply(this.clip.duration)
    frames.restoreShakes()
    this.unregister()
    this.ended.resolve()
  }

  private unregister(): void {
    this.isRunning = false
    if (this.frames) this.frames.mover.isAnimating = false
    for (const stop of this.stopWatchingSprites) stop()
    this.request.onEnd(this)
  }

  private fail(error: unknown): void {
    log.error(`动画 ${this.claim.id} 播放失败，已结束该动画`, error)
    this.cancel()
  }

  private guard(stepName: string, step: () => void): void {
    attempt(step, (error) => log.warn(`取消播放器 ${this.claim.id} 时${stepName}失败（忽略）`, error))
  }
}

/** Without layers to move, which may still be on their way, there would be nothing to see of it. */
function movesOnlyLayers({ tracks, events }: StageAnimationClip): boolean {
  return [...tracks, ...events].every((item) => 'target' in item && item.target.kind === 'sceneLayer')
}
