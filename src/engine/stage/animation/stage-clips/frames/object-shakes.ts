import { getOrCreate } from '@engine/base/maps'
import { willStartStageAnimationShake } from '@engine/content/stage/clip-event'
import { stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import { sampleShakeOffset, shakeEnvelope } from '@engine/content/stage/shake'
import type { StageDirectorApi, StageSceneState } from '@engine/types/stage'
import type { StageAnimationEvent, StageAnimationObjectShakeEvent } from '@engine/types/stage-clip'
import { expandToSpriteTargets } from '../targets'
import type { ClipObjects } from './clip-objects'
import type { ClipSprite } from './clip-sprite'

/** The object shakes of one clip. They depend on the time alone, so any moment of them can be sampled. */
export class ObjectShakes {
  /** The sum of this frame's shakes. */
  private readonly offsets = new Map<ClipSprite, { x: number; y: number }>()
  private readonly shakes: { event: StageAnimationObjectShakeEvent; sprites: ClipSprite[] }[]
  /** The scene whose layers the shakes of scenes were expanded to. */
  private scene?: StageSceneState

  constructor(
    private readonly director: StageDirectorApi,
    private readonly objects: ClipObjects,
    events: readonly StageAnimationEvent[],
  ) {
    this.shakes = events.flatMap((event) =>
      event.type === 'objectShake' && willStartStageAnimationShake(event) ? { event, sprites: [] } : [],
    )
  }

  apply(timeMs: number): void {
    this.followScene()
    this.clear()
    for (const { event, sprites } of this.shakes) {
      const elapsedMs = timeMs - event.time
      if (elapsedMs < 0 || elapsedMs >= event.duration) continue
      const amplitude = event.amplitude * shakeEnvelope(elapsedMs / event.duration, event.falloff)
      const offset = sampleShakeOffset({ ...event, elapsedMs, amplitude })
      for (const sprite of sprites) {
        const sum = getOrCreate(this.offsets, sprite, () => ({ x: 0, y: 0 }))
        sum.x += offset.x
        sum.y += offset.y
      }
    }
    this.write()
  }

  /** Leaves every sprite at its own place. */
  restore(): void {
    this.clear()
    this.write()
  }

  private clear(): void {
    for (const sum of this.offsets.values()) sum.x = sum.y = 0
  }

  private write(): void {
    for (const [sprite, { x, y }] of this.offsets) sprite.shake(x, y)
  }

  private followScene(): void {
    const { scene } = this.director.getSnapshot()
    if (scene === this.scene) return
    this.scene = scene
    for (const shake of this.shakes) {
      shake.sprites = stageAnimationTrackTargets(shake.event)
        .flatMap((target) => expandToSpriteTargets(target, scene))
        .map((target) => this.objects.spriteOf(target))
    }
  }
}
