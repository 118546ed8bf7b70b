import type { AnimationFrame, SpriteAnimationData, SpriteAnimationOptions } from '@engine/types/animation'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { OPType } from '@engine/types/operation'
import { StageNode } from '../stage-node'

const instantly = (frame: AnimationFrame): AnimationFrame => ({ ...frame, duration: 0 })

type AnimateSpriteData = SpriteAnimationData & SpriteAnimationOptions

export class OPAnimateSprite extends StageNode<AnimateSpriteData> {
  readonly spriteIDs: readonly string[]

  constructor(
    spriteIDs: string | readonly string[],
    readonly spriteType: QEVObjectType,
    data: AnimateSpriteData,
    readonly sceneId?: string,
  ) {
    super(OPType.OP_AnimateSprite, data)
    this.spriteIDs = typeof spriteIDs === 'string' ? [spriteIDs] : spriteIDs
  }

  protected play(engine: QEVEngine): Promise<void> | undefined {
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    const arrival = this.spriteType === QEVObjectType.SceneLayer ? scenes.waitForSceneLayers() : undefined
    if (!arrival) return this.animate(engine, this.data)
    // It begins with its layer. Only a story that waits for the animation waits for that.
    const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
    const animation = arrival.then(() => (signal.aborted ? undefined : this.animate(engine, this.data)))
    return this.data.waitForComplete ? animation : undefined
  }

  protected replay(engine: QEVEngine): Promise<void> {
    const { to, frames, waitForComplete } = this.data
    const end = { ...this.data, loop: 0, to: to && instantly(to), frames: frames?.map(instantly) }
    const takesTime = (to ? [to] : (frames ?? [])).some(({ duration = 0 }) => duration > 0)
    const isHeld = takesTime && !waitForComplete && this.spriteType === QEVObjectType.Character
    return this.animate(engine, end, { isHeld })
  }

  /** For what follows the animation, and may come before its last frame. */
  finish(engine: QEVEngine): void {
    const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
    for (const id of this.spriteIDs) animations.finishAnimation(id, this.spriteType, this.sceneId)
  }

  override requiresSceneMaterialization(): boolean {
    return this.spriteType === QEVObjectType.SceneLayer
  }

  override requiresCharacterMaterialization(): boolean {
    return this.spriteType === QEVObjectType.Character
  }

  /** A sprite that is missing does not cut short the wait for the others. */
  private async animate(engine: QEVEngine, data: AnimateSpriteData, replay: SpriteAnimationOptions = {}) {
    const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
    const { loop = 0, waitForComplete = false, easingFunction } = data
    const options = { loop, waitForComplete, easingFunction, ...replay }
    await Promise.all(
      this.spriteIDs.map((id) =>
        this.tolerate(() => animations.animate(id, data, options, this.spriteType, this.sceneId)),
      ),
    )
  }
}
