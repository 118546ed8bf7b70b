/*
 * Blurs the whole frame with the shared Gaussian filter, whose strength follows the camera's
 * `blurAmount`, read with the bounds 0 and 20.
 */
import type { LensEffectEntry } from '@engine/types/lens'
import { aboveZero, ranged } from './kit/camera-values'
import { GaussianBlurFilter } from './kit/gaussian-blur'

const MAX_BLUR = 20

const readAmount = ranged('blurAmount', 0, MAX_BLUR)

/** Puts the whole picture out of focus. */
export const blurEffect: LensEffectEntry<GaussianBlurFilter> = {
  id: 'blur',
  isActive: aboveZero('blurAmount'),
  createFilter: () => new GaussianBlurFilter(),
  applyParams(filter, camera) {
    filter.strength = readAmount(camera)
  },
}
