/*
 * Averages eight samples on the way towards the centre, then replaces red and blue, by intensity,
 * with single samples from either side.
 */
import { aboveZero, fraction } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * At full intensity the trail at a side is 0.5 * 0.05 = 0.025 of the frame, and nothing at the
 * centre.
 */
const FRAGMENT = `
const float SAMPLES = 8.0;

void main() {
  vec2 position = framePosition();
  vec2 trail = (position - 0.5) * 0.05 * uIntensity;
  vec4 color = vec4(0.0);
  for (float index = 0.0; index < SAMPLES; index++) color += sampleFrame(position - trail * index / SAMPLES);
  color /= SAMPLES;

  vec2 split = vec2(0.01 * uIntensity, 0.0);
  color.r = mix(color.r, sampleFrame(position + split).r, uIntensity);
  color.b = mix(color.b, sampleFrame(position - split).b, uIntensity);
  finalColor = color;
}
`

/** The jolt of a blow: a short zoom blur with parted colours. */
export const dynamicShockEffect = shaderEffect({
  id: 'dynamicShock',
  fragment: FRAGMENT,
  isActive: aboveZero('shockIntensity'),
  uniforms: { uIntensity: fraction('shockIntensity') },
})
