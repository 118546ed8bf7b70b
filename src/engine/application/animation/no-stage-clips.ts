import type { StageAnimationClipsApi } from '@engine/types/animation'

const doNothing = () => {}

/** For a stage that plays no clips. Silent, because every camera operation reports to the clips first. */
export const NO_STAGE_CLIPS: StageAnimationClipsApi = {
  playStageAnimation: async () => {},
  finishStageAnimationFrame: doNothing,
  cancelStageAnimationPlayback: doNothing,
  cancelStageAnimation: doNothing,
  sampleStageAnimation: async () => ({ revision: 0, applied: false }),
  resetStageAnimationPreview: doNothing,
  invalidateStageAnimationPreviewSamples: () => null,
  invalidateStageAnimationPreviewForExternalCameraAuthor: doNothing,
  suppressStageAnimationCameraForExternalPatch: doNothing,
  suppressStageAnimationCameraForReset: doNothing,
  suppressStageAnimationCameraForPortraitFocus: doNothing,
  suppressStageAnimationCameraForShake: doNothing,
}
