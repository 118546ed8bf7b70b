import type { Point } from '../base/coordinates'
import type { OPAnimateEasingType } from './easing'
import type { SubSystem } from './engine'
import type { QEVObjectType, QEVSpriteFilterType } from './kinds'
import type { SpriteFilterOptions, StageSprite } from './sprite'
import type { StageAnimationClip, StageAnimationPlayData } from './stage-clip'

/** Lengths are pixels or one value of a coordinate string; the anchor is set at once, not animated. */
export interface AnimatedProperties {
  x?: number | string
  y?: number | string
  width?: number | string
  height?: number | string
  alpha?: number
  scaleX?: number
  scaleY?: number
  rotation?: number
  anchor?: Point | string
}

export interface AnimationFrame {
  duration?: number
  easing?: OPAnimateEasingType
  properties: AnimatedProperties
}

/** One transition (`to`) or a timeline (`frames`); `to` wins when both are given. */
export interface SpriteAnimationData {
  to?: AnimationFrame
  frames?: readonly AnimationFrame[]
}

export interface SpriteAnimationOptions {
  /** Extra repetitions; infinity repeats for ever and is never waited for. */
  loop?: number
  waitForComplete?: boolean
  /** Begins without time passing, and jumps to its end at `endHeldMotions`. */
  isHeld?: boolean
  /** Replaces the named easing for everything but alpha. */
  easingFunction?: (progress: number) => number
}

export interface FilterAnimationData {
  filter_type: QEVSpriteFilterType
  to: SpriteFilterOptions
  duration?: number
  loop?: number
}

export interface StageAnimationPlayOptions {
  preparedPreviewRevision?: number
  reusePreviewInitials?: boolean
  startStatePrepared?: boolean
}

export interface StageAnimationSampleOptions {
  isCurrent?: () => boolean
  /** The sample belongs to the story: playing clips make room for it as for a clip that plays. Else they are cancelled. */
  isPartOfStory?: boolean
}

export interface StageAnimationSampleResult {
  revision: number
  applied: boolean
}

export interface StageAnimationClipsApi {
  /** Resolves when the clip finishes or is cancelled. */
  playStageAnimation(data: StageAnimationPlayData, startMs?: number, options?: StageAnimationPlayOptions): Promise<void>
  finishStageAnimationFrame(clipId: string): void
  cancelStageAnimationPlayback(clipId: string): void
  cancelStageAnimation(): void

  sampleStageAnimation(
    clipId: string,
    clip: StageAnimationClip,
    timeMs: number,
    options?: StageAnimationSampleOptions,
  ): Promise<StageAnimationSampleResult>
  resetStageAnimationPreview(clipId?: string): void
  /** Returns a promise for the samples still under way, or null when there are none. */
  invalidateStageAnimationPreviewSamples(): Promise<void> | null
  /** For whoever is about to write the camera: later samples start from what it will be then. */
  invalidateStageAnimationPreviewForExternalCameraAuthor(): void
}

export interface AnimationSystemApi extends SubSystem, StageAnimationClipsApi {
  animate(
    spriteId: string,
    data: SpriteAnimationData,
    options: SpriteAnimationOptions | undefined,
    objectType: QEVObjectType,
    sceneId?: string,
    recordIdSuffix?: string,
  ): Promise<void>
  /**
   * Everything that plays jumps to its end, together with the scenes that are on their way and those that clips still have
   * to show. Only what is endless goes on. For whoever is about to replay operations on the stage as it is.
   */
  settleAnimations(): Promise<void>
  /** Motions of a replay or of skip mode that count as running. */
  readonly hasHeldMotions: boolean
  endHeldMotions(): void
  /** The sprite's animation without a suffix jumps to its end, unless it is endless. */
  finishAnimation(spriteId: string, objectType: QEVObjectType, sceneId?: string): void
  simpleTransitionAnimate(
    recordId: string,
    sprite: StageSprite,
    data: SpriteAnimationData,
    options?: SpriteAnimationOptions,
    preserveFlip?: boolean,
  ): Promise<void>
  /** Resolves once the animation has started. */
  simpleAnimateFilter(
    spriteId: string,
    data: FilterAnimationData,
    objectType: QEVObjectType,
    sceneId?: string,
  ): Promise<void>
  /** Stops what runs under the id where it stands. */
  removeRecordedAnimation(recordId: string): void
  cancelAllRecorded(): void
}
