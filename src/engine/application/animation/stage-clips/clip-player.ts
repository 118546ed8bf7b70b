import { createDeferred } from '@engine/base/deferred'
import { attempt } from '@engine/base/errors'
import { clamp, finiteOr, positiveOr } from '@engine/base/numbers'
import { copyCameraField, DEFAULT_CAMERA, definedCameraFields } from '@engine/content/stage/camera'
import { normalizeStageAnimationClipForPlayback } from '@engine/content/stage/clip-playback'
import type { StageAnimationPlayOptions } from '@engine/types/animation'
import type { CameraState, CameraTarget } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type { PreviewAnimationHandle } from '@engine/types/render'
import type { SceneData } from '@engine/types/scene'
import type { SpriteTarget, StageAnimationClip, StageAnimationPlayData } from '@engine/types/stage-clip'
import { FrameAnimation } from '../../render/frame-animation'
import { normalizeLoop } from '../recorded-animations'
import type { SpriteMover } from '../sprite-mover'
import { CameraSuppression } from './camera-suppression'
import { type ClipClaim, changesObjectLenses, claimOf, claimsConflict, SCENE_CHANNEL } from './channels'
import type { ClipPreviews } from './clip-previews'
import { resettableCameraFields } from './cues/scene-cue'
import { TimedEvents } from './cues/timed-events'
import { ClipFrames } from './frames/clip-frames'
import { log } from './log'
import { prepareStageAnimationCharacters } from './prepare-characters'

const SHORTEST_MOMENT_MS = 0.001

interface PlayRequest extends StageAnimationPlayOptions {
  data: StageAnimationPlayData
  startMs: number
  /** Called once, as soon as the player stops counting as running. */
  onEnd(player: StageAnimationPlayer): void
  /** Called before the clip takes its start values. */
  onStart(player: StageAnimationPlayer): void
  /** Resolves when the clips before this one have shown their scenes. Returns undefined when they have. */
  waitForScene(player: StageAnimationPlayer): Promise<unknown> | undefined
}

/** Plays one clip once: it waits for earlier samples, prepares the characters, then steps on the animation clock. */
export class StageAnimationPlayer {
  readonly claim: ClipClaim
  readonly suppression: CameraSuppression
  private readonly clip: StageAnimationClip
  private readonly startMs: number
  private readonly events: TimedEvents
  private readonly rate: number
  private readonly begun = createDeferred()
  private readonly ended = createDeferred()
  private isRunning = true
  private completionRequested = false
  /** Present once the clip has left the scene: those whose layers it may still move. */
  private otherScenes?: ReadonlySet<string | undefined>
  private frames?: ClipFrames
  private animation?: FrameAnimation
  private totalMs: number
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
    this.suppression = new CameraSuppression(this.claim)
    this.events = new TimedEvents(engine, {
      clipId: id,
      clip: this.clip,
      startMs: this.startMs,
      isStartPrepared: request.startStatePrepared === true,
      suppressed: this.suppression,
      onSceneUnseen: (sceneId) => this.frames?.passSceneUnseen(sceneId),
    })
  }

  /** Absent until the playback has started. */
  get preview(): PreviewAnimationHandle | undefined {
    return this.animation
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
      () => frames.apply(this.clip.duration, this.suppression),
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

  /** The part of the clip that moves the sprite, if it has begun and has one. */
  moverOf(target: SpriteTarget): SpriteMover | undefined {
    return this.frames?.moverOf(target)
  }

  /** Resolves when the scene, or any, that the clip is about to show has come; undefined for none, or without an end. */
  waitForScene(sceneId: string | undefined): Promise<void> | undefined {
    return Number.isFinite(this.totalMs) && this.events.willShowScene(sceneId) ? this.ended.promise : undefined
  }

  /**
   * Leaves to a newer clip what both write. The rest still reaches its end, where a load puts it. A clip without an end
   * gets one, as nothing else would ever end it. Returns the scenes that it leaves to the newer clip.
   */
  yieldTo(claim: ClipClaim): SceneData[] {
    const { duration } = this.clip
    if (!Number.isFinite(this.totalMs) && claimsConflict(this.claim, claim)) {
      this.totalMs = Math.max(1, Math.ceil(this.playedMs / duration)) * duration
    }
    const passedOver = claim.channels.has(SCENE_CHANNEL) ? this.leaveScene(claim.sceneIds) : []
    this.events.giveUp(claim.channels)
    this.frames?.giveUpLenses(claim.channels)
    if (changesObjectLenses(claim)) this.resetLensesEarly()
    this.suppression.yieldToClip(claim)
    return passedOver
  }

  /** A camera reset still to come would take the lenses of the newer clip with it. */
  private resetLensesEarly(): void {
    if (!this.events.willResetCamera() || this.suppression.sparesObjectLenses) return
    this.engine.getSubSystem(QEVEngineSubSystem.StageDirector).clearScopedCameraEffects()
    this.suppression.passLensReset()
  }

  /** What follows changes the scene. Returns those that the clip would still have shown. */
  leaveScene(successorIds: ReadonlySet<string | undefined>): SceneData[] {
    this.otherScenes = new Set(this.events.comingSceneIds.filter((sceneId) => !successorIds.has(sceneId)))
    this.frames?.leaveScene(this.otherScenes)
    return this.events.giveUpScenes()
  }

  /** For scenes that an earlier clip has left to this one: they come if the scene of this one has no picture. */
  passOver(scenes: readonly SceneData[]): void {
    this.events.passOver(scenes)
  }

  /** What becomes of this camera by the time the clip is over. Until it begins, the clip binds its own characters. */
  getArrivingCamera(camera: CameraState): CameraState {
    const { frames, suppression } = this
    if (!frames) return camera
    const led = { ...camera }
    if (this.events.willResetCamera()) {
      for (const field of resettableCameraFields(suppression)) copyCameraField(DEFAULT_CAMERA, led, field)
    }
    const end = frames.getCameraAtEnd(suppression)
    for (const field of definedCameraFields(end)) copyCameraField(end, led, field)
    return led
  }

  getArrivingCameraTargets(targets: readonly CameraTarget[]): readonly CameraTarget[] {
    const { frames, suppression } = this
    if (!frames || suppression.has('targets')) return targets
    const isReset = !suppression.has('reset') && this.events.willResetCamera()
    return frames.getCameraAtEnd(suppression).targets ?? (isReset ? DEFAULT_CAMERA.targets : targets)
  }

  /** Stops the clip's sounds and lets it play on. */
  silence(): void {
    this.events.sounds.clear()
  }

  private async prepareAndStart(pendingSamples: Promise<void> | null): Promise<void> {
    if (pendingSamples) await pendingSamples
    const layers = movesScene(this.clip) ? this.arrivalOfLayers() : undefined
    if (layers) await layers
    if (!this.isRunning) return
    const prepared = prepareStageAnimationCharacters(this.engine, this.clip, () => this.isRunning)
    if (prepared) await prepared
    if (!this.isRunning) return
    this.start()
    this.request.onBegin?.()
  }

  /** Resolves when the layers that the clip moves are on stage; those of a scene shown anew would leave under it. */
  private arrivalOfLayers(): Promise<unknown> | undefined {
    const scenes = this.engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    return this.request.waitForScene(this)?.then(() => scenes.waitForSceneLayers()) ?? scenes.waitForSceneLayers()
  }

  private start(): void {
    const { clip, startMs, engine } = this
    const { camera } = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
    const arriving = animations.getArrivingCamera(camera.getArrivingCamera())
    this.request.onStart(this)
    this.events.sounds.startUnderWay(clip, startMs)
    const frames = this.takeInitials(arriving)
    if (this.otherScenes) frames.leaveScene(this.otherScenes)
    if (startMs === 0) frames.passCameraScopes(this.suppression)
    this.frames = frames
    this.stopWatchingSprites = [QEVRenderLayers.Scene, QEVRenderLayers.NormalCharacter].map((layer) =>
      engine.getRenderLayer(layer).onSpritesChanged(() => frames.findSprites()),
    )
    if (this.request.reusePreviewInitials) frames.apply(startMs, this.suppression)
    if (this.completionRequested) this.complete()
    else this.animate(frames)
  }

  private takeInitials(arriving: CameraState): ClipFrames {
    const { clip, previews } = this
    const { id } = this.claim
    if (this.request.reusePreviewInitials) return previews.rewind(id, clip)
    return (
      (this.startMs > 0 ? previews.findInitials(id, clip) : undefined) ?? new ClipFrames(this.engine, clip, arriving)
    )
  }

  private animate(frames: ClipFrames): void {
    const { duration } = this.clip
    this.animation = new FrameAnimation(this.engine.getPerformanceAnimationClock(), {
      step: (elapsedMs) => {
        const timeMs = Math.max(0, this.startMs + elapsedMs * this.rate)
        if (timeMs >= this.totalMs) {
          if (this.awaitsLayers(frames)) return false
          this.end(frames, this.totalMs)
          return true
        }
        this.playedMs = timeMs
        frames.apply(timeMs % duration, this.suppression)
        this.events.advanceTo(timeMs, { isEnd: false })
        return false
      },
      settle: () => this.complete(),
    })
    // An animation whose frame throws ends by itself, and the story may be waiting for this player.
    void this.animation.finished.then(() => this.cancel())
    this.begun.resolve()
  }

  /** Holds the last frame while a scene that the clip has brought has yet to show the layers that it moves. */
  private awaitsLayers(frames: ClipFrames): boolean {
    if (!movesScene(this.clip) || this.otherScenes) return false
    // This frame may have jumped over the scene change. What happens at the very end comes after the wait.
    this.playedMs = this.totalMs - SHORTEST_MOMENT_MS
    this.events.advanceTo(this.playedMs, { isEnd: false })
    if (!this.engine.getSubSystem(QEVEngineSubSystem.SceneSystem).waitForSceneLayers()) return false
    frames.apply(this.clip.duration, this.suppression)
    return true
  }

  private end(frames: ClipFrames, totalMs: number): void {
    // The events go first here: no later frame would mend what a scene cue's camera reset does to the last one.
    this.events.advanceTo(totalMs, { isEnd: true })
    frames.apply(this.clip.duration, this.suppression)
    frames.restoreShakes()
    this.unregister()
    this.ended.resolve()
  }

  private unregister(): void {
    this.isRunning = false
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

/** Whether the clip ends differently with another scene on stage. */
function movesScene({ tracks, events }: StageAnimationClip): boolean {
  return [...tracks, ...events].some((item) => 'target' in item && /^scene/.test(item.target.kind))
}
