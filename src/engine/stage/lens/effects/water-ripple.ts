/*
 * Bends the picture along rings around a point, then shades and lights their slopes. The same
 * phase drives both, so the light sits on the waves that refract.
 */
import { aboveZero, fraction, point, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * Height is zero at the centre, where there is no outward direction, and fades with distance.
 * Refraction stays at 0.03 up to a frequency of about 8.7 and then falls: at 10 it is 0.026.
 */
const FRAGMENT = `
void main() {
  vec2 offset = (framePosition() - uCenter) * frameShape();
  float away = length(offset);
  vec2 outwards = offset / max(away, 0.0001);
  float phase = away * uFrequency * PI - uTime * 4.0;
  float height = uIntensity * smoothstep(0.0, 0.08, away) * exp(-away * 1.1);
  // Short waves are lower, else they would fold the picture over.
  float refraction = min(0.03, 0.26 / uFrequency);
  vec4 source = sampleFrame(framePosition() + outwards * sin(phase) * height * refraction / frameShape());

  float slope = cos(phase) * height * (0.65 + 0.35 * dot(outwards, vec2(-0.6, -0.8)));
  vec4 shaded = paint(source, vec3(0.0, 0.08, 0.25), -0.16 * slope);
  finalColor = lighten(shaded, vec3(0.45, 0.5, 0.55) * slope * abs(slope));
}
`

/** Rings that spread over water from one point. */
export const waterRippleEffect = shaderEffect({
  id: 'waterRipple',
  fragment: FRAGMENT,
  isActive: aboveZero('waterRippleIntensity'),
  animated: true,
  speed: ranged('waterRippleSpeed', -3, 3),
  uniforms: {
    uIntensity: fraction('waterRippleIntensity'),
    uFrequency: ranged('waterRippleFrequency', 1, 30),
    uCenter: point('waterRippleCenterX', 'waterRippleCenterY'),
  },
})
