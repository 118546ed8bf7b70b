/*
 * Reduces the colours to a few levels, with a fixed 4 by 4 pattern deciding which cells round up,
 * and mixes the result with the original by intensity.
 */
import { aboveZero, fraction, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * With two levels, `steps` is 1 and a channel at 0.5 lights the cells whose threshold is at least
 * 0.5, which is 8 of 16.
 */
const FRAGMENT = `
const float DITHER_PIXEL_SIZE = 2.0;

// The matrix 0 2 / 3 1. Nested in itself it gives the 4 by 4 one; this shading language has no constant arrays.
float bayer(vec2 cell) {
  return mod(dot(mod(cell, 2.0), vec2(2.0, 3.0)), 4.0);
}

void main() {
  // The small addend keeps a pixel on a cell's border from falling to either side by rounding.
  vec2 cell = floor(pixelPosition() / DITHER_PIXEL_SIZE + 0.0001);
  float threshold = (4.0 * bayer(cell) + bayer(floor(cell / 2.0)) + 0.5) / 16.0;
  float steps = floor(uLevels + 0.5) - 1.0;
  vec4 source = texture(uTexture, vTextureCoord);
  vec3 color = straightColor(source);
  vec3 quantised = clamp(floor(color * steps + threshold) / steps, 0.0, 1.0);
  finalColor = withAlpha(mix(color, quantised, uIntensity), source.a);
}
`

/** Leaves each channel a few levels, and mixes the tones between them from an ordered pattern. */
export const ditherEffect = shaderEffect({
  id: 'dither',
  fragment: FRAGMENT,
  isActive: aboveZero('ditherIntensity'),
  uniforms: { uIntensity: fraction('ditherIntensity'), uLevels: ranged('ditherLevels', 2, 16) },
})
