/*
 * Grades the picture in a single pass, with uniforms read from the camera. The order of the steps
 * matters, because each one works on the result of the one before.
 */
import { ACTIVATION_EPSILON } from '../lens-filter'
import { chosen, fraction, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * With an exposure of 1 and a contrast of 0.5, 0.3 becomes 0.6 and then 0.65, since contrast turns
 * about 0.5. The grey is measured before saturation and warmth, so a full grayscale preset
 * discards both.
 */
const FRAGMENT = `
const mat3 SEPIA = mat3(0.393, 0.349, 0.272, 0.769, 0.686, 0.534, 0.189, 0.168, 0.131);
const vec3 WARMTH = vec3(0.12, 0.025, -0.12);

void main() {
  vec4 source = texture(uTexture, vTextureCoord);
  vec3 color = straightColor(source) * exp2(uExposure);
  color = (color - 0.5) * (1.0 + uContrast) + 0.5 + uBrightness;
  vec3 grey = vec3(luma(color));
  color = mix(grey, color, uSaturation) + WARMTH * uTemperature;
  vec3 preset = mix(mix(color, grey, uGrayscale), SEPIA * color, uSepia);
  finalColor = withAlpha(mix(color, preset, uPresetIntensity), source.a);
}
`

const isSet = (offset: number) => Math.abs(offset) > ACTIVATION_EPSILON

/** Exposure, contrast, brightness, saturation and warmth, and after them a grey or sepia tone. */
export const colorToneEffect = shaderEffect({
  id: 'colorTone',
  fragment: FRAGMENT,
  // Any one setting off its rest keeps the pass running. Saturation rests at 1 and the other
  // offsets at 0, hence the subtraction.
  isActive: (camera) =>
    (camera.colorToneMode !== 'none' && camera.colorToneIntensity > ACTIVATION_EPSILON) ||
    isSet(camera.colorExposure) ||
    isSet(camera.colorBrightness) ||
    isSet(camera.colorContrast) ||
    isSet(camera.colorTemperature) ||
    isSet(camera.colorSaturation - 1),
  uniforms: {
    uGrayscale: chosen('colorToneMode', 'grayscale'),
    uSepia: chosen('colorToneMode', 'sepia'),
    uPresetIntensity: fraction('colorToneIntensity'),
    uExposure: ranged('colorExposure', -2, 2),
    uBrightness: ranged('colorBrightness', -1, 1),
    uContrast: ranged('colorContrast', -1, 1),
    uSaturation: ranged('colorSaturation', 0, 2),
    uTemperature: ranged('colorTemperature', -1, 1),
  },
})
