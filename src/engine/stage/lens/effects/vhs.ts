/*
 * Shifts the picture sideways line by line, then wears down its colours and adds noise. The shift
 * comes first, so that colour smear, snow and dropouts all follow the displaced position. The worn
 * result is mixed with the shifted picture by intensity, and the source's alpha is kept.
 */
import { aboveZero, fraction } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * The tracking band starts at y = 0.75 and moves towards larger y, once through the frame in about
 * nine units of uTime. Jitter depends on the line and on uSeed, so it holds until the seed
 * changes. Dropouts need a streak above 0.985, but only above 0.685 in the middle of the band,
 * which gathers them there.
 */
const FRAGMENT = `
const float TAPE_LINES = 240.0;

void main() {
  vec2 position = framePosition();
  float line = floor(position.y * TAPE_LINES);
  float frame = floor(uSeed * 512.0);
  float tracking = bell(fract(position.y + 0.75 - uTime * 0.11) - 0.5, 0.022);
  float headSwitch = smoothstep(0.965, 1.0, position.y);
  float lineJitter = random(vec2(line, frame)) - 0.5;
  float sway = hills(vec2(position.y * 5.0, uTime * 2.5)) - 0.5;
  float shift = 0.01 * sway + lineJitter * (0.003 + 0.04 * tracking) + 0.025 * tracking + 0.06 * headSwitch;
  position.x += shift * uJitter * uIntensity;

  // Tape keeps far less of the colour than of the brightness, and plays it late.
  vec2 smear = vec2(0.003 * uIntensity, 0.0);
  vec4 source = sampleSplit(position, smear * 0.5);
  vec3 bled = straightColor(source + sampleFrame(position - smear) + sampleFrame(position - 2.0 * smear));
  vec3 color = straightColor(source);
  vec3 worn = mix(color, luma(color) + bled - luma(bled), 0.6);
  worn = mix(vec3(luma(worn)), worn, 0.8) * vec3(0.93, 0.9, 0.88) + vec3(0.05, 0.04, 0.075);
  worn *= 1.0 + 0.07 * cos(PI * TAPE_LINES * position.y);

  float snow = random(vec2(floor(position.x * 320.0), line) + frame) - 0.5;
  float streak = hills(vec2(position.x * 22.0 + frame * 7.0, line * 3.0));
  float dropout = smoothstep(0.0, 0.06, streak - 0.985 + 0.3 * max(tracking, headSwitch));
  worn += uNoise * (0.3 * snow + 1.3 * dropout);
  finalColor = withAlpha(mix(color, worn, uIntensity), source.a);
}
`

/** Worn video tape: unsteady lines, bleeding colours, snow and a wandering tracking error. */
export const vhsEffect = shaderEffect({
  id: 'vhs',
  fragment: FRAGMENT,
  isActive: aboveZero('vhsIntensity'),
  animated: true,
  uniforms: { uIntensity: fraction('vhsIntensity'), uJitter: fraction('vhsJitter'), uNoise: fraction('vhsNoise') },
})
