import { ACTIVATION_EPSILON } from '../lens-filter'
import { ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

const FRAGMENT = `
void main() {
  finalColor = sampleSplit(framePosition(), vec2(-uOffset / uOutputFrame.z, 0.0));
}
`

/** Moves red to the right and blue to the left by so many design pixels, as the lens over the UI does. */
export const chromaticAberrationEffect = shaderEffect({
  id: 'chromaticAberration',
  fragment: FRAGMENT,
  isActive: (camera) => Math.abs(camera.chromaticAberration) > ACTIVATION_EPSILON,
  uniforms: { uOffset: ranged('chromaticAberration', -20, 20) },
})
