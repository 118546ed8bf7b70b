/*
 * Softens the outline of a layered portrait in two passes. The first turns the picture into a mask
 * of covered pixels and blurs it along the content's x axis into a pooled texture. The second
 * blurs that mask along the y axis and multiplies the picture by the result. Before both, `apply`
 * writes the steps from the content's current transform into arrays that the uniform groups share.
 */
import { StageFilter } from '@engine/application/render/stage-filter'
import {
  type Container,
  type FilterSystem,
  Matrix,
  type RenderSurface,
  Texture,
  TexturePool,
  UniformGroup,
} from 'pixi.js'

const STEPS_PER_RADIUS = 4

/** A Gaussian of nine taps along `uStep`, over the function `coverageAt` that each pass declares before it. */
const BLURRED_COVERAGE = `
uniform vec2 uStep;

float tapPair(float steps) {
  vec2 offset = steps * uStep * uInputSize.zw;
  return coverageAt(vTextureCoord + offset) + coverageAt(vTextureCoord - offset);
}

float blurredCoverage() {
  return 0.204162 * coverageAt(vTextureCoord) + 0.180174 * tapPair(1.0) + 0.123832 * tapPair(2.0)
    + 0.066282 * tapPair(3.0) + 0.027631 * tapPair(4.0);
}
`

/**
 * Counts whatever lies outside the input area as uncovered. The clamp runs through the centres of
 * the outer texels, hence the half texel added on each side.
 */
const INSIDE = `
float inside(vec2 at) {
  vec2 within = step(uInputClamp.xy - 0.5 * uInputSize.zw, at) * step(at, uInputClamp.zw + 0.5 * uInputSize.zw);
  return within.x * within.y;
}
`

const HORIZONTAL_PASS = `${INSIDE}
float coverageAt(vec2 at) {
  return inside(at) * step(0.001, texture(uTexture, at).a);
}
${BLURRED_COVERAGE}
void main() {
  finalColor = vec4(blurredCoverage());
}
`

const VERTICAL_PASS = `${INSIDE}
uniform sampler2D uCoverage;

float coverageAt(vec2 at) {
  return inside(at) * texture(uCoverage, at).a;
}
${BLURRED_COVERAGE}
void main() {
  finalColor = texture(uTexture, vTextureCoord) * smoothstep(0.5, 1.0, blurredCoverage());
}
`

const stepUniforms = (step: Float32Array) => new UniformGroup({ uStep: { value: step, type: 'vec2<f32>' } })

/** Fades a silhouette towards its edge. The radius is in the content's own pixels, so it scales and turns with it. */
export class FeatherAlphaFilter extends StageFilter {
  private readonly horizontalPass: StageFilter
  private readonly horizontalStep = new Float32Array(2)
  private readonly verticalStep: Float32Array
  private readonly transform = new Matrix()

  constructor(
    private readonly content: Container,
    private readonly radius: number,
  ) {
    // Made before `super`, because `this` cannot be used until then.
    const verticalStep = new Float32Array(2)
    super({
      name: 'feather-vertical',
      fragment: VERTICAL_PASS,
      resources: { featherUniforms: stepUniforms(verticalStep), uCoverage: Texture.EMPTY.source },
      resolution: 'inherit',
      // Cut to the screen, a portrait that reaches beyond it would fade along the screen's edge.
      clipToViewport: false,
    })
    this.verticalStep = verticalStep
    this.horizontalPass = new StageFilter({
      name: 'feather-horizontal',
      fragment: HORIZONTAL_PASS,
      resources: { featherUniforms: stepUniforms(this.horizontalStep) },
    })
  }

  override apply(system: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    const { a, b, c, d } = this.content.getGlobalTransform(this.transform, true)
    const step = this.radius / STEPS_PER_RADIUS
    // The first two matrix entries are the content's x axis on screen. With radius 8 and scale 3,
    // the step is 8 / 4 * 3 = 6 pixels, and the fourth tap lies 24 pixels away.
    this.horizontalStep[0] = a * step
    this.horizontalStep[1] = b * step
    this.verticalStep[0] = c * step
    this.verticalStep[1] = d * step

    const coverage = TexturePool.getSameSizeTexture(input)
    // Clears the target first, as a pooled texture may still hold an earlier picture.
    this.horizontalPass.apply(system, input, coverage, true)
    this.resources.uCoverage = coverage.source
    super.apply(system, input, output, clear)
    // Lets go of the texture before the pool can hand it to someone else.
    this.resources.uCoverage = Texture.EMPTY.source
    TexturePool.returnTexture(coverage)
  }

  override destroy(): void {
    this.horizontalPass.destroy()
    super.destroy()
  }
}
