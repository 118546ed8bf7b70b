/*
 * Cuts the shape of a stage mask out of whatever display object carries the filter.
 * updateDefinition turns the mask's percentages and design lengths into stage pixels and writes
 * them to the uniforms. For each fragment the shader moves the stage position into the unrotated
 * box, works out a coverage there, flips it for masks that act outside, and multiplies the
 * object's colour by it. Until updateDefinition has run, the uniforms are zero, and a zero
 * uOpacity leaves the object uncut.
 */
import { StageFilter } from '@engine/application/render/stage-filter'
import type { Size } from '@engine/base/coordinates'
import { positiveOr } from '@engine/base/numbers'
import { computeDesignScale } from '@engine/content/stage/design-scale'
import type { StageMaskDefinition } from '@engine/types/stage-mask'
import { DEG_TO_RAD, Texture, UniformGroup } from 'pixi.js'

/**
 * The shader tells the codes apart with thresholds of 0.5 and 1.5, so the values matter. Both
 * rectangles share 0, because a plain one is just a rounded one with radius 0.
 */
const SHAPE_CODES = { rect: 0, 'rounded-rect': 0, ellipse: 1, image: 2 }

/** All lengths are pixels of the stage; `p` is a point relative to the centre of the unrotated box. */
const STAGE_MASK_FRAGMENT_SHADER = `
uniform sampler2D uMaskSampler;
uniform vec2 uCenter;
uniform vec2 uHalfSize;
uniform vec2 uImageSize;
uniform float uShape;
uniform float uOutside;
uniform float uRotation;
uniform float uRadius;
uniform float uFeather;
uniform float uOpacity;
uniform float uLuma;

const float EPSILON = 0.0001;

float distanceToOutline(vec2 p) {
  if (uShape > 0.5) return (length(p / uHalfSize) - 1.0) * min(uHalfSize.x, uHalfSize.y);
  vec2 q = abs(p) - uHalfSize + uRadius;
  return length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - uRadius;
}

float geometryCoverage(vec2 p) {
  float outward = distanceToOutline(p);
  return 1.0 - (uFeather > EPSILON ? smoothstep(-uFeather, uFeather, outward) : step(0.0, outward));
}

// The texel is premultiplied, so its luma already holds its alpha. A covering image is cut off at the box.
float sampleImage(vec2 p) {
  vec4 texel = texture(uMaskSampler, p / uImageSize + 0.5);
  vec2 within = step(abs(p), min(uHalfSize, uImageSize * 0.5));
  return within.x * within.y * mix(texel.a, dot(texel.rgb, vec3(0.2126, 0.7152, 0.0722)), uLuma);
}

float imageCoverage(vec2 p) {
  if (uFeather <= EPSILON) return sampleImage(p);
  // With its turn in the loop, the centre counts four times.
  float sum = 3.0 * sampleImage(p);
  for (int x = -1; x <= 1; x++) {
    for (int y = -1; y <= 1; y++) sum += sampleImage(p + vec2(float(x), float(y)) * uFeather);
  }
  return sum / 12.0;
}

void main() {
  float sine = sin(uRotation);
  float cosine = cos(uRotation);
  vec2 p = mat2(cosine, -sine, sine, cosine) * (worldPosition() - uCenter);
  float coverage = uShape > 1.5 ? imageCoverage(p) : geometryCoverage(p);
  coverage = mix(coverage, 1.0 - coverage, uOutside);
  finalColor = texture(uTexture, vTextureCoord) * mix(1.0, coverage, uOpacity);
}
`

/**
 * The keys must match the uniform names that the shader declares.
 */
function createUniforms() {
  const float = () => ({ value: 0, type: 'f32' as const })
  // A factory, because updateDefinition fills these arrays in place; one shared array would make
  // centre and sizes overwrite each other.
  const pair = () => ({ value: new Float32Array(2), type: 'vec2<f32>' as const })
  return new UniformGroup({
    uCenter: pair(),
    uHalfSize: pair(),
    uImageSize: pair(),
    uShape: float(),
    uOutside: float(),
    uRotation: float(),
    uRadius: float(),
    uFeather: float(),
    uOpacity: float(),
    uLuma: float(),
  })
}

/** Cuts a mask's shape out of one display object. The shape is laid out on the stage, wherever the object is. */
export class StageMaskFilter extends StageFilter {
  /** Keeps the filter last in every filter list. */
  readonly isStageMaskFilter = true
  private readonly maskUniforms: ReturnType<typeof createUniforms>['uniforms']

  /**
   * The uniform group is made before super, which needs it, and the field is set after, when
   * `this` exists. The white source gives the sampler something to bind for shapes without an
   * image.
   */
  constructor() {
    const maskUniforms = createUniforms()
    super({
      name: 'stage-mask',
      fragment: STAGE_MASK_FRAGMENT_SHADER,
      resources: { maskUniforms, uMaskSampler: Texture.WHITE.source },
    })
    this.maskUniforms = maskUniforms.uniforms
  }

  /**
   * Leaving out the texture binds white again, so a mask that changes from an image to a plain
   * shape no longer samples the old image.
   */
  updateDefinition(definition: StageMaskDefinition, canvas: Size, texture: Texture = Texture.WHITE): void {
    const { shape } = definition
    const uniforms = this.maskUniforms
    const designScale = computeDesignScale(canvas.width, canvas.height)
    const width = (definition.width * canvas.width) / 100
    const height = (definition.height * canvas.height) / 100
    const image = fitImage(definition.imageFit, texture, { width, height })
    uniforms.uCenter.set([(definition.centerX * canvas.width) / 100, (definition.centerY * canvas.height) / 100])
    uniforms.uHalfSize.set([width / 2, height / 2])
    uniforms.uImageSize.set([image.width, image.height])
    uniforms.uShape = SHAPE_CODES[shape]
    uniforms.uOutside = Number(definition.visibility === 'outside')
    // The shader turns the fragment back instead of turning the box. At 90 degrees, a point right
    // of the centre is tested against the top of the box.
    uniforms.uRotation = definition.rotation * DEG_TO_RAD
    // Held to half the shorter side, or the corner arcs would overlap: a 200 by 100 box with
    // radius 80 gets 50.
    uniforms.uRadius = shape === 'rounded-rect' ? Math.min(definition.radius * designScale, width / 2, height / 2) : 0
    // For rectangles and ellipses the soft edge reaches this far to both sides of the outline.
    // With 10, coverage is 1 at 10 pixels inside, 0.5 on the outline and 0 at 10 pixels outside.
    uniforms.uFeather = definition.feather * designScale
    // Weakens the cut, not the object: at 0.5 a fragment without coverage keeps half its colour.
    uniforms.uOpacity = definition.opacity
    uniforms.uLuma = Number(definition.imageChannel === 'luma')
    this.resources.uMaskSampler = texture.source
  }
}

/**
 * Gives the drawn size of the image, not of the box. A 100 by 100 image in a 400 by 200 box
 * becomes 400 by 400 with 'cover', where the shader trims the overhang, and otherwise 200 by 200,
 * which leaves the sides without coverage.
 */
function fitImage(fit: StageMaskDefinition['imageFit'], texture: Texture, box: Size): Size {
  if (fit === 'stretch') return box
  // A side of zero would make the ratios below infinite, hence the fallback of 1.
  const width = positiveOr(texture.width, 1)
  const height = positiveOr(texture.height, 1)
  const scale = (fit === 'cover' ? Math.max : Math.min)(box.width / width, box.height / height)
  return { width: width * scale, height: height * scale }
}
