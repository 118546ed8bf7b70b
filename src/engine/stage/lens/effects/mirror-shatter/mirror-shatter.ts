import { filtersOf } from '@engine/application/render/filter-list'
import { requestRenderInvalidation } from '@engine/application/render/render-invalidation'
import { positiveOr } from '@engine/base/numbers'
import type { CameraState } from '@engine/types/camera'
import type { LensEffectEntry } from '@engine/types/lens'
import {
  type Container,
  Filter,
  type FilterSystem,
  Matrix,
  type Renderer,
  type RenderSurface,
  type Texture,
} from 'pixi.js'
import { LensFilter } from '../../lens-filter'
import { CameraUniforms } from '../kit/camera-uniforms'
import { aboveZero, fraction, point, radians, ranged } from '../kit/camera-values'
import { createShardGeometry, shardProgram } from './shards'
import { ShatterArea } from './shatter-area'

/** Every context allows this much. */
const SAFE_TEXTURE_SIZE = 2048
const LARGEST_TEXTURE_SIZE = 4096
/** The seed goes to the shader in two small parts, because its random numbers degrade with large ones. */
const SEED_BASE = 251

const readSeed = ranged('mirrorShatterSeed', 0, 65_535)
const readSpread = ranged('mirrorShatterSpread', 0, 3)
const readGravity = ranged('mirrorShatterGravity', 0, 3)

const PARAMETER_UNIFORMS = new CameraUniforms({
  uIntensity: fraction('mirrorShatterIntensity'),
  uCenter: point('mirrorShatterCenterX', 'mirrorShatterCenterY'),
  uSpread: readSpread,
  uDepth: ranged('mirrorShatterDepth', 0, 3),
  uZ: ranged('mirrorShatterZ', -2, 2),
  uRotation: [
    radians('mirrorShatterRotateX', 0, 360),
    radians('mirrorShatterRotateY', 0, 360),
    radians('mirrorShatterRotateZ', 0, 360),
  ],
  uGravity: readGravity,
  uThickness: ranged('mirrorShatterThickness', 0, 2),
  uFade: fraction('mirrorShatterFade'),
  uCrackDuration: ranged('mirrorShatterCrackDuration', 0, 0.9),
  uBurstDuration: ranged('mirrorShatterBurstDuration', 0, 0.5),
  uCrackStagger: fraction('mirrorShatterCrackStagger'),
  uSeedParts: [
    (camera) => Math.round(readSeed(camera)) % SEED_BASE,
    (camera) => Math.floor(Math.round(readSeed(camera)) / SEED_BASE),
  ],
})

/** Shows the picture unbroken when there is nothing to lay the shards out by. */
const FRAGMENT = `
void main() {
  finalColor = uObjectSpace > 0.5 ? vec4(0.0) : texture(uTexture, vTextureCoord);
}
`

/**
 * Draws the shards as a mesh after its own pass, which binds input and output. A fragment program would have to try
 * every shard at every pixel.
 */
class MirrorShatterFilter extends LensFilter<{
  uObjectSpace: number
  uObjectSize: Float32Array
  uObjectToInput: Float32Array
}> {
  private readonly area: ShatterArea
  private readonly geometry = createShardGeometry()
  private readonly shards: Filter
  private readonly objectToInput = new Matrix()
  private flightInExtents = 0
  private requestedResolution = 1
  private maximumTextureSize = SAFE_TEXTURE_SIZE
  private measuredRenderer?: Renderer

  constructor(private readonly target: Container) {
    super({
      name: 'mirror-shatter',
      fragment: FRAGMENT,
      clipToViewport: false,
      uniforms: {
        ...PARAMETER_UNIFORMS.create(),
        uObjectSpace: 0,
        uObjectSize: new Float32Array(2),
        uObjectToInput: new Float32Array(9),
      },
    })
    this.area = new ShatterArea(target)
    this.shards = new Filter({ glProgram: shardProgram(), resources: { lensUniforms: this.resources.lensUniforms } })
    // The renderer reads both at every draw. They depend on where the object stands by then.
    Object.defineProperties(this, {
      padding: { get: () => this.area.padding(this.flightInExtents) },
      resolution: {
        get: () => this.fittingResolution(),
        set: (resolution: unknown) => {
          this.requestedResolution = positiveOr(resolution, 1)
        },
      },
    })
  }

  follow(camera: CameraState): void {
    PARAMETER_UNIFORMS.write(this.uniforms, camera)
    this.flightInExtents = 0.5 + 0.8 * readSpread(camera) + 0.5 * readGravity(camera)
  }

  override apply(system: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    const { renderer } = system
    this.measureContext(renderer)
    const isMapped = this.area.mapToStage(this.objectToInput)
    this.uniforms.uObjectSpace = isMapped ? 1 : 0
    super.apply(system, input, output, clear)
    if (!isMapped) return

    const [originX = 0, originY = 0] = this.worldOrigin
    this.objectToInput.translate(-originX, -originY).scale(1 / input.source.width, 1 / input.source.height)
    this.objectToInput.toArray(true, this.uniforms.uObjectToInput)
    this.uniforms.uObjectSize[0] = this.area.bounds.width
    this.uniforms.uObjectSize[1] = this.area.bounds.height
    // Group 0 is the renderer's: the input texture and the frames of the pass above.
    if (this.groups[0]) this.shards.groups[0] = this.groups[0]
    renderer.encoder.draw({ geometry: this.geometry, shader: this.shards, state: this._state })
  }

  override destroy(): void {
    this.shards.destroy()
    this.geometry.destroy(true)
    super.destroy()
  }

  /** Lowered where the padded picture would not fit into a texture. */
  private fittingResolution(): number {
    let padding = 0
    for (const filter of filtersOf(this.target)) if (filter !== this) padding += filter.padding
    const side = this.area.extent() + 2 * (padding + this.padding) + 4
    return Math.min(this.requestedResolution, (0.95 * this.maximumTextureSize) / side)
  }

  private measureContext(renderer: Renderer): void {
    if (renderer === this.measuredRenderer || !('gl' in renderer)) return
    this.measuredRenderer = renderer
    const before = this.fittingResolution()
    const limit = positiveOr(renderer.gl.getParameter(renderer.gl.MAX_TEXTURE_SIZE), 0)
    this.maximumTextureSize = limit >= LARGEST_TEXTURE_SIZE ? LARGEST_TEXTURE_SIZE : SAFE_TEXTURE_SIZE
    if (this.fittingResolution() > before) requestRenderInvalidation(this.target)
  }
}

/** Cracks each picture on the stage like a mirror and throws its shards. The intensity is how far that has gone. */
export const mirrorShatterEffect: LensEffectEntry<MirrorShatterFilter> = {
  id: 'mirrorShatter',
  coordinateSpace: 'object',
  isActive: aboveZero('mirrorShatterIntensity'),
  createFilter: (target) => new MirrorShatterFilter(target),
  applyParams: (filter, camera) => filter.follow(camera),
}
