import { getOrCreate } from '@engine/base/maps'
import { willStartStageAnimationShake } from '@engine/content/stage/clip-event'
import { stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import { sampleShakeOffset, shakeEnvelope } from '@engine/content/stage/shake'
import type { StageDirectorApi, StageSceneState } from '@engine/types/stage'
import type { StageAnimationEvent, StageAnimationObjectShakeEvent } from '@engine/types/stage-clip'
import { expandToSpriteTargets } from '../targets'
import type { ClipObjects } from './clip-objects'
import type { ClipScenes } from './clip-scenes'
import type { ClipSprite } from './clip-sprite'

/** One axis of one shaken sprite. */
class ShakenAxis {
  /** The position without any shake; unknown until the sprite is on stage. */
  private clean?: number
  /** The sum of this frame's shakes. */
  private offset?: number
  private isDisplaced = false

  constructor(
    private readonly sprite: ClipSprite,
    private readonly axis: 'x' | 'y',
  ) {
    if (sprite.isPresent) this.clean = sprite.read(axis)
  }

  add(offset: number): void {
    this.offset = (this.offset ?? 0) + offset
  }

  /** Adds the frame's shakes to what the tracks have set. The first frame without one sets the clean position. */
  fold(): void {
    const { sprite, axis, offset } = this
    this.offset = undefined
    if (!sprite.isPresent) return
    this.clean = sprite.pending(axis) ?? this.clean ?? sprite.read(axis)
    if (offset !== undefined || this.isDisplaced) sprite.set(axis, this.clean + (offset ?? 0))
    this.isDisplaced = offset !== undefined
  }
}

interface ShakenSprite {
  x: ShakenAxis
  y: ShakenAxis
}

/** The object shakes of one clip. They depend on the time alone, so any moment of them can be sampled. */
export class ObjectShakes {
  private readonly shaken = new Map<ClipSprite, ShakenSprite>()
  private readonly shakes: { event: StageAnimationObjectShakeEvent; sprites: ShakenSprite[] }[]
  /** The scene whose layers the shakes of scenes were expanded to. */
  private scene?: StageSceneState

  constructor(
    private readonly director: StageDirectorApi,
    private readonly objects: ClipObjects,
    private readonly scenes: ClipScenes,
    events: readonly StageAnimationEvent[],
  ) {
    this.shakes = events.flatMap((event) =>
      event.type === 'objectShake' && willStartStageAnimationShake(event) ? { event, sprites: [] } : [],
    )
    this.followScene()
  }

  /** Sets the shaken positions on the sprites; the caller writes them. */
  apply(timeMs: number): void {
    this.followScene()
    for (const { event, sprites } of this.shakes) {
      const elapsedMs = timeMs - event.time
      if (elapsedMs < 0 || elapsedMs >= event.duration) continue
      const amplitude = event.amplitude * shakeEnvelope(elapsedMs / event.duration, event.falloff)
      const offset = sampleShakeOffset({ ...event, elapsedMs, amplitude })
      for (const { x, y } of sprites) {
        if (event.axis !== 'y') x.add(offset.x)
        if (event.axis !== 'x') y.add(offset.y)
      }
    }
    this.fold()
  }

  /** Sets every displaced sprite back to its clean position. */
  rest(): void {
    this.fold()
  }

  /** Puts every displaced sprite back at its clean position. */
  restore(): void {
    this.fold()
    for (const sprite of this.shaken.keys()) sprite.write()
  }

  private fold(): void {
    for (const { x, y } of this.shaken.values()) {
      x.fold()
      y.fold()
    }
  }

  private followScene(): void {
    if (this.scenes.isHeld) return
    const { scene } = this.director.getSnapshot()
    if (scene === this.scene) return
    this.scene = scene
    for (const shake of this.shakes) {
      shake.sprites = stageAnimationTrackTargets(shake.event)
        .flatMap((target) => expandToSpriteTargets(target, scene))
        .map((target) => this.shakenOf(this.objects.spriteOf(target)))
    }
  }

  private shakenOf(sprite: ClipSprite): ShakenSprite {
    return getOrCreate(this.shaken, sprite, () => ({ x: new ShakenAxis(sprite, 'x'), y: new ShakenAxis(sprite, 'y') }))
  }
}
