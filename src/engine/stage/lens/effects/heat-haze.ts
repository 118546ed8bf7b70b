/*
 * Shifts each sample by moving noise, and leaves the colours themselves alone.
 */
import { aboveZero, fraction, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * Adding time to the vertical coordinate makes the pattern rise. A finer, faster layer at half
 * strength breaks up its regularity. The bend at the top is 0.55 of that at the bottom.
 */
const FRAGMENT = `
void main() {
  vec2 air = centredPosition() * uScale * vec2(2.5, 5.0) + vec2(40.0, uTime * 2.2);
  vec2 bend = vec2(hills(air), hills(air + 31.0)) - 0.5;
  bend += 0.5 * (hills(air * 2.1 + vec2(uTime * 0.7, uTime * 1.5)) - 0.5);
  // The air is hottest near the ground.
  float heat = mix(0.55, 1.0, framePosition().y) * uIntensity;
  finalColor = sampleFrame(framePosition() + bend * vec2(0.018, 0.01) * heat / frameShape());
}
`

/** Rising hot air, through which the picture wavers. A larger scale gives finer waves. */
export const heatHazeEffect = shaderEffect({
  id: 'heatHaze',
  fragment: FRAGMENT,
  isActive: aboveZero('heatHazeIntensity'),
  animated: true,
  speed: ranged('heatHazeSpeed', -5, 5),
  uniforms: { uIntensity: fraction('heatHazeIntensity'), uScale: ranged('heatHazeScale', 0.5, 20) },
})
