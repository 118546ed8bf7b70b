/*
 * Fogs the picture with drifting coloured bands in one animated pass. The bands are laid out along
 * the direction of `uAngle`, and their widths and strength change with `uTime`, which exists as a
 * uniform only because `animated` is set.
 */
import { aboveZero, fraction, radians } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * Dividing by the frame's extent along the angle keeps `depth` from 0 to 1 at any aspect ratio. At
 * angle 0 in a 16:9 frame, `turned.x` runs to 0.889 and the divisor is 1.778, so that edge gets 0.
 */
const FRAGMENT = `
void main() {
  vec2 turned = rotate(centredPosition(), -uAngle);
  // 0 at the edge or corner that the angle points to, and 1 at the opposite one.
  float depth = 0.5 - turned.x / dot(abs(vec2(cos(uAngle), sin(uAngle))), frameShape());
  float drift = hills(vec2(turned.y * 1.6 + 7.0, uTime * 0.3));
  float breath = hills(vec2(uTime * 0.4, 3.0));

  vec3 light = vec3(1.0, 0.3, 0.08) * bell(depth, 0.36 + 0.2 * drift);
  light += vec3(0.5, 0.62, 0.4) * bell(depth, 0.17 + 0.12 * drift);
  light += vec3(0.55, 0.2, 0.12) * bell(depth - 0.42 - 0.1 * breath, 0.05) * (0.3 + 0.6 * drift);
  light += vec3(0.55, 0.08, 0.25) * bell(1.0 - depth, 0.14 + 0.1 * breath);
  finalColor = lighten(texture(uTexture, vTextureCoord), light * uIntensity);
}
`

/** Warm light that has got into the camera from one side and fogs the film. */
export const lightLeakEffect = shaderEffect({
  id: 'lightLeak',
  fragment: FRAGMENT,
  isActive: aboveZero('lightLeakIntensity'),
  animated: true,
  uniforms: { uIntensity: fraction('lightLeakIntensity'), uAngle: radians('lightLeakAngle', -360, 360) },
})
