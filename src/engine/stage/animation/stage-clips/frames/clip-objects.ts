import { getOrCreate } from '@engine/base/maps'
import type { Mover } from '@engine/base/mover'
import { stageAnimationTargetKey } from '@engine/content/stage/target-key'
import type { QEVEngine } from '@engine/types/engine'
import type { SpriteTarget, StageAnimationObjectTarget } from '@engine/types/stage-clip'
import { ClipSprite } from './clip-sprite'
import { ObjectLens } from './object-lens'

/** One writer for each object of a clip, however many tracks and events name it. */
export class ClipObjects {
  private readonly spritesByKey = new Map<string, ClipSprite>()
  private readonly lensesByKey = new Map<string, ObjectLens>()

  constructor(
    private readonly engine: QEVEngine,
    private readonly mover: Mover,
  ) {}

  get sprites(): Iterable<ClipSprite> {
    return this.spritesByKey.values()
  }

  get lenses(): Iterable<ObjectLens> {
    return this.lensesByKey.values()
  }

  spriteOf(target: SpriteTarget): ClipSprite {
    return getOrCreate(
      this.spritesByKey,
      stageAnimationTargetKey(target),
      () => new ClipSprite(this.engine, target, this.mover),
    )
  }

  lensOf(target: StageAnimationObjectTarget): ObjectLens {
    return getOrCreate(
      this.lensesByKey,
      stageAnimationTargetKey(target),
      () => new ObjectLens(this.engine, target, this.mover),
    )
  }
}
