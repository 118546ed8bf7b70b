/*
 * Takes down the stage and the subsystems, each through its own function. Every action has its own
 * attempt, so one failure costs only that action. Within the stage the order matters: animations
 * and mask, then layers, then the ticker.
 */
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { QEVRenderLayers } from '@engine/types/engine'
import { DESTROY_ORDER, type PartRegistry } from './engine-parts'

const log = createLogger('[Engine]')

/** Teardown never fails: a failing step is logged and the next one runs. */
export function tearDownStep(what: string, step: () => void): void {
  attempt(step, (error) => log.warn(`${what}失败 (忽略):`, error))
}

/** Animations go first, since they would write to the sprites that the layers destroy. */
export function destroyStage(parts: PartRegistry): void {
  // The lookup sits inside the step, so a part that cannot be obtained is logged as well and does
  // not end the teardown.
  tearDownStep('提前取消 Camera 动画', () => parts.get('StageDirector').camera.cancelAnimations())
  tearDownStep('提前取消 AnimationSystem ', () => parts.get('AnimationSystem').cancelAllRecorded())
  tearDownStep('提前取消立绘动画', () => parts.get('CharacterSystem').cancelAllPortraitMotionAnimations())
  tearDownStep('提前取消 CustomSlot 动画', () => parts.get('CustomSlotSystem').cancelAllAnimations())
  tearDownStep('提前清理 StageMask ', () => parts.get('StageMaskSystem').clear())
  for (const key of Object.values(QEVRenderLayers)) {
    // One attempt for each layer, so a layer that fails does not keep the remaining ones alive.
    attempt(
      () => parts.get(key).destroyLayer(),
      (error) => log.error(`销毁渲染层 ${key} 时出错:`, error),
    )
  }
  tearDownStep('销毁渲染 ticker ', () => parts.get('renderTicker').destroy())
}

export function destroySubSystems(parts: PartRegistry): void {
  for (const [key, name] of DESTROY_ORDER) tearDownStep(`${name}.destroy `, () => parts.get(key).destroy())
}
