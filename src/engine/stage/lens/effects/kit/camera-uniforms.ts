import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import type { CameraState } from '@engine/types/camera'
import type { LensUniforms } from '../../lens-filter'
import type { CameraValue } from './camera-values'

/** By uniform name: one value for a float, a list for a vector. */
export type UniformSources = Record<string, CameraValue | readonly CameraValue[]>

/** The uniforms of a program that follow the camera. */
export class CameraUniforms {
  private readonly sources: { name: string; source: UniformSources[string] }[]

  constructor(sources: UniformSources) {
    this.sources = Object.entries(sources).map(([name, source]) => ({ name, source }))
  }

  /** The values for a new filter. */
  create(): LensUniforms {
    return Object.fromEntries(
      this.sources.map(({ name, source }) => [
        name,
        typeof source === 'function'
          ? source(DEFAULT_CAMERA)
          : Float32Array.from(source, (read) => read(DEFAULT_CAMERA)),
      ]),
    )
  }

  write(uniforms: Record<string, unknown>, camera: CameraState): void {
    for (const { name, source } of this.sources) {
      const current = uniforms[name]
      if (typeof source === 'function') uniforms[name] = source(camera)
      else if (current instanceof Float32Array) {
        for (let part = 0; part < source.length; part++) current[part] = source[part]?.(camera) ?? 0
      }
    }
  }
}
