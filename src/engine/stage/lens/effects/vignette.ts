/*
 * Scales colour down with the distance from the middle and leaves alpha alone, so empty parts stay
 * empty.
 */
import { aboveZero, fraction } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * With uSize 0.45 the picture is untouched up to 0.25 and fully darkened from 0.45 on.
 */
const FRAGMENT = `
const float FALLOFF = 0.2;

void main() {
  vec4 color = texture(uTexture, vTextureCoord);
  float kept = 1.0 - smoothstep(uSize - FALLOFF, uSize, length(centredPosition()));
  finalColor = vec4(color.rgb * mix(1.0 - uIntensity, 1.0, kept), color.a);
}
`

/** Darkens what lies outside a circle around the middle of the frame. */
export const vignetteEffect = shaderEffect({
  id: 'vignette',
  fragment: FRAGMENT,
  isActive: aboveZero('vignetteIntensity'),
  uniforms: { uIntensity: fraction('vignetteIntensity'), uSize: fraction('vignetteSize') },
})
