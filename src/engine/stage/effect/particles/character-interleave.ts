import { requestRenderInvalidation } from '@engine/application/render/render-invalidation'
import { placeNextTo } from '@engine/application/render/stage-order'
import type { CharacterDepthSlot } from '@engine/types/stage'
import { Container } from 'pixi.js'

/** Sorts particles between the characters: right above each character stands a bucket, in the character's layer. */
export class ParticleCharacterInterleave {
  private readonly buckets: Container[] = []
  private distances: number[] = []
  private isTouched = false

  /** @param home Holds the particles that are behind every character. */
  constructor(private readonly home: Container) {}

  get containers(): readonly Container[] {
    return this.buckets
  }

  /** `slots` run from back to front. */
  sync(slots: readonly CharacterDepthSlot[]): void {
    const usable = slots.filter((slot) => slot.displayObject.parent === slot.parent && Number.isFinite(slot.distance))
    this.distances = usable.map(({ distance }) => distance)
    this.releaseBucketsFrom(usable.length)
    for (const [index, { displayObject }] of usable.entries()) {
      this.buckets[index] ??= new Container()
      placeNextTo(this.buckets[index], displayObject, 'after')
    }
  }

  place(object: Container, depth: number): void {
    let fartherCount = 0
    for (const distance of this.distances) if (distance > depth) fartherCount++
    const target = (fartherCount > 0 && this.buckets[fartherCount - 1]) || this.home
    if (object.parent === target) return
    target.addChild(object)
    this.isTouched = true
  }

  /** The character layer draws only when asked to. */
  invalidate(): void {
    for (const bucket of this.buckets) {
      if (this.isTouched || bucket.children.length > 0) requestRenderInvalidation(bucket)
    }
    this.isTouched = false
  }

  dispose(): void {
    this.distances = []
    this.releaseBucketsFrom(0)
  }

  private releaseBucketsFrom(index: number): void {
    for (const bucket of this.buckets.splice(index)) {
      // At the engine's end the character layer goes first, with all that stands in it.
      if (bucket.destroyed) continue
      for (const child of bucket.removeChildren()) this.home.addChild(child)
      requestRenderInvalidation(bucket)
      bucket.destroy()
    }
  }
}
