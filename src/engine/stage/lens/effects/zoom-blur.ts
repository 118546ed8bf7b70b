/*
 * Wraps the library's zoom blur so that a centre given as a share of the frame works at whatever
 * size the filter is applied. Camera values go into the filter through `applyParams`, and pixels
 * are worked out just before drawing.
 */
import type { LensEffectEntry } from '@engine/types/lens'
import type { FilterSystem, RenderSurface, Texture } from 'pixi.js'
import { ZoomBlurFilter } from '../../filter/filter-library'
import { aboveZero, fraction, point } from './kit/camera-values'
import { clampedSampling, patchProgram } from './kit/patch-program'

/** As a share of a pixel's way to the centre. */
const LONGEST_TRAIL = 0.35
const SAMPLES = 24

class NormalizedZoomBlurFilter extends ZoomBlurFilter {
  normalizedCenterX = 0.5
  normalizedCenterY = 0.5

  /**
   * The zero strength and centre are placeholders, replaced by `applyParams` and `apply`. The
   * patch refers to the shader's variable `p`, so it depends on the library's source.
   */
  constructor() {
    super({ strength: 0, maxKernelSize: SAMPLES, center: { x: 0, y: 0 } })
    patchProgram(this, 'zoom-blur-clamped', clampedSampling('p'))
  }

  override apply(system: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    // A centre of 0.25 on an input 200 wide becomes 50. Setting it after `super.apply` would draw
    // with the centre of the call before.
    this.centerX = this.normalizedCenterX * input.frame.width
    this.centerY = this.normalizedCenterY * input.frame.height
    super.apply(system, input, output, clear)
  }
}

const readStrength = fraction('zoomBlurStrength')
const [readCenterX, readCenterY] = point('zoomBlurCenterX', 'zoomBlurCenterY')

/** Smears the picture away from a point, as if the camera rushed at it. */
export const zoomBlurEffect: LensEffectEntry<NormalizedZoomBlurFilter> = {
  id: 'zoomBlur',
  isActive: aboveZero('zoomBlurStrength'),
  createFilter: () => new NormalizedZoomBlurFilter(),
  applyParams(filter, camera) {
    // Strength 0.5 gives a trail of 0.175 of the way to the centre.
    filter.strength = readStrength(camera) * LONGEST_TRAIL
    filter.normalizedCenterX = readCenterX(camera)
    filter.normalizedCenterY = readCenterY(camera)
  },
}
