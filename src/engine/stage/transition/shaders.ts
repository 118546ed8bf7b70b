// Fragment programs for `StageFilter`, whose header declares the inputs. Colours are premultiplied, so scaling all
// four channels fades a pixel.

const COMMON = `
uniform float uProgress;
const float EPSILON = 0.000001;
const float PI = 3.14159265;
`

const STAGE_POSITION = `
uniform mat3 uSceneFromWorld;
uniform vec2 uSceneSize;

vec2 stagePosition() {
  return (uSceneFromWorld * vec3(worldPosition(), 1.0)).xy;
}
`

const SOFT_THRESHOLD = `
uniform float uSoftness;

// The edge travels from before 0 to beyond 1, so that the first frame shows nothing and the last everything.
float revealed(float measure) {
  if (uSoftness <= EPSILON) {
    if (uProgress <= EPSILON) return 0.0;
    return uProgress >= 1.0 - EPSILON ? 1.0 : step(measure, uProgress);
  }
  float edge = mix(-uSoftness, 1.0 + uSoftness, uProgress);
  return 1.0 - smoothstep(edge - uSoftness, edge + uSoftness, measure);
}
`

export const GEOMETRIC_REVEAL_FRAGMENT_SHADER = `${COMMON}${STAGE_POSITION}${SOFT_THRESHOLD}
uniform vec2 uRevealCenter;

void main() {
  float farthestCorner = length(max(uRevealCenter, uSceneSize - uRevealCenter));
  float measure = distance(stagePosition(), uRevealCenter) / max(farthestCorner, EPSILON);
  finalColor = texture(uTexture, vTextureCoord) * revealed(measure);
}
`

export const RADIAL_REVEAL_FRAGMENT_SHADER = `${COMMON}${SOFT_THRESHOLD}
uniform vec2 uRevealCenter;
uniform float uDirection;

void main() {
  vec2 offset = framePosition() - uRevealCenter;
  float fromStraightUp = atan(offset.y, offset.x) + PI / 2.0;
  finalColor = texture(uTexture, vTextureCoord) * revealed(fract(uDirection * fromStraightUp / (2.0 * PI)));
}
`

export const RULE_REVEAL_FRAGMENT_SHADER = `${COMMON}${STAGE_POSITION}
uniform sampler2D uRuleSampler;
uniform float uSoftness;

void main() {
  vec2 position = clamp(stagePosition() / uSceneSize, 0.0, 1.0);
  float rule = dot(texture(uRuleSampler, position).rgb, vec3(0.299, 0.587, 0.114));
  float edge = mix(uSoftness, 1.0 - uSoftness, rule);
  float revealed = uSoftness <= EPSILON
    ? step(rule, uProgress)
    : smoothstep(edge - uSoftness, edge + uSoftness, uProgress);
  finalColor = texture(uTexture, vTextureCoord) * revealed;
}
`

export const MOSAIC_FRAGMENT_SHADER = `
uniform float uPixelSize;

void main() {
  vec2 block = floor(vTextureCoord * uInputSize.xy / max(uPixelSize, 1.0));
  finalColor = sampleFrame((block + 0.5) * uPixelSize / uOutputFrame.zw);
}
`

export const GLITCH_FRAGMENT_SHADER = `${COMMON}
uniform float uStrength;
uniform float uScanlines;

void main() {
  vec2 position = framePosition();
  float band = step(0.72, fract(position.y * uScanlines + 13.0 * uProgress));
  float jitter = 0.5 * sin(97.0 * position.y + 41.0 * uProgress) + 0.5;
  vec2 offset = vec2(uStrength * band * jitter, 0.0);
  vec4 red = sampleFrame(position + offset);
  vec4 green = sampleFrame(position);
  vec4 blue = sampleFrame(position - offset);
  float alpha = max(green.a, max(red.a, blue.a));
  finalColor = vec4(min(vec3(red.r, green.g, blue.b), alpha), alpha);
}
`

export const PAGE_TURN_FRAGMENT_SHADER = `${COMMON}
uniform float uDirection;
uniform float uShadowStrength;

void main() {
  float fromHinge = uDirection > 0.0 ? framePosition().x : 1.0 - framePosition().x;
  float profile = (15.0 * (1.0 - fromHinge) + 4.0 * sin(fromHinge * PI)) / 19.0;
  vec4 color = texture(uTexture, vTextureCoord);
  finalColor = vec4(color.rgb * (1.0 - (1.0 - uProgress) * uShadowStrength * profile), color.a);
}
`
