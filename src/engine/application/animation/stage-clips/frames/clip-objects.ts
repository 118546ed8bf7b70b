import { getOrCreate } from '@engine/base/maps'
import { stageAnimationTargetKey } from '@engine/content/stage/target-key'
import type { QEVEngine } from '@engine/types/engine'
import type { SpriteTarget, StageAnimationObjectTarget } from '@engine/types/stage-clip'
import { ClipSprite } from './clip-sprite'
import { ObjectLens } from './object-lens'

/** One writer for each object of a clip, however many tracks and events name it. */
export class ClipObjects {
  private readonly spritesByKey = new Map<string, ClipSprite>()
  private readonly lensesByKey = new Map<string, ObjectLens>()

  constructor(private readonly engine: QEVEngine) {}

  get sprites(): Iterable<ClipSprite> {
    return this.spritesByKey.values()
  }

  get lenses(): Iterable<ObjectLens> {
    return this.lensesByKey.values()
  }

  findSprite(target: SpriteTarget): ClipSprite | undefined {
    return this.spritesByKey.get(stageAnimationTargetKey(target))
  }

  spriteOf(target: SpriteTarget): ClipSprite {
    return getOrCreate(this.spritesByKey, stageAnimationTargetKey(target), () => new ClipSprite(this.engine, target))
  }

  lensOf(target: StageAnimationObjectTarget): ObjectLens {
    return getOrCreate(this.lensesByKey, stageAnimationTargetKey(target), () => new ObjectLens(this.engine, target))
  }
}
