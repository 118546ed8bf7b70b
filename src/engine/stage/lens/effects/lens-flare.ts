/*
 * Adds the glare of a bright point to the picture in a single static pass. The fragment program
 * sums the light of glow, rays, streak, halo and ghosts, all placed relative to `uCenter`, and
 * screens the sum over the source pixel. The centre may lie outside the frame, and what reaches
 * inside is still drawn.
 */
import { aboveZero, fraction, point } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * `rays` samples `hills` on a circle of radius 9, so it varies with direction alone, and the lower
 * bound on `away` avoids a division by zero at the sun. With `uCenter` (0.9, 0.5) in a 16:9 frame,
 * `sun` is about (0.71, 0).
 */
const FRAGMENT = `
// An image of the six-bladed aperture, brighter at its rim.
float ghost(vec2 offset, float radius) {
  vec2 folded = abs(rotate(offset, 0.3));
  float reach = mix(max(folded.y, dot(folded, vec2(0.866, 0.5))), length(offset), 0.25) / radius;
  return (1.0 - smoothstep(0.88, 1.0, reach)) * (0.55 + 0.45 * reach * reach);
}

void main() {
  vec2 position = centredPosition();
  vec2 sun = (uCenter - 0.5) * frameShape();
  vec2 offset = position - sun;
  float away = length(offset);
  float rays = hills(offset / max(away, 0.0001) * 9.0 + 20.0);

  vec3 light = vec3(1.0, 0.95, 0.85) * (bell(away, 0.05) + 0.9 * rays * rays * exp(-away * 7.0));
  light += vec3(1.0, 0.68, 0.38) * 0.8 * exp(-away * 4.0);
  light += vec3(0.45, 0.65, 1.0) * 0.8 * bell(offset.y, 0.007) * exp(-abs(offset.x) * 2.2);
  light += 0.13 * vec3(bell(away - 0.3, 0.014), bell(away - 0.286, 0.014), bell(away - 0.272, 0.014));
  // The ghosts line up through the middle of the frame.
  light += vec3(0.3, 0.2, 0.08) * ghost(position - sun * 0.55, 0.04);
  light += vec3(0.08, 0.22, 0.14) * ghost(position - sun * 0.25, 0.07);
  light += vec3(0.3, 0.16, 0.3) * ghost(position + sun * 0.3, 0.028);
  light += vec3(0.08, 0.15, 0.3) * ghost(position + sun * 0.6, 0.1);
  light += vec3(0.22, 0.13, 0.05) * ghost(position + sun * 1.1, 0.17);
  finalColor = lighten(texture(uTexture, vTextureCoord), light * uIntensity);
}
`

/** A bright light in the lens, with its rays, streak, halo and ghosts. */
export const lensFlareEffect = shaderEffect({
  id: 'lensFlare',
  fragment: FRAGMENT,
  isActive: aboveZero('lensFlareIntensity'),
  uniforms: { uIntensity: fraction('lensFlareIntensity'), uCenter: point('lensFlareCenterX', 'lensFlareCenterY') },
})
