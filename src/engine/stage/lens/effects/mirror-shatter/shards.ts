/*
 * Supplies the mesh and the program that draw a picture as flying shards. The mesh holds nothing
 * but cell, half, face and corner numbers, so one geometry serves any seed, size and progress.
 * From these the vertex program works out where a corner rests and where it has moved to, and the
 * fragment program samples the picture at the resting place, so each shard carries its own piece
 * along. Progress comes from the uniforms alone: with a crack duration of 0.2, an intensity of 0.6
 * gives a `flight` of 0.4 / 0.8 = 0.5.
 */
import { Geometry, GlProgram } from 'pixi.js'
import { RANDOM_FUNCTION } from '../kit/shader-functions'

/** Glass breaks into a web of spokes and rings around the blow. Each cell of the web is two shards. */
const SPOKES = 13
/**
 * Both counts must be whole numbers, since the shader text appends ".0" to them, and the mesh loop
 * relies on the same values. In `crossing`, spoke 13 wraps round to spoke 0, which closes the web.
 * Ring 6 is jittered to 5.65 at the least, which still puts its crossings about 1.17 times `reach`
 * from the blow.
 */
const RINGS = 6

/**
 * Lengths are in units of the object's shorter side, from the centre of the blow. The intensity is the progress:
 * first the cracks run outwards, then the shards burst apart, and then they fly, fall and fade.
 */
const VERTEX = `
// Ring, spoke, and which triangle of the cell.
in vec3 aShard;
// Which corner of the triangle, and 1 for the shard's back face.
in vec2 aCorner;

uniform vec4 uInputSize;
uniform vec4 uOutputFrame;
uniform vec4 uOutputTexture;
uniform mat3 uObjectToInput;
uniform vec2 uObjectSize;
uniform vec2 uCenter;
uniform vec2 uSeedParts;
uniform vec3 uRotation;
uniform float uIntensity;
uniform float uSpread;
uniform float uDepth;
uniform float uZ;
uniform float uGravity;
uniform float uThickness;
uniform float uFade;
uniform float uCrackDuration;
uniform float uBurstDuration;
uniform float uCrackStagger;

out vec2 vTextureCoord;
// Design pixels to each of the three edges.
out vec3 vEdges;
// How far the cracks have come, how loose the shard is, its light from -1 to 1, and its opacity.
out vec4 vState;
out float vIsBack;

const float SPOKES = ${SPOKES}.0;
const float RINGS = ${RINGS}.0;
const float EYE_DISTANCE = 2.5;
${RANDOM_FUNCTION}
float chance(vec2 place, float salt) {
  return random(place * 7.0 + uSeedParts * 3.0 + salt * vec2(37.0, 59.0));
}

vec3 chances(vec2 place, float salt) {
  return vec3(chance(place, salt), chance(place, salt + 1.0), chance(place, salt + 2.0));
}

// A crossing of the web, whose outermost ring lies well beyond the reach.
vec2 crossing(vec2 place, float reach) {
  place.y = mod(place.y + 0.5, SPOKES) - 0.5;
  float ring = place.x < 0.5 ? 0.0 : place.x + 0.7 * (chance(place, 1.0) - 0.5);
  float spoke = place.y + 0.55 * (chance(vec2(0.0, place.y), 2.0) - 0.5) + 0.25 * (chance(place, 3.0) - 0.5);
  float angle = 6.2831853 * spoke / SPOKES;
  return 1.3 * reach * pow(ring / RINGS, 1.7) * vec2(cos(angle), sin(angle));
}

vec3 tumble(vec3 point, vec3 angles) {
  vec3 c = cos(angles);
  vec3 s = sin(angles);
  point.yz = mat2(c.x, s.x, -s.x, c.x) * point.yz;
  point.zx = mat2(c.y, s.y, -s.y, c.y) * point.zx;
  point.xy = mat2(c.z, s.z, -s.z, c.z) * point.xy;
  return point;
}

vec2 toInput(vec2 point, vec2 shape) {
  return (uObjectToInput * vec3(uCenter + point / shape, 1.0)).xy;
}

void main() {
  vec2 shape = uObjectSize / min(uObjectSize.x, uObjectSize.y);
  float reach = length(max(uCenter, 1.0 - uCenter) * shape);
  float unitPixels = length(uObjectToInput[0].xy * uInputSize.xy) / shape.x;

  // The cell is cut along either diagonal. The innermost cells are triangles already, and their first half is empty.
  vec2 cell = aShard.xy;
  float cut = cell.x < 0.5 ? 0.0 : step(0.5, chance(cell, 4.0));
  vec2 a = crossing(cell + vec2(0.0, cut), reach);
  vec2 b = crossing(cell + vec2(1.0, 1.0 - cut), reach);
  vec2 c = crossing(cell + vec2(aShard.z, abs(1.0 - aShard.z - cut)), reach);
  vec3 corner = vec3(equal(vec3(aCorner.x), vec3(0.0, 1.0, 2.0)));
  vec2 resting = a * corner.x + b * corner.y + c * corner.z;
  vec2 middle = (a + b + c) / 3.0;
  float doubleArea = abs((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x));
  vEdges = corner * unitPixels * doubleArea / max(vec3(distance(b, c), distance(c, a), distance(a, b)), 0.00001);

  vec2 shard = cell + vec2(aShard.z * 11.0, 0.0);
  vec3 luck = chances(shard, 5.0);
  float outwards = min(length(middle) / reach, 1.0);
  float crackStart = 0.9 * uCrackStagger * min(length(resting) / reach, 1.0);
  float cracked = (uIntensity / max(uCrackDuration, 0.0001) - crackStart) / (1.0 - 0.9 * uCrackStagger);
  float sinceBurst = max(uIntensity - uCrackDuration, 0.0);
  float burst = smoothstep(0.0, max(uBurstDuration, 0.0001), sinceBurst);
  float flight = sinceBurst / (1.0 - uCrackDuration);
  float travel = 0.07 * burst + 0.93 * flight * mix(1.0, flight, 0.6 * outwards);

  vec3 angles = uRotation * (chances(shard, 8.0) * 2.0 - 1.0) * travel * 1.5;
  vec3 normal = tumble(vec3(0.0, 0.0, 1.0), angles);
  vec3 local = vec3(resting - middle, 0.0);
  vec2 heading = normalize(middle + 0.00001) * (0.3 + 0.6 * luck.x) + 0.3 * (chances(shard, 11.0).xy - 0.5);
  // Added to the resting place, so that unmoved shards meet without a seam.
  vec3 moved = vec3(resting, 0.0) + (tumble(local, angles) - local);
  moved += travel * vec3(heading * uSpread, uZ * 1.5 + uDepth * (luck.y - 0.5) * 1.4);
  moved.y += uGravity * flight * flight * 1.4;
  moved -= aCorner.y * sign(normal.z) * normal * uThickness * 0.025 * burst;
  float perspective = max(1.0 - moved.z / EYE_DISTANCE, 0.15);

  float tilt = dot(normal.xy * sign(normal.z), vec2(-0.6, -0.8));
  float light = 0.9 * tilt + 0.22 * (luck.z - 0.5) * clamp(cracked, 0.0, 1.0);
  float opacity = 1.0 - uFade * smoothstep(0.45 + 0.3 * luck.z, 1.0, flight);
  vState = vec4(cracked, burst, light, opacity);
  vIsBack = aCorner.y;
  vTextureCoord = toInput(resting, shape);

  vec2 pixel = toInput(moved.xy / perspective, shape) * uInputSize.xy + uOutputFrame.xy;
  vec2 onScreen = (2.0 * pixel / uOutputTexture.xy - 1.0) * vec2(1.0, uOutputTexture.z);
  gl_Position = vec4(onScreen, 0.0, 1.0) * perspective;
}
`

/**
 * Colours are premultiplied, hence the tints times `source.a`. The web reaches past the picture,
 * so fragments whose resting place is outside the input are discarded. `edge` is the distance to
 * the nearest side, which draws a dark band with a bright line inside it. While `loose` is 0 the
 * front ignores `edge` and stays opaque, so neighbours show no seam, and the back is invisible.
 * For a loose shard at opacity 0.5 over an opaque pixel, the front keeps 0.5 away from its edges
 * but the back only 0.5 * 0.5^4, about 0.03.
 */
const FRAGMENT = `
precision highp float;
in vec2 vTextureCoord;
in vec3 vEdges;
in vec4 vState;
in float vIsBack;
out vec4 finalColor;

uniform sampler2D uTexture;
uniform vec4 uInputClamp;

const vec3 GLINT = vec3(0.9, 0.97, 1.0);
const vec3 GLASS_EDGE = vec3(0.45, 0.62, 0.66);

void main() {
  if (vTextureCoord != clamp(vTextureCoord, uInputClamp.xy, uInputClamp.zw)) discard;
  vec4 source = texture(uTexture, vTextureCoord);
  float edge = min(vEdges.x, min(vEdges.y, vEdges.z));
  float cracked = clamp(vState.x, 0.0, 1.0);
  float loose = vState.y;

  vec3 color = mix(source.rgb * (1.0 + 0.5 * min(vState.z, 0.0)), GLINT * source.a, 0.55 * max(vState.z, 0.0));
  color *= 1.0 - 0.3 * cracked * (1.0 - smoothstep(1.5, 4.5, edge));
  color = mix(color, GLINT * source.a, 0.8 * cracked * (1.0 - smoothstep(0.4, 1.6 + loose, edge)));
  color = mix(color, GLASS_EDGE * source.a, 0.8 * vIsBack);
  // A loose shard has a smooth edge. Its back face shows only while it is solid, else it would shine through.
  float opacity = mix(1.0, smoothstep(0.0, 1.0, edge), loose) * vState.w;
  opacity *= mix(1.0, loose * pow(vState.w * source.a, 4.0), vIsBack);
  finalColor = vec4(color, source.a) * opacity;
}
`

/**
 * `GlProgram.from` caches by source text, so several filters share one program. The varyings of
 * the two stages must keep matching names and types.
 */
export function shardProgram(): GlProgram {
  return GlProgram.from({ name: 'mirror-shards', vertex: VERTEX, fragment: FRAGMENT })
}

/** The mesh only numbers the shards; their shapes come from the seed. Inner shards are drawn last, in front. */
export function createShardGeometry(): Geometry {
  // Both lists must grow together, three numbers here and two in `corners` for each vertex, or the
  // attributes would slip against each other.
  const shards: number[] = []
  const corners: number[] = []
  // Every vertex gets a depth of 0, so the drawing order alone decides what covers what. Counting
  // down starts at cell 77, which is ring 5 and spoke 12, and ends at the blow. Within a half the
  // back face comes before the front, so that the front covers it.
  for (let cell = RINGS * SPOKES - 1; cell >= 0; cell--) {
    for (const half of [0, 1]) {
      for (const isBack of [1, 0]) {
        for (const corner of [0, 1, 2]) {
          shards.push(Math.floor(cell / SPOKES), cell % SPOKES, half)
          corners.push(corner, isBack)
        }
      }
    }
  }
  // There is no index buffer: each three vertices in a row form a triangle, 78 cells * 2 halves *
  // 2 faces * 3 corners = 936 vertices. The attribute names must match the inputs of `VERTEX`.
  return new Geometry({
    attributes: {
      aShard: { buffer: new Float32Array(shards), format: 'float32x3' },
      aCorner: { buffer: new Float32Array(corners), format: 'float32x2' },
    },
  })
}
