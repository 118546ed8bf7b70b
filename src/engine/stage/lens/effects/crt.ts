/*
 * Imitates a picture tube in one animated pass: the position is bent first, and the colour, scan
 * lines, hum bar and glass edge are all taken from the bent position.
 */
import { aboveZero, fraction } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * At full intensity a corner moves from 0.5 to 0.5275 off the centre, beyond the glass, while the
 * middle of each side stays put. The phosphor stripes use the unbent pixel position and so stay
 * straight.
 */
const FRAGMENT = `
const float SCAN_LINES = 160.0;
const float CORNER_RADIUS = 0.07;

void main() {
  vec2 flatPosition = framePosition() - 0.5;
  vec2 bent = flatPosition * (1.0 + 0.22 * uIntensity * flatPosition.yx * flatPosition.yx);
  vec4 source = sampleSplit(bent + 0.5, vec2(0.0008 * uIntensity, 0.0));

  float scanLine = 1.0 + 0.3 * cos(2.0 * PI * SCAN_LINES * bent.y);
  vec3 phosphor = 1.0 + 0.12 * cos(2.0 * PI * (pixelPosition().x / 6.0 - vec3(0.0, 1.0, 2.0) / 3.0));
  float hum = 1.0 + 0.12 * bell(fract(bent.y - uTime * 0.15) - 0.5, 0.08) + 0.03 * (uSeed - 0.5);
  float noise = 0.05 * (random(floor(pixelPosition() / 2.0) + floor(uSeed * 512.0)) - 0.5);
  float beyondGlass = length(max((abs(bent) - 0.5) * frameShape() + CORNER_RADIUS, 0.0)) - CORNER_RADIUS;
  float glass = (1.0 - smoothstep(-0.012, 0.0, beyondGlass)) * (1.08 - 0.9 * dot(bent, bent));

  vec3 color = straightColor(source);
  finalColor = withAlpha(mix(color, (color * scanLine * phosphor * hum + noise) * glass, uIntensity), source.a);
}
`

/** A picture tube: curved glass, scan lines, phosphor stripes and a rolling hum bar. */
export const crtEffect = shaderEffect({
  id: 'crt',
  fragment: FRAGMENT,
  isActive: aboveZero('crtIntensity'),
  animated: true,
  uniforms: { uIntensity: fraction('crtIntensity') },
})
