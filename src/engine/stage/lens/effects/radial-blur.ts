/*
 * Wraps the library's radial blur so that its centre can be given as a share of the frame. The
 * entry writes the camera's values into the filter, and the filter turns the centre into pixels
 * each time it is applied.
 */
import type { LensEffectEntry } from '@engine/types/lens'
import type { FilterSystem, RenderSurface, Texture } from 'pixi.js'
import { RadialBlurFilter } from '../../filter/filter-library'
import { aboveZero, fraction, point } from './kit/camera-values'
import { clampedSampling, patchProgram } from './kit/patch-program'

/**
 * The angle at strength 1; a strength of 0.5 gives 7 degrees.
 */
const WIDEST_ARC_DEGREES = 14
const SAMPLES = 25

class NormalizedRadialBlurFilter extends RadialBlurFilter {
  normalizedCenterX = 0.5
  normalizedCenterY = 0.5

  constructor() {
    super({ kernelSize: SAMPLES, center: { x: 0, y: 0 } })
    // The patch is tied to the name `coord` in the library's shader, so a change of that shader
    // can break it.
    patchProgram(this, 'radial-blur-clamped', clampedSampling('coord'))
  }

  override apply(system: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    // The input's size is known only here: 0.5 on a frame 160 wide becomes 80. This must come
    // before `super.apply`, which draws with the centre.
    this.centerX = this.normalizedCenterX * input.frame.width
    this.centerY = this.normalizedCenterY * input.frame.height
    super.apply(system, input, output, clear)
  }
}

const readStrength = fraction('radialBlurStrength')
const [readCenterX, readCenterY] = point('radialBlurCenterX', 'radialBlurCenterY')

/** Smears the picture around a point, as if it spun. */
export const radialBlurEffect: LensEffectEntry<NormalizedRadialBlurFilter> = {
  id: 'radialBlur',
  isActive: aboveZero('radialBlurStrength'),
  createFilter: () => new NormalizedRadialBlurFilter(),
  applyParams(filter, camera) {
    filter.angle = readStrength(camera) * WIDEST_ARC_DEGREES
    filter.normalizedCenterX = readCenterX(camera)
    filter.normalizedCenterY = readCenterY(camera)
  },
}
