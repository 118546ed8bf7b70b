import { StageFilter, type StageFilterOptions } from '@engine/application/render/stage-filter'
import { UniformGroup } from 'pixi.js'

/** An effect is active only when its strength is above this. */
export const ACTIVATION_EPSILON = 0.001

const LENS_FILTER_HEADER = `
// From the middle of the frame, in units of its shorter side.
vec2 centredPosition() {
  return (framePosition() - 0.5) * uOutputFrame.zw / min(uOutputFrame.z, uOutputFrame.w);
}
`

/** A number is a float; an array of 2, 3 or 4 is a vector, and one of 9 a 3 × 3 matrix. */
export type LensUniforms = Record<string, number | Float32Array>

export interface LensFilterOptions<Uniforms extends LensUniforms> extends StageFilterOptions {
  /** The initial values. They are declared for the fragment program, which must not declare them again. */
  uniforms: Uniforms
}

const UNIFORM_TYPES = [
  { length: 1, glsl: 'float', type: 'f32' },
  { length: 2, glsl: 'vec2', type: 'vec2<f32>' },
  { length: 3, glsl: 'vec3', type: 'vec3<f32>' },
  { length: 4, glsl: 'vec4', type: 'vec4<f32>' },
  { length: 9, glsl: 'mat3', type: 'mat3x3<f32>' },
] as const

function describeUniform([name, value]: [string, number | Float32Array]) {
  const length = typeof value === 'number' ? 1 : value.length
  const kind = UNIFORM_TYPES.find((candidate) => candidate.length === length)
  if (!kind) throw new Error(`No uniform type has ${length} numbers: ${name}`)
  return { name, value, ...kind }
}

/** A lens effect's own filter: a fragment program and the values that its entry writes into `uniforms`. */
export class LensFilter<Uniforms extends LensUniforms = LensUniforms> extends StageFilter {
  readonly uniforms: Uniforms

  constructor({ uniforms, fragment, resources, ...options }: LensFilterOptions<Uniforms>) {
    const described = Object.entries(uniforms).map(describeUniform)
    const declarations = described.map(({ glsl, name }) => `uniform ${glsl} ${name};\n`).join('')
    const lensUniforms = new UniformGroup(
      Object.fromEntries(described.map(({ name, value, type }) => [name, { value, type }])),
    )
    super({
      ...options,
      fragment: LENS_FILTER_HEADER + declarations + fragment,
      resources: { ...resources, lensUniforms },
    })
    this.uniforms = { ...uniforms }
    lensUniforms.uniforms = this.uniforms
  }
}
