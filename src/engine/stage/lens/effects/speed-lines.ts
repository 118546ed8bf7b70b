import { aboveZero, chosen, fraction, point, radians, ranged } from './kit/camera-values'
import { shaderEffect } from './kit/shader-effect'

/** Each mode cuts the frame into lanes with one dashed line in each, and lays a finer, fainter set over them. */
const FRAGMENT = `
const float FINE_LANES = 1.73;
const float FINE_STRENGTH = 0.48;
const float DIRECTIONAL_SALT = 109.0;

float hash(float value) {
  return fract(sin(127.1 * value) * 43758.5453123);
}

float shownInFrame(float lane, float frame, float threshold, float salt) {
  float chance = hash(1.91 * lane + 17.17 * frame + salt);
  return step(threshold, chance) * mix(0.38, 1.0, hash(31.7 * chance));
}

float flicker(float lane, float threshold, float salt) {
  float clock = uTime * uFlicker;
  return mix(
    shownInFrame(lane, floor(clock), threshold, salt),
    shownInFrame(lane, floor(clock) + 1.0, threshold, salt),
    smoothstep(0.78, 1.0, fract(clock))
  );
}

// From the lane's line, in lanes. The place is in lanes too.
float lineOffset(float place, float lane, float salt, float scatter) {
  return abs(fract(place) - 0.5 - (hash(lane + salt) - 0.5) * uIrregularity * scatter);
}

float mainWidth(float lane) {
  return mix(1.0, mix(0.22, 2.1, pow(hash(lane), 1.65)), uThicknessVariation);
}

float fineWidth(float lane) {
  return mix(0.28, mix(0.08, 0.52, pow(hash(lane + 41.2), 1.5)), uThicknessVariation);
}

float mainLength(float lane) {
  return clamp(uLength * mix(0.52, 1.38, hash(lane + 13.4)), 0.05, 0.95);
}

float mainDashes(float lane, float along, float head, float tail) {
  float phase = fract(along - uTime * uSpeed * mix(0.72, 1.38, hash(lane + 7.3)));
  float end = mainLength(lane);
  float dash = smoothstep(0.0, head, phase) * (1.0 - smoothstep(end, min(1.0, end + tail), phase));
  return dash * flicker(lane, mix(0.76, 0.22, uDensity), 19.7);
}

float fineDashes(float lane, float along, float head) {
  float chance = hash(lane + 41.2);
  float phase = fract(along - uTime * uSpeed * mix(1.15, 1.8, chance) + 5.0 * chance);
  float dash = smoothstep(0.0, head, phase) * (1.0 - smoothstep(0.55 * uLength, 0.55 * uLength + 0.12, phase));
  return dash * flicker(lane, mix(0.9, 0.58, uDensity), 73.0) * FINE_STRENGTH;
}

float radialField(vec2 offset) {
  float radius = length(offset);
  float lanes = mix(42.0, 180.0, uDensity);
  float laneAngle = 2.0 * PI / lanes;
  float baseWidth = mix(0.018, 0.003, uDensity) * mix(0.45, 1.55, uThickness);

  float place = (atan(offset.y, offset.x) + PI) / laneAngle;
  float lane = floor(place);
  float width = baseWidth * mainWidth(lane);
  float ray = 1.0 - smoothstep(width, 2.4 * width, lineOffset(place, lane, 3.7, 1.7) * laneAngle);
  float along = radius * mix(4.0, 10.0, 1.0 - mainLength(lane)) + 3.7 * hash(lane);
  float field = ray * mainDashes(lane, along, 0.09, 0.14);

  place *= FINE_LANES;
  lane = floor(place);
  width = baseWidth * fineWidth(lane);
  ray = 1.0 - smoothstep(width, 2.5 * width, lineOffset(place, lane, 47.9, 1.9) * laneAngle / FINE_LANES);
  field += ray * fineDashes(lane, 8.5 * radius, 0.08);

  return field * smoothstep(max(0.0, uFocus - 0.08), uFocus + 0.12, radius) * (1.0 - smoothstep(0.75, 1.25, radius));
}

// The lines run along x. Widths are in design pixels.
float directionalField(vec2 position) {
  float spacing = mix(0.042, 0.0085, uDensity);
  float lanePixels = spacing * uOutputFrame.w;
  float baseWidth = mix(5.2, 1.05, uDensity) * mix(0.45, 1.55, uThickness);

  float place = position.y / spacing;
  float lane = floor(place) + DIRECTIONAL_SALT;
  float width = baseWidth * mainWidth(lane);
  float stripe = 1.0 - smoothstep(width, width + 1.15, lineOffset(place, lane, 3.7, 1.72) * lanePixels);
  float field = stripe * mainDashes(lane, position.x * mix(6.4, 1.75, uLength) + 4.7 * hash(lane), 0.07, 0.12);

  place *= FINE_LANES;
  lane = floor(place) + DIRECTIONAL_SALT;
  width = baseWidth * fineWidth(lane);
  stripe = 1.0 - smoothstep(width, width + 0.9, lineOffset(place, lane, 47.9, 1.9) * lanePixels / FINE_LANES);
  return field + stripe * fineDashes(lane, position.x * mix(8.2, 2.8, uLength), 0.06);
}

float regionMask() {
  if (uRegionMode < 0.5) return 1.0;
  vec2 halfSize = uRegionSize / 2.0;
  vec2 offset = abs(framePosition() - uRegionCenter);
  float inside = uRegionShape < 0.5
    ? min(halfSize.x - offset.x, halfSize.y - offset.y)
    : (1.0 - length(offset / halfSize)) * min(halfSize.x, halfSize.y);
  return smoothstep(0.0, max(uRegionFeather, 0.00001), inside);
}

void main() {
  vec2 shape = vec2(uOutputFrame.z / max(uOutputFrame.w, 1.0), 1.0);
  float field = uMode < 0.5
    ? radialField((framePosition() - uCenter) * shape)
    : directionalField(rotate((framePosition() - 0.5) * shape, -uAngle));
  float cover = field * uIntensity * regionMask() * (0.35 + 0.65 * abs(uTone));
  finalColor = paint(texture(uTexture, vTextureCoord), vec3(0.5 + 0.5 * uTone), min(cover, 0.92));
}
`

/** The lines of speed and surprise in comics: towards one point, or all in one direction. */
export const speedLinesEffect = shaderEffect({
  id: 'speedLines',
  fragment: FRAGMENT,
  isActive: aboveZero('speedLinesIntensity'),
  animated: true,
  uniforms: {
    uIntensity: fraction('speedLinesIntensity'),
    uDensity: fraction('speedLinesDensity'),
    uLength: ranged('speedLinesLength', 0.08, 0.9),
    uThickness: fraction('speedLinesThickness'),
    uTone: ranged('speedLinesTone', -1, 1),
    uFocus: ranged('speedLinesFocus', 0, 0.65),
    // Not the entry's `speed`: the lines flicker while they stand still.
    uSpeed: ranged('speedLinesSpeed', -5, 5),
    uFlicker: ranged('speedLinesFlicker', 0, 30),
    uIrregularity: fraction('speedLinesIrregularity'),
    uThicknessVariation: fraction('speedLinesThicknessVariation'),
    uMode: chosen('speedLinesMode', 'directional'),
    uAngle: radians('speedLinesAngle'),
    uCenter: point('speedLinesCenterX', 'speedLinesCenterY'),
    uRegionMode: chosen('speedLinesRegionMode', 'custom'),
    uRegionShape: chosen('speedLinesRegionShape', 'ellipse'),
    uRegionCenter: point('speedLinesRegionX', 'speedLinesRegionY'),
    uRegionSize: [ranged('speedLinesRegionWidth', 0.05, 2), ranged('speedLinesRegionHeight', 0.05, 2)],
    uRegionFeather: ranged('speedLinesRegionFeather', 0, 0.2),
  },
})
