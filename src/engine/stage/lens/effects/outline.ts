/*
 * Draws dark ink where brightness changes sharply. The shader compares the luma on opposite sides
 * of a pixel, across and then down, and the length of the two differences sets how much line
 * colour is painted.
 */
import { aboveZero, fraction, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * A length up to 0.06 draws nothing and one from 0.32 on draws full ink, so soft gradients stay
 * unmarked.
 */
const FRAGMENT = `
const vec3 LINE_COLOR = vec3(0.025, 0.03, 0.04);

// Of premultiplied colours on purpose: that makes a character's silhouette an edge too.
float slope(vec2 reach) {
  return luma(sampleFrame(framePosition() + reach).rgb) - luma(sampleFrame(framePosition() - reach).rgb);
}

void main() {
  vec3 reach = vec3(uThickness / uOutputFrame.zw, 0.0);
  float edge = smoothstep(0.06, 0.32, length(vec2(slope(reach.xz), slope(reach.zy))));
  finalColor = paint(texture(uTexture, vTextureCoord), LINE_COLOR, edge * uIntensity);
}
`

/** Inks the edges of the picture. */
export const outlineEffect = shaderEffect({
  id: 'outline',
  fragment: FRAGMENT,
  isActive: aboveZero('outlineIntensity'),
  uniforms: { uIntensity: fraction('outlineIntensity'), uThickness: ranged('outlineThickness', 1, 5) },
})
