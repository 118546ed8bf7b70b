import { QEVEngineSystem } from '@engine/application/engine-system'
import type { StageAnimationClipsApi as Clips } from '@engine/types/animation'
import { stageClipCode } from './stage-clip-code'
import type { StageClips } from './stage-clips/stage-clips'

/** The side of the animation system that passes everything about stage animation clips on to their player. */
export abstract class StageClipHost extends QEVEngineSystem implements Clips {
  /** Made for the first clip. Before that there is none to end, silence or forget. */
  protected clips: StageClips | undefined

  playStageAnimation(...args: Parameters<Clips['playStageAnimation']>) {
    return this.withClips((clips) => clips.playStageAnimation(...args))
  }

  finishStageAnimationFrame(...args: Parameters<Clips['finishStageAnimationFrame']>) {
    this.clips?.finishStageAnimationFrame(...args)
  }

  cancelStageAnimationPlayback(...args: Parameters<Clips['cancelStageAnimationPlayback']>) {
    this.clips?.cancelStageAnimationPlayback(...args)
  }

  cancelStageAnimation() {
    this.clips?.cancelStageAnimation()
  }

  sampleStageAnimation(...args: Parameters<Clips['sampleStageAnimation']>) {
    return this.withClips((clips) => clips.sampleStageAnimation(...args))
  }

  resetStageAnimationPreview(...args: Parameters<Clips['resetStageAnimationPreview']>) {
    this.clips?.resetStageAnimationPreview(...args)
  }

  invalidateStageAnimationPreviewSamples() {
    return this.clips?.invalidateStageAnimationPreviewSamples() ?? null
  }

  invalidateStageAnimationPreviewForExternalCameraAuthor() {
    this.clips?.invalidateStageAnimationPreviewForExternalCameraAuthor()
  }

  /** Only a clip that comes from outside the story may find its code missing. */
  private withClips<Result>(use: (clips: StageClips) => Promise<Result>): Promise<Result> {
    const code = stageClipCode.peek()
    if (!code) return stageClipCode.fetch().then(() => this.withClips(use))
    this.clips ??= new code.StageClips(this.application)
    return use(this.clips)
  }
}
