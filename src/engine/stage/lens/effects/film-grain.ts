/*
 * Adds one noise value to all three channels, so the grain changes brightness and not hue.
 */
import { aboveZero, fraction, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * The seed shifts the lattice by whole cells, differently along each axis, so that each frame gets
 * another piece of the noise. Subtracting 1 centres the sum of the two.
 */
const FRAGMENT = `
void main() {
  vec2 position = pixelPosition() / uSize + floor(fract(uSeed * vec2(1.0, 61.0)) * 512.0);
  // Two lattices at an angle, so that neither shows.
  float grain = hills(position) + hills(rotate(position, 0.6)) - 1.0;
  vec4 source = texture(uTexture, vTextureCoord);
  vec3 color = straightColor(source);
  // Film is grainiest in its middle tones.
  float response = mix(0.45, 1.0, bell(luma(color) - 0.45, 0.35));
  finalColor = withAlpha(color + 0.2 * grain * response * uIntensity, source.a);
}
`

/** The grain of film, new on every frame. Its size is in design pixels. */
export const filmGrainEffect = shaderEffect({
  id: 'filmGrain',
  fragment: FRAGMENT,
  isActive: aboveZero('filmGrainIntensity'),
  animated: true,
  uniforms: { uIntensity: fraction('filmGrainIntensity'), uSize: ranged('filmGrainSize', 1, 4) },
})
