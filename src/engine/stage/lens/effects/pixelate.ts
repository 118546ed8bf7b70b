/*
 * Gives each cell of a grid one colour, the mean of four samples taken inside it.
 */
import { ACTIVATION_EPSILON } from '../lens-filter'
import { ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * With uSize 8, a pixel 20 to the right of the middle falls in cell 2, which spans 16 to 24 and is
 * sampled at 17, 19, 21 and 23.
 */
const FRAGMENT = `
vec4 sampleCell(vec2 cell, vec2 within) {
  return sampleFrame(0.5 + (cell + within) * uSize / uOutputFrame.zw);
}

void main() {
  // Counted from the middle, so that cells do not stream from a corner while their size changes.
  vec2 cell = floor((framePosition() - 0.5) * uOutputFrame.zw / uSize);
  finalColor = 0.25 * (
    sampleCell(cell, vec2(0.375, 0.125)) + sampleCell(cell, vec2(0.875, 0.375)) +
    sampleCell(cell, vec2(0.625, 0.875)) + sampleCell(cell, vec2(0.125, 0.625))
  );
}
`

/** A mosaic. The size of its cells is in design pixels, and rests at 1. */
export const pixelateEffect = shaderEffect({
  id: 'pixelate',
  fragment: FRAGMENT,
  // The margin keeps the filter off while cells are hardly larger than one design pixel.
  isActive: (camera) => camera.pixelateSize > 1 + ACTIVATION_EPSILON,
  uniforms: { uSize: ranged('pixelateSize', 1, 256) },
})
