import { ACTIVATION_EPSILON } from '../lens-filter'
import { ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

const FRAGMENT = `
void main() {
  vec2 centred = centredPosition();
  vec2 position = 0.5 + centred * (1.0 + uStrength * dot(centred, centred)) / frameShape();
  bool isInside = position == clamp(position, 0.0, 1.0);
  finalColor = isInside ? sampleFrame(position) : vec4(0.0);
}
`

/** Bulges the picture like a barrel, or, with a negative strength, pinches it like a cushion. */
export const distortionEffect = shaderEffect({
  id: 'distortion',
  fragment: FRAGMENT,
  isActive: (camera) => Math.abs(camera.distortionStrength) > ACTIVATION_EPSILON,
  uniforms: { uStrength: ranged('distortionStrength', -1, 1) },
})
