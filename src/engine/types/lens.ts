import type { Container, Filter } from 'pixi.js'
import type { CameraState, CameraTarget } from './camera'

/** The same for all filters of one effect under one camera state, so that scene and characters match. */
export interface LensTime {
  /** Since the effect came on, scaled by its `speed`. */
  readonly seconds: number
  /** From 0 up to 1, new on every animation frame. */
  readonly seed: number
}

/** One lens effect: it turns a group of camera fields into a filter. */
export interface LensEffectEntry<EffectFilter extends Filter = Filter> {
  readonly id: string
  /** "object" mounts a filter on each stage object of a target instead of on the target's containers. */
  readonly coordinateSpace?: 'object'
  /** The only targets that the effect may cover. */
  readonly targets?: readonly CameraTarget[]
  isActive(camera: CameraState): boolean
  createFilter(container: Container): EffectFilter
  /** Runs on every frame of a camera move, so it writes in place and allocates nothing. */
  applyParams(filter: EffectFilter, camera: CameraState): void
  /** Makes the effect continuous. Called for a new filter, and then by the filter clock before every frame. */
  animate?(filter: EffectFilter, time: LensTime): void
  /** How fast the effect's time runs; negative is backwards. Default 1. */
  speed?(camera: CameraState): number
  /** Default: the filter's own `destroy`. */
  destroy?(filter: EffectFilter): void
  /** Resolves when the files that its filters have asked for have arrived or failed. */
  whenLoaded?(): Promise<unknown>
  /** Releases what the filters of this entry shared, when the engine ends. */
  dispose?(): void
}
