import { QEVEngineSystem } from '@engine/application/engine-system'
import { readLooseNumber } from '@engine/content/read'
import type {
  AnimationSystemApi,
  FilterAnimationData,
  SpriteAnimationData,
  SpriteAnimationOptions,
  StageAnimationClipsApi,
} from '@engine/types/animation'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType, QEVSpriteFilterType, SpecialIDPrefixes } from '@engine/types/kinds'
import type { StageSprite } from '@engine/types/sprite'
import { AnimationTarget, findAnimationTarget } from './animation-target'
import { type Motion, normalizeLoop, RecordedAnimations } from './recorded-animations'
import { createTimelineMotion, createTransitionMotion } from './sprite-motion'
import { stageClipCode } from './stage-clip-code'
import type { StageClips } from './stage-clips/stage-clips'

/** Animates the properties and filters of stage sprites, and passes everything about stage animation clips on. */
export class QEVAnimationSystem extends QEVEngineSystem implements AnimationSystemApi {
  private readonly recorded = new RecordedAnimations(this.application)
  /** Made for the first clip. Before that there is none to end, silence or forget. */
  private clips: StageClips | undefined
  private heldMotions: (() => void)[] = []

  playStageAnimation: StageAnimationClipsApi['playStageAnimation'] = (...call) =>
    this.withClips((clips) => clips.playStageAnimation(...call))
  sampleStageAnimation: StageAnimationClipsApi['sampleStageAnimation'] = (...call) =>
    this.withClips((clips) => clips.sampleStageAnimation(...call))
  finishStageAnimationFrame = (clipId: string) => this.clips?.finishStageAnimationFrame(clipId)
  cancelStageAnimationPlayback = (clipId: string) => this.clips?.cancelStageAnimationPlayback(clipId)
  cancelStageAnimation = () => this.clips?.cancelStageAnimation()
  resetStageAnimationPreview = (clipId?: string) => this.clips?.resetStageAnimationPreview(clipId)
  invalidateStageAnimationPreviewSamples = () => this.clips?.invalidateStageAnimationPreviewSamples() ?? null
  invalidateStageAnimationPreviewForExternalCameraAuthor = () =>
    this.clips?.invalidateStageAnimationPreviewForExternalCameraAuthor()

  override destroy(): void {
    this.cancelAllRecorded()
  }

  /** Takes over what it changes, from where that stands. */
  async animate(
    id: string,
    data: SpriteAnimationData,
    options: SpriteAnimationOptions | undefined = {},
    objectType: QEVObjectType,
    sceneId?: string,
    recordIdSuffix = '',
  ): Promise<void> {
    const { spriteId, target } = findAnimationTarget(this.application, id, objectType, sceneId)
    if (!target) throw new Error(`[Animation] Sprite ${spriteId} not found`)

    const recordId = SpecialIDPrefixes.NormalAnimation + spriteId + recordIdSuffix
    const isSceneLayer = objectType === QEVObjectType.SceneLayer
    const context = { target, options, screen: this.application.getConfig(), preserveFlip: !isSceneLayer }
    if (data.to) return this.replace(recordId, createTransitionMotion(data.to, context), options)
    if (!data.frames?.length) throw new Error(`Invalid animate data: ${JSON.stringify(data)}`)
    const timeline = createTimelineMotion(data.frames, isSceneLayer ? 'whole-sequence' : 'each-frame', context)
    return this.replace(recordId, timeline, options)
  }

  async settleAnimations(): Promise<void> {
    if (this.clips) await this.clips.playOut()
    else await this.application.getSubSystem(QEVEngineSubSystem.SceneSystem).settleSceneTransitions()
    this.recorded.finishAll()
    this.application.getSubSystem(QEVEngineSubSystem.CharacterSystem).settlePortraitAnimations()
  }

  get hasHeldMotions(): boolean {
    return this.heldMotions.length > 0
  }

  endHeldMotions(): void {
    for (const end of this.heldMotions.splice(0)) end()
  }

  finishAnimation(id: string, objectType: QEVObjectType, sceneId?: string): void {
    const { spriteId } = findAnimationTarget(this.application, id, objectType, sceneId)
    this.recorded.finish(SpecialIDPrefixes.NormalAnimation + spriteId)
  }

  async simpleTransitionAnimate(
    recordId: string,
    sprite: StageSprite,
    { to }: SpriteAnimationData,
    options: SpriteAnimationOptions = {},
    preserveFlip = false,
  ): Promise<void> {
    if (!to) return this.removeRecordedAnimation(recordId)
    const context = { target: new AnimationTarget(sprite), options, screen: this.application.getConfig(), preserveFlip }
    return this.replace(recordId, createTransitionMotion(to, context), options)
  }

  /** Runs beside the sprite's other filter animations, and ends early when its filter is taken off. */
  async simpleAnimateFilter(
    id: string,
    data: FilterAnimationData,
    objectType: QEVObjectType,
    sceneId?: string,
  ): Promise<void> {
    const { filter_type, to } = data
    const { spriteId, target } = findAnimationTarget(this.application, id, objectType, sceneId)
    if (!target) throw new Error(`[Animation] Sprite not found: ${id}`)
    if (filter_type === QEVSpriteFilterType.None) throw new Error('Filter animation must specify a filter type')
    if (!to) throw new Error('Filter animation must specify a new config')
    const start = target.sprite.getFilter(filter_type)
    if (!start) throw new Error(`Sprite must have a filter with type: ${filter_type} before animation.`)

    const filters = this.application.getSubSystem(QEVEngineSubSystem.FilterSystem)
    const duration = readLooseNumber(data.duration, 0, 0)
    void this.recorded.play(SpecialIDPrefixes.FilterAnimation + spriteId, {
      duration,
      loop: normalizeLoop(data.loop),
      hasTarget: () => target.isOnStage() && target.sprite.hasFilter(filter_type),
      render(timeMs) {
        const config = start.onTweenUpdateFilterOptions(duration > 0 ? timeMs / duration : 1, to)
        const record = { filter_type, sprite_type: objectType, config, mask_config: start.maskConfig }
        filters.addFilter(id, record, sceneId)
      },
    })
  }

  removeRecordedAnimation(recordId: string): void {
    this.recorded.remove(recordId)
  }

  cancelAllRecorded(): void {
    this.recorded.removeAll()
    this.heldMotions = []
    void this.invalidateStageAnimationPreviewSamples()
    this.cancelStageAnimation()
    this.resetStageAnimationPreview()
  }

  /** Only a clip that comes from outside the story may find its code missing. */
  private withClips<Result>(use: (clips: StageClips) => Promise<Result>): Promise<Result> {
    const code = stageClipCode.peek()
    if (!code) return stageClipCode.fetch().then(() => this.withClips(use))
    this.clips ??= new code.StageClips(this.application)
    return use(this.clips)
  }

  private async replace(recordId: string, motion: Motion, options: SpriteAnimationOptions): Promise<void> {
    if (options.isHeld) {
      this.heldMotions.push(() => void this.recorded.replace(recordId, motion))
      return
    }
    if (options.waitForComplete) this.endHeldMotions()
    const ended = this.recorded.replace(recordId, motion)
    if (options.waitForComplete && Number.isFinite(normalizeLoop(options.loop))) await ended
  }
}
