/*
 * Keeps the filters of one effect in step with the containers it covers. `sync` unmounts filters
 * whose container has left, makes the missing ones and writes the camera into those that do not
 * hold it yet. An effect that animates joins the clock on construction, and `advance` then moves
 * one time shared by its filters. `destroy` leaves the clock for good, since nothing but the
 * constructor joins it.
 */
import { attachFilter, detachFilter, markAsLens } from '@engine/application/render/filter-list'
import {
  registerContinuousRender,
  requestRenderInvalidation,
  unregisterContinuousRender,
} from '@engine/application/render/render-invalidation'
import type { CameraState } from '@engine/types/camera'
import type { LensEffectEntry } from '@engine/types/lens'
import type { Container, Filter } from 'pixi.js'
import type { ClockFollower, FilterClock } from './filter-clock'

/**
 * An entry's own `destroy` replaces the filter's, so it has to do the whole job.
 */
export function destroyLensFilter(entry: LensEffectEntry, filter: Filter): void {
  if (entry.destroy) entry.destroy(filter)
  else filter.destroy()
}

/** The filters of one active effect under one camera state, one on each container, and the time they share. */
export class MountedEffect implements ClockFollower {
  private readonly filters = new Map<Container, Filter>()
  private readonly time = { seconds: 0, seed: 0 }
  private speed = 1
  /** The record whose values all filters hold. Camera records are never edited. */
  private written?: CameraState

  constructor(
    private readonly entry: LensEffectEntry,
    private readonly chainPlace: number,
    private readonly clock: FilterClock,
  ) {
    if (entry.animate) clock.add(this)
  }

  sync(containers: ReadonlySet<Container>, camera: CameraState, resolution: number): void {
    for (const [container, filter] of this.filters) {
      if (!containers.has(container)) this.unmount(container, filter)
    }
    for (const container of containers) {
      const mounted = this.filters.get(container)
      const filter = mounted ?? this.createFilter(container)
      filter.resolution = resolution
      // The comparison is by identity, so a repeated record costs no write; a filter made just now
      // still needs its first values.
      if (!mounted || camera !== this.written) {
        this.entry.applyParams(filter, camera)
        requestRenderInvalidation(container)
      }
      attachFilter(container, filter)
    }
    this.speed = this.entry.speed?.(camera) ?? 1
    this.written = camera
  }

  advance(stepSeconds: number, seed: number): void {
    // Speed scales the step and not the total, so a change of speed cannot make the picture jump:
    // half a second at 1 and half at 2 give 1.5.
    this.time.seconds += stepSeconds * this.speed
    this.time.seed = seed
    for (const filter of this.filters.values()) this.entry.animate?.(filter, this.time)
  }

  destroy(): void {
    this.clock.remove(this)
    for (const [container, filter] of this.filters) this.unmount(container, filter)
  }

  private createFilter(container: Container): Filter {
    const filter = this.entry.createFilter(container)
    this.filters.set(container, filter)
    markAsLens(filter, this.chainPlace)
    if (this.entry.animate) {
      registerContinuousRender(filter)
      // A filter that joins late starts at the shared time instead of showing its initial state
      // until the next step.
      this.entry.animate(filter, this.time)
    }
    return filter
  }

  private unmount(container: Container, filter: Filter): void {
    this.filters.delete(container)
    detachFilter(container, filter)
    unregisterContinuousRender(filter)
    destroyLensFilter(this.entry, filter)
  }
}
