import type { TweenGroup } from '@engine/base/tweens'
import type { QEVEngine } from '@engine/types/engine'
import type { SceneLayerApi } from '@engine/types/render'
import { QEVRenderLayer } from './render-layer'
import { ensureTweenGroupFreezer } from './tween-group-freezer'

/** Draws the backgrounds, and its frames advance the engine's two tween groups for everyone. */
export class QEVSceneLayer extends QEVRenderLayer implements SceneLayerApi {
  protected override readonly layerName = 'QEVSceneLayer'
  protected override readonly tweenGroups: readonly TweenGroup[]
  private readonly distances = new Map<string, number>()

  constructor(application: QEVEngine) {
    super(application)
    this.tweenGroups = [application.sceneTweenGroup, application.uiTweenGroup]
    // Menus go on animating while a performance is paused, so the UI group is never frozen.
    ensureTweenGroupFreezer(application.sceneTweenGroup, application.getPerformanceAnimationClock())
  }

  setSceneLayerDistance(spriteId: string, distance: number): void {
    this.distances.set(spriteId, distance)
  }

  getSceneLayerDistance(spriteId: string): number {
    return this.distances.get(spriteId) || 1
  }

  removeSceneLayerDistance(spriteId: string): void {
    this.distances.delete(spriteId)
  }
}
