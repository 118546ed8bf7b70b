/*
 * Pushes each pixel away from the mean of itself and four neighbours 1.5 pixels off, and keeps its
 * alpha.
 */
import { aboveZero, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * At uStrength 1, a channel of 0.5 whose surroundings average 0.4 gains 3 * 0.1 and becomes 0.8.
 * Where the surroundings are equal, the difference is zero and nothing changes.
 */
const FRAGMENT = `
const float REACH_PIXELS = 1.5;

void main() {
  vec2 position = framePosition();
  vec3 reach = vec3(REACH_PIXELS / uOutputFrame.zw, 0.0);
  vec4 source = texture(uTexture, vTextureCoord);
  // Empty neighbours do not count in a straight colour, so a character gets no bright rim.
  vec3 around = straightColor(
    source + sampleFrame(position + reach.xz) + sampleFrame(position - reach.xz) +
    sampleFrame(position + reach.zy) + sampleFrame(position - reach.zy)
  );
  vec3 color = straightColor(source);
  finalColor = withAlpha(color + (color - around) * 3.0 * uStrength, source.a);
}
`

/** Raises the contrast of fine detail. */
export const sharpenEffect = shaderEffect({
  id: 'sharpen',
  fragment: FRAGMENT,
  isActive: aboveZero('sharpenStrength'),
  uniforms: { uStrength: ranged('sharpenStrength', 0, 2) },
})
