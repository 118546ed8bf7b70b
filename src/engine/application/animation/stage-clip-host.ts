import type { StageAnimationClipsApi as Clips } from '@engine/types/animation'
import type { QEVEngine } from '@engine/types/engine'
import { QEVEngineSystem } from '../engine-system'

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

  releaseScene(...args: Parameters<Clips['releaseScene']>) {
    return this.clips.releaseScene(...args)
  }

  waitForScene(...args: Parameters<Clips['waitForScene']>) {
    return this.clips.waitForScene(...args)
  }

  getArrivingCamera(...args: Parameters<Clips['getArrivingCamera']>) {
    return this.clips.getArrivingCamera(...args)
  }

  getArrivingCameraTargets(...args: Parameters<Clips['getArrivingCameraTargets']>) {
    return this.clips.getArrivingCameraTargets(...args)
  }

  suppressStageAnimationCameraForExternalPatch(
    ...args: Parameters<Clips['suppressStageAnimationCameraForExternalPatch']>
  ) {
    return this.clips.suppressStageAnimationCameraForExternalPatch(...args)
  }

  suppressStageAnimationCameraForReset() {
    return this.clips.suppressStageAnimationCameraForReset()
  }

  suppressStageAnimationCameraForPortraitFocus() {
    return this.clips.suppressStageAnimationCameraForPortraitFocus()
  }

  suppressStageAnimationCameraForShake() {
    return this.clips.suppressStageAnimationCameraForShake()
  }
}
