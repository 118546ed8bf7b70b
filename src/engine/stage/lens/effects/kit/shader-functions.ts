/** Valid in both shader stages. It avoids `sin`, whose large arguments give patterns on some phones. */
export const RANDOM_FUNCTION = `
// From 0 up to 1, the same for the same cell.
float random(vec2 cell) {
  vec3 mixed = fract(cell.xyx * vec3(0.1137, 0.1379, 0.0973));
  mixed += dot(mixed, mixed.yzx + 27.19);
  return fract((mixed.x + mixed.y) * mixed.z);
}
`

/**
 * Scene and characters are separate canvases with a filter each. An effect looks like one sheet over both when it
 * depends on nothing but the position, scales what it adds by the pixel's alpha, and keeps that alpha: `paint`,
 * `lighten` and `withAlpha` do so.
 */
export const SHADER_FUNCTIONS = `
const float PI = 3.14159265359;
${RANDOM_FUNCTION}
// Smooth hills about one unit wide, from 0 to 1.
float hills(vec2 position) {
  vec2 cell = floor(position);
  vec2 blend = smoothstep(0.0, 1.0, fract(position));
  return mix(
    mix(random(cell), random(cell + vec2(1.0, 0.0)), blend.x),
    mix(random(cell + vec2(0.0, 1.0)), random(cell + 1.0), blend.x),
    blend.y
  );
}

float clouds(vec2 position) {
  float sum = 0.0;
  float weight = 0.533;
  for (int octave = 0; octave < 4; octave++) {
    sum += hills(position) * weight;
    position = mat2(1.6, 1.2, -1.2, 1.6) * position + 17.0;
    weight *= 0.5;
  }
  return sum;
}

float luma(vec3 color) {
  return dot(color, vec3(0.2126, 0.7152, 0.0722));
}

// 1 at 0, and about a third at the width.
float bell(float offset, float width) {
  return exp(-offset * offset / (width * width));
}

vec2 rotate(vec2 position, float angle) {
  return mat2(cos(angle), sin(angle), -sin(angle), cos(angle)) * position;
}

// Design pixels from the frame's corner.
vec2 pixelPosition() {
  return vTextureCoord * uInputSize.xy;
}

// The frame's size in units of its shorter side, which centredPosition() is measured in.
vec2 frameShape() {
  return uOutputFrame.zw / min(uOutputFrame.z, uOutputFrame.w);
}

vec4 withAlpha(vec3 straight, float alpha) {
  return vec4(clamp(straight, 0.0, 1.0) * alpha, alpha);
}

vec4 paint(vec4 source, vec3 color, float cover) {
  return vec4(mix(source.rgb, color * source.a, clamp(cover, 0.0, 1.0)), source.a);
}

// The screen blend: bright parts do not burn out.
vec4 lighten(vec4 source, vec3 light) {
  return vec4(mix(source.rgb, vec3(source.a), clamp(light, 0.0, 1.0)), source.a);
}

// Red from one side and blue from the other. The alpha follows all three, so that outlines get fringes too.
vec4 sampleSplit(vec2 position, vec2 offset) {
  vec4 red = sampleFrame(position + offset);
  vec4 green = sampleFrame(position);
  vec4 blue = sampleFrame(position - offset);
  return vec4(red.r, green.g, blue.b, max((red.a + green.a + blue.a) / 3.0, max(red.r, max(green.g, blue.b))));
}
`
