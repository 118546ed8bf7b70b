import { QEVEngineSystem } from '@engine/application/engine-system'
import type { StageAnimationClipsApi as Clips } from '@engine/types/animation'
import type { QEVEngine } from '@engine/types/engine'

/** The side of the animation system that passes everything about stage animation clips on to their player. */
export abstract class StageClipHost extends QEVEngineSystem implements Clips {
  constructor(
    application: QEVEngine,
    private readonly clips: Clips,
  ) {
    super(application)
  }

  playStageAnimation(...args: Parameters<Clips['playStageAnimation']>) {
    return this.clips.playStageAnimation(...args)
  }

  finishStageAnimationFrame(...args: Parameters<Clips['finishStageAnimationFrame']>) {
    return this.clips.finishStageAnimationFrame(...args)
  }

  cancelStageAnimationPlayback(...args: Parameters<Clips['cancelStageAnimationPlayback']>) {
    return this.clips.cancelStageAnimationPlayback(...args)
  }

  cancelStageAnimation() {
    return this.clips.cancelStageAnimation()
  }

  sampleStageAnimation(...args: Parameters<Clips['sampleStageAnimation']>) {
    return this.clips.sampleStageAnimation(...args)
  }

  resetStageAnimationPreview(...args: Parameters<Clips['resetStageAnimationPreview']>) {
    return this.clips.resetStageAnimationPreview(...args)
  }

  invalidateStageAnimationPreviewSamples() {
    return this.clips.invalidateStageAnimationPreviewSamples()
  }

  invalidateStageAnimationPreviewForExternalCameraAuthor() {
    return this.clips.invalidateStageAnimationPreviewForExternalCameraAuthor()
  }
}
