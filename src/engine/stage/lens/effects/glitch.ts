/*
 * Tears the picture sideways in bands and blocks that are drawn afresh twelve times a second and
 * hold still in between. Everything random hangs on the number of the current jump.
 */
import { aboveZero, fraction } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * `violence` scales both how many bands move and how far, so a weak glitch is rarer as well as
 * smaller. At 1, some 45% of the wide bands shift by up to 0.07 of the width; at 0.5, about 22% by
 * up to 0.035.
 */
const FRAGMENT = `
const float JUMPS_A_SECOND = 12.0;

// From -1 to 1 for the given share of the bands, and 0 for the others.
float bandShift(float band, float jump, float share) {
  return step(random(vec2(band, jump)), share) * (random(vec2(jump + 31.0, band)) * 2.0 - 1.0);
}

void main() {
  float jump = mod(floor(uTime * JUMPS_A_SECOND), 997.0);
  float violence = uIntensity * mix(0.55, 1.0, random(vec2(jump, 5.0)));
  vec2 position = framePosition();
  float row = position.y + random(vec2(jump, 9.0));
  float wide = bandShift(floor(row * 11.0), jump, 0.45 * violence);
  float thin = bandShift(floor(row * 67.0) + 40.0, jump, 0.25 * violence);
  vec2 block = floor(vec2(position.x * 7.0 + random(vec2(floor(row * 29.0), jump)), row * 29.0));
  float isBroken = step(random(block + jump * 13.0), 0.06 * violence);

  position.x += (0.07 * wide + 0.03 * thin + 0.05 * isBroken) * violence;
  vec4 source = sampleSplit(position, vec2((0.004 + 0.02 * abs(wide)) * violence, 0.0));
  vec3 color = straightColor(source);
  vec3 wrong = mix(vec3(0.0, 1.0, 0.9), vec3(1.0, 0.1, 0.7), step(0.5, random(block + jump)));
  finalColor = withAlpha(mix(color, wrong * (0.35 + luma(color)), 0.6 * isBroken * uIntensity), source.a);
}
`

/** A broken digital signal: bands jump sideways, colours part, and blocks take wrong colours. */
export const glitchEffect = shaderEffect({
  id: 'glitch',
  fragment: FRAGMENT,
  isActive: aboveZero('glitchIntensity'),
  animated: true,
  uniforms: { uIntensity: fraction('glitchIntensity') },
})
