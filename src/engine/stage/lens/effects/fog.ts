/*
 * Paints a pale colour over the picture, as densely as two layers of moving clouds say.
 */
import { aboveZero, fraction, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * The far bank drifts at 0.5 / 1.5, a third of the near one's pace, and also warps it. Cover at
 * full intensity runs from 0.2 at the top in a clearing to 0.92 at the bottom in a bank.
 */
const FRAGMENT = `
const vec3 FOG_COLOR = vec3(0.84, 0.87, 0.91);

void main() {
  vec2 position = centredPosition() * uScale * vec2(0.55, 1.2) + 50.0;
  float farBank = clouds(position * 1.5 - vec2(uTime * 0.5, 0.0));
  float nearBank = clouds(position + farBank * 0.5 - vec2(uTime, uTime * 0.1));
  float density = smoothstep(0.25, 0.8, mix(farBank, nearBank, 0.7));
  // Fog lies thickest on the ground.
  float cover = 0.2 + 0.2 * framePosition().y + 0.52 * density;
  finalColor = paint(texture(uTexture, vTextureCoord), FOG_COLOR, cover * uIntensity);
}
`

/** Banks of fog that drift past at two speeds. A larger scale gives smaller banks. */
export const fogEffect = shaderEffect({
  id: 'fog',
  fragment: FRAGMENT,
  isActive: aboveZero('fogIntensity'),
  animated: true,
  speed: ranged('fogSpeed', -3, 3),
  uniforms: { uIntensity: fraction('fogIntensity'), uScale: ranged('fogScale', 0.5, 12) },
})
