/*
 * Redraws the picture as ink dots on tinted paper, on a turned grid, and mixes that with the
 * original by intensity.
 */
import { aboveZero, fraction, radians, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * The radius comes from the area of a circle: a luma of 0.5 gives sqrt(0.5 / PI) * 1.08, about
 * 0.43 of a cell. Dividing the softness by the scale keeps a dot's edge equally wide at any dot
 * size.
 */
const FRAGMENT = `
const vec3 PAPER = vec3(1.0, 0.98, 0.93);

void main() {
  vec4 source = texture(uTexture, vTextureCoord);
  vec3 color = straightColor(source);
  vec2 screen = rotate(centredPosition() * min(uOutputFrame.z, uOutputFrame.w), uAngle) / uScale;
  // A dot covers as much of its cell as the colour is dark.
  float radius = sqrt(max(1.0 - luma(color), 0.0) / PI) * 1.08;
  float softness = 0.7 / uScale;
  float ink = 1.0 - smoothstep(radius - softness, radius + softness, length(fract(screen) - 0.5));
  vec3 printed = mix(PAPER * mix(color, vec3(1.0), 0.4), color * mix(color, vec3(1.0), 0.55) * 0.9, ink);
  finalColor = withAlpha(mix(color, printed, uIntensity), source.a);
}
`

/** The dot screen of a printed comic. The scale is the distance between dots, in design pixels. */
export const halftoneEffect = shaderEffect({
  id: 'halftone',
  fragment: FRAGMENT,
  isActive: aboveZero('halftoneIntensity'),
  uniforms: {
    uIntensity: fraction('halftoneIntensity'),
    uScale: ranged('halftoneScale', 2, 20),
    uAngle: radians('halftoneAngle'),
  },
})
