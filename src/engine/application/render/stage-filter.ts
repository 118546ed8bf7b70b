import './renderer-defaults'
import {
  defaultFilterVert,
  Filter,
  type FilterOptions,
  type FilterSystem,
  GlProgram,
  type RenderSurface,
  type Texture,
  UniformGroup,
} from 'pixi.js'

/** Stands before the fragment program of every `StageFilter`, which writes its result to `finalColor`. */
const STAGE_FILTER_HEADER = `
precision highp float;
in vec2 vTextureCoord;
out vec4 finalColor;

uniform sampler2D uTexture;
uniform vec4 uInputSize;
uniform vec4 uInputClamp;
uniform vec4 uOutputFrame;
uniform vec2 uWorldOrigin;

// 0 to 1 across the filtered area. The bare texture coordinate ends earlier: input textures are pooled and larger.
vec2 framePosition() {
  return vTextureCoord * uInputSize.xy / uOutputFrame.zw;
}

// Design pixels on the layer's canvas.
vec2 worldPosition() {
  return uWorldOrigin + vTextureCoord * uInputSize.xy;
}

// The input at a frame position, held inside the filtered area.
vec4 sampleFrame(vec2 position) {
  return texture(uTexture, clamp(position * uOutputFrame.zw * uInputSize.zw, uInputClamp.xy, uInputClamp.zw));
}

// Inputs are premultiplied, and so must the result be.
vec3 straightColor(vec4 color) {
  return color.a > 0.0 ? color.rgb / color.a : vec3(0.0);
}
`

export interface StageFilterOptions extends FilterOptions {
  name: string
  /** The program without the header's declarations. */
  fragment: string
  /** Uniform groups and textures by name. */
  resources?: Record<string, unknown>
}

/** The renderer keeps the filtered area to itself; `uOutputFrame` tells it only to a lone, un-nested filter. */
interface FilterSystemInternals {
  _activeFilterData: { bounds: { minX: number; minY: number } }
}

/** The base of the engine's own filters: they know where they are, however they are chained or nested. */
export class StageFilter extends Filter {
  /** Where the filtered area of the last pass began, in design pixels. */
  protected readonly worldOrigin: Float32Array

  constructor({ name, fragment, resources, ...options }: StageFilterOptions) {
    const worldOrigin = new Float32Array(2)
    super({
      ...options,
      glProgram: GlProgram.from({ name, vertex: defaultFilterVert, fragment: STAGE_FILTER_HEADER + fragment }),
      resources: {
        ...resources,
        stageUniforms: new UniformGroup({ uWorldOrigin: { value: worldOrigin, type: 'vec2<f32>' } }),
      },
    })
    this.worldOrigin = worldOrigin
  }

  override apply(system: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    const { bounds } = (system as unknown as FilterSystemInternals)._activeFilterData
    this.worldOrigin[0] = bounds.minX
    this.worldOrigin[1] = bounds.minY
    super.apply(system, input, output, clear)
  }
}
