import type { AnimationFrame, SpriteAnimationData, SpriteAnimationOptions } from '@engine/types/animation'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { OPType } from '@engine/types/operation'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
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

  /** The story does not wait for a layer that is still on its way unless it waits for the animation as well. */
  protected play(engine: QEVEngine): Promise<void> | undefined {
    const isOnItsWay = this.arrivalOfLayers(engine) !== undefined
    const animation = this.begin(engine)
    return isOnItsWay && !this.data.waitForComplete ? undefined : animation
  }

  /** Ends when the animation has begun, or with the animation if that is to be waited for. */
  async begin(engine: QEVEngine): Promise<void> {
    const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
    const arrival = this.arrivalOfLayers(engine)
    if (arrival) await arrival
    if (!signal.aborted) await this.animate(engine, this.data)
  }

  protected async replay(engine: QEVEngine): Promise<void> {
    const { to, frames } = this.data
    const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
    const arrival = this.arrivalByClip(engine)
    if (arrival) await arrival
    if (signal.aborted) return
    await this.animate(engine, { ...this.data, loop: 0, to: to && instantly(to), frames: frames?.map(instantly) })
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

  private arrivalOfLayers(engine: QEVEngine): Promise<unknown> | undefined {
    if (this.spriteType !== QEVObjectType.SceneLayer) return undefined
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    return this.arrivalByClip(engine)?.then(() => scenes.waitForSceneLayers()) ?? scenes.waitForSceneLayers()
  }

  /** A clip that the story did not wait for may still have to bring the scene. */
  private arrivalByClip(engine: QEVEngine): Promise<unknown> | undefined {
    if (this.spriteType !== QEVObjectType.SceneLayer) return undefined
    return engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).waitForScene(this.sceneId ?? QEV_DEFAULT_SCENE_ID)
  }

  /** A sprite that is missing does not cut short the wait for the others. */
  private async animate(engine: QEVEngine, data: AnimateSpriteData): Promise<void> {
    const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
    const { loop = 0, waitForComplete = false, easingFunction } = data
    const options = { loop, waitForComplete, easingFunction }
    await Promise.all(
      this.spriteIDs.map((id) =>
        this.tolerate(() => animations.animate(id, data, options, this.spriteType, this.sceneId)),
      ),
    )
  }
}
