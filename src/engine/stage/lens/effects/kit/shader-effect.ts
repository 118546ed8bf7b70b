import type { CameraState } from '@engine/types/camera'
import type { LensEffectEntry, LensTime } from '@engine/types/lens'
import { LensFilter, type LensUniforms } from '../../lens-filter'
import { CameraUniforms, type UniformSources } from './camera-uniforms'
import type { CameraValue } from './camera-values'
import { SHADER_FUNCTIONS } from './shader-functions'

export interface ShaderEffect {
  id: string
  /** May call the `SHADER_FUNCTIONS`, and read its uniforms without declaring them. */
  fragment: string
  uniforms: UniformSources
  isActive(camera: CameraState): boolean
  /** Keeps the program's `uTime` (seconds) and `uSeed` (new on every frame) running. */
  animated?: boolean
  /** How fast `uTime` runs. Default 1. */
  speed?: CameraValue
}

/** An effect that is one pass of one fragment program, whose uniforms are read off the camera. */
export function shaderEffect(effect: ShaderEffect): LensEffectEntry<LensFilter> {
  const { entry, filterOptions } = prepareShaderEffect(effect)
  return { ...entry, createFilter: () => new LensFilter(filterOptions()) }
}

/** For effects whose filter is a subclass of `LensFilter`: the entry without `createFilter`, and what that needs. */
export function prepareShaderEffect({ id, fragment, uniforms, isActive, animated, speed }: ShaderEffect) {
  const cameraUniforms = new CameraUniforms(uniforms)
  const entry: Omit<LensEffectEntry<LensFilter>, 'createFilter'> = {
    id,
    isActive,
    applyParams: (filter, camera) => cameraUniforms.write(filter.uniforms, camera),
    animate: animated ? writeTime : undefined,
    speed,
  }
  const filterOptions = (): { name: string; fragment: string; uniforms: LensUniforms } => ({
    name: id,
    fragment: SHADER_FUNCTIONS + fragment,
    uniforms: { ...cameraUniforms.create(), ...(animated && { uTime: 0, uSeed: 0 }) },
  })
  return { entry, filterOptions }
}

function writeTime({ uniforms }: LensFilter, { seconds, seed }: LensTime): void {
  uniforms.uTime = seconds
  uniforms.uSeed = seed
}
