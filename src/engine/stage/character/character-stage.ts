import { FrameAnimation, type FrameClock } from '@engine/application/render/frame-animation'
import { registerPerformancePreviewAnimationSource } from '@engine/application/render/preview-animations'
import { applyCharacterPoseLayerOrder, childIndex } from '@engine/application/render/stage-order'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import { resolveEasing } from '@engine/content/easing'
import { withoutShake } from '@engine/content/stage/character-camera'
import { resolveStageMetrics, type StageMetrics } from '@engine/content/stage/design-scale'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { PortraitCameraState } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type { RenderLayerApi } from '@engine/types/render'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterBase, StageCharacter, StageDirectorApi, StageSnapshot } from '@engine/types/stage'
import type { CharacterPoseState } from './pose/pose-request'

interface CharacterAnimationSteps {
  durationMs: number
  easing?: string
  /** `progress` is eased, so it may leave 0..1 on the way. The last call has `isLast` and exactly 1. */
  write(progress: number, isLast: boolean): void
}

export type BindingCameras = Pick<StageSnapshot, 'camera' | 'portraitCamera'>

export interface CharacterOrder {
  /** From back to front. */
  drawn: string[]
  /** From the first to come on stage to the last. */
  entered: string[]
  /** Whether the last pass over the pose layers found any. */
  isPoseLayered: boolean
}

/** What the controller's collaborators share: its state, and their way to the rest of the engine. */
export class CharacterStage {
  /** A base that the next stage sync registers instead of computing one. */
  readonly pendingLayoutBases = new Map<string, CharacterBase>()
  readonly poseStates = new Map<string, CharacterPoseState>()
  /** The removals under way. */
  readonly exits = new WeakMap<StageSprite, Promise<void>>()
  /** Never forgotten, so that the late results of a removed character stay recognisable. */
  private readonly syncVersions = new Map<string, number>()
  private readonly animations = new Set<FrameAnimation>()
  private readonly previewSource = { listPreviewAnimations: () => [...this.animations] }
  private isPoseLayered = false
  private replayedStep?: { cameras: BindingCameras; signal: AbortSignal }

  constructor(
    readonly engine: QEVEngine,
    private readonly getArrivingPortraitCamera: () => PortraitCameraState,
  ) {}

  get layer(): RenderLayerApi {
    return this.engine.getRenderLayer(QEVRenderLayers.NormalCharacter)
  }

  get director(): StageDirectorApi {
    return this.engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  }

  get assets(): AssetsServerSystemApi {
    return this.engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  }

  get metrics(): StageMetrics {
    return resolveStageMetrics(this.engine.getConfig())
  }

  private get standingSprites(): StageSprite[] {
    return this.layer.getSpriteList().filter((sprite) => !sprite.isLeaving)
  }

  isInSeek(): boolean {
    return this.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isInSeek()
  }

  isInSkipMode(): boolean {
    return this.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isInSkipMode()
  }

  getSprite(id: string): StageSprite | undefined {
    return this.layer.getSprite(id)
  }

  getStandingSprite(id: string): StageSprite | undefined {
    const sprite = this.getSprite(id)
    return sprite && !sprite.isLeaving ? sprite : undefined
  }

  /** The cameras by which a character that stands on stage gets its base. */
  getBindingCameras(): BindingCameras {
    return (
      this.getReplayedCameras() ?? {
        camera: withoutShake(this.director.camera.getArrivingCamera()),
        portraitCamera: this.getArrivingPortraitCamera(),
      }
    )
  }

  /** Returns undefined outside the steps of a replay. */
  getReplayedCameras(): BindingCameras | undefined {
    return this.replayedStep?.signal.aborted === false ? this.replayedStep.cameras : undefined
  }

  /**
   * For a step of a replay: by the time it is repeated, later ones have moved the cameras on. A step may still load when
   * its replay has been given up, and the story then goes on under its own cameras.
   */
  async underCameras(cameras: BindingCameras, signal: AbortSignal, work: () => Promise<unknown>): Promise<void> {
    const step = { cameras, signal }
    this.replayedStep = step
    try {
      await work()
    } finally {
      if (this.replayedStep === step) this.replayedStep = undefined
    }
  }

  /** False once the sprite was removed or replaced, and with that disposed. */
  holds(sprite: StageSprite): boolean {
    return this.getSprite(sprite.id) === sprite
  }

  /** The character's entry in the stage snapshot. Only camera-bound characters have one. */
  findEntry(id: string): StageCharacter | undefined {
    return this.director.getSnapshot().characters.find((character) => character.id === id)
  }

  isCameraBound(id: string): boolean {
    return this.findEntry(id) !== undefined
  }

  /** Whoever was ever asked for: on stage, gone, or still on the way. */
  get requestedIds(): string[] {
    return [...this.syncVersions.keys()]
  }

  /** Outdates every request in flight for the character. Returns a check that this one is still the latest. */
  beginRequest(id: string): () => boolean {
    const version = (this.syncVersions.get(id) ?? 0) + 1
    this.syncVersions.set(id, version)
    return () => this.syncVersions.get(id) === version
  }

  outdateAllRequests(): void {
    for (const id of this.syncVersions.keys()) this.beginRequest(id)
  }

  /** One more pass runs after the last layered pose has gone, to restore the plain order. */
  refreshPoseLayerOrder(): void {
    const wasLayered = this.isPoseLayered
    this.isPoseLayered = applyCharacterPoseLayerOrder(this.standingSprites, wasLayered)
    // The pass knows nothing of depth, by which the projection sorts within a layer.
    if (wasLayered || this.isPoseLayered) this.director.renderNow()
  }

  getOrder(): CharacterOrder {
    const sprites = this.standingSprites
    const placeOf = ({ rawSprite }: StageSprite) => (rawSprite.parent ? childIndex(rawSprite.parent, rawSprite) : 0)
    return {
      entered: sprites.map(({ id }) => id),
      drawn: sprites.sort((a, b) => placeOf(a) - placeOf(b)).map(({ id }) => id),
      isPoseLayered: this.isPoseLayered,
    }
  }

  /** For the end of a seek, which has worked out the order that play would have reached. */
  restoreOrder({ drawn, isPoseLayered }: CharacterOrder): void {
    const container = this.layer.getOffscreenContainer()
    for (const sprite of drawn.flatMap((id) => this.getSprite(id) ?? [])) container?.addChild(sprite.rawSprite)
    this.isPoseLayered = isPoseLayered
  }

  /** Writes from the next frame on, stands still with the animation clock, and can be positioned by a preview. */
  animate({ durationMs, easing, write }: CharacterAnimationSteps, frames?: FrameClock): FrameAnimation {
    const clock = this.engine.getPerformanceAnimationClock()
    const ease = resolveEasing(easing)
    const animation = new FrameAnimation(frames ?? clock, {
      step(elapsedMs) {
        const isLast = elapsedMs >= durationMs
        write(isLast ? 1 : ease(elapsedMs / durationMs), isLast)
        return isLast
      },
      settle: () => write(1, true),
    })
    registerPerformancePreviewAnimationSource(clock, this.previewSource)
    this.animations.add(animation)
    void animation.finished.then(() => this.animations.delete(animation))
    return animation
  }

  /** A movement of one sprite: it stops when that leaves the stage, and jumps to its end under reduced motion. */
  animateSprite(sprite: StageSprite, { write, ...timing }: CharacterAnimationSteps): FrameAnimation {
    const animation = this.animate({
      ...timing,
      write: (progress, isLast) => {
        if (!this.holds(sprite)) animation.cancel()
        else if (!isLast && prefersReducedMotion()) animation.settle()
        else write(progress, isLast)
      },
    })
    return animation
  }
}
