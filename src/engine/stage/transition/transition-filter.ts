import { StageFilter } from '@engine/application/render/stage-filter'
import type { Point, Size } from '@engine/base/coordinates'
import {
  type Container,
  type FilterSystem,
  Matrix,
  type RenderSurface,
  type Texture,
  type UniformData,
  UniformGroup,
} from 'pixi.js'

export interface TransitionFilterOptions {
  name: string
  fragment: string
  /** Besides `uProgress`, which every transition has. */
  uniforms: Record<string, number | Point>
  /** For programs that measure on the stage: gives them `uSceneFromWorld` and `uSceneSize`. */
  stage?: Size & { container: Container }
  rule?: Texture
}

function declareUniform(value: number | Point): UniformData {
  return typeof value === 'number' ? { value, type: 'f32' } : { value: [value.x, value.y], type: 'vec2<f32>' }
}

/** Runs one of the transition programs. */
export class TransitionFilter extends StageFilter {
  private readonly uniforms: Record<string, unknown>
  private readonly sceneFromWorld: Matrix
  private readonly container: Container | undefined

  constructor({ name, fragment, uniforms, stage, rule }: TransitionFilterOptions) {
    const sceneFromWorld = new Matrix()
    const uSceneSize = { x: Math.max(1, stage?.width ?? 1), y: Math.max(1, stage?.height ?? 1) }
    const values = Object.entries({ uProgress: 0, uSceneSize, ...uniforms })
    const transitionUniforms = new UniformGroup({
      ...Object.fromEntries(values.map(([uniform, value]) => [uniform, declareUniform(value)])),
      uSceneFromWorld: { value: sceneFromWorld, type: 'mat3x3<f32>' },
    })
    super({ name, fragment, resources: { transitionUniforms, ...(rule && { uRuleSampler: rule.source }) } })
    this.uniforms = transitionUniforms.uniforms
    this.sceneFromWorld = sceneFromWorld
    this.container = stage?.container
  }

  set(uniforms: Record<string, number>): void {
    Object.assign(this.uniforms, uniforms)
  }

  override apply(system: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    // Taken while drawing, because the camera may move the container after the transition's own step.
    if (this.container) this.sceneFromWorld.copyFrom(this.container.worldTransform).invert()
    super.apply(system, input, output, clear)
  }
}
