import { TweenGroup } from '@engine/base/tweens'
import type { QEVEngine } from '@engine/types/engine'
import { QEVRenderLayer } from './render-layer'
import { ensureTweenGroupFreezer } from './tween-group-freezer'

/** The topmost canvas. Its tweens have a group of their own, so a curtain moves without the scene being redrawn. */
export class QEVCurtainLayer extends QEVRenderLayer {
  protected override readonly layerName = 'QEVCurtainLayer'
  readonly curtainTweenGroup = new TweenGroup()
  protected override readonly tweenGroups = [this.curtainTweenGroup]

  constructor(application: QEVEngine) {
    super(application)
    ensureTweenGroupFreezer(this.curtainTweenGroup, application.getPerformanceAnimationClock())
  }
}
