/*
 * Averages samples along a straight trail centred on each pixel, in one pass. Strength sets the
 * trail's length and the angle its direction.
 */
import { aboveZero, fraction, radians } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/**
 * Dividing by `frameShape()` turns shorter sides into frame fractions: at full strength and angle
 * 0 in a 16:9 frame, the trail is 0.1 / 1.778, about 0.056 of the width.
 */
const FRAGMENT = `
const float SAMPLES = 20.0;
// In shorter sides of the frame.
const float LONGEST_TRAIL = 0.1;

void main() {
  vec2 trail = vec2(cos(uAngle), sin(uAngle)) * LONGEST_TRAIL * uStrength / frameShape();
  // Each pixel samples at other places, which hides that there are so few.
  float phase = random(floor(pixelPosition()));
  vec2 position = framePosition();
  vec4 sum = vec4(0.0);
  for (float index = 0.0; index < SAMPLES; index++) {
    sum += sampleFrame(position + trail * ((index + phase) / SAMPLES - 0.5));
  }
  finalColor = sum / SAMPLES;
}
`

/** Smears the picture along one direction. */
export const motionBlurEffect = shaderEffect({
  id: 'motionBlur',
  fragment: FRAGMENT,
  isActive: aboveZero('motionBlurStrength'),
  uniforms: { uStrength: fraction('motionBlurStrength'), uAngle: radians('motionBlurAngle', -360, 360) },
})
