/*
 * Darkens the picture above and below an almond-shaped gap, with a wider, fainter shadow along the
 * lids that fades as they open.
 */
import { ACTIVATION_EPSILON } from '../lens-filter'
import { fraction, point, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * When open, the gap exceeds the farthest edge by the soft border: a centre of 0.5 and a softness
 * of 0.1 give 0.7, so the lid starts at 0.5, just at the edge.
 */
const FRAGMENT = `
void main() {
  vec2 offset = framePosition() - uCenter;
  float across = 2.0 * offset.x / uWidth;
  // The lids straighten as they open, and so have left the corners of the frame when the effect ends.
  float almond = 1.0 - 1.7 * uCurvature * (1.0 - uOpenness * uOpenness) * across * across;
  float softness = max(uSoftness, 1.0 / uOutputFrame.w);
  float gap = uOpenness * almond * (max(uCenter.y, 1.0 - uCenter.y) + 2.0 * softness);
  float lid = smoothstep(gap - 2.0 * softness, gap, abs(offset.y));
  float shadow = 0.55 * (1.0 - uOpenness) * smoothstep(gap - 0.14, gap, abs(offset.y));
  finalColor = paint(texture(uTexture, vTextureCoord), vec3(0.0), mix(shadow, 1.0, lid));
}
`

/** The lids of the eye that the stage is seen through. They rest wide open, at 1. */
export const eyelidEffect = shaderEffect({
  id: 'eyelid',
  fragment: FRAGMENT,
  // This value works the other way round from an intensity: 0 is fully shut and must stay active.
  isActive: (camera) => camera.eyelidOpenness < 1 - ACTIVATION_EPSILON,
  uniforms: {
    uOpenness: fraction('eyelidOpenness'),
    uWidth: ranged('eyelidWidth', 0.1, 3),
    uCurvature: fraction('eyelidCurvature'),
    uSoftness: ranged('eyelidSoftness', 0, 0.3),
    uCenter: point('eyelidCenterX', 'eyelidCenterY'),
  },
})
