import type { QEVEngine } from '@engine/types/engine'
import { log } from '../log'

const warn = (error: unknown) => log.warn('[脚本系统] 快进补间失败（忽略）', error)

/**
 * Tweens advance with the scene layer's frames, and in seek mode it has none: a node that waits for an exit or a fade
 * would hold the seek up for ever. Ends every tween, running or yet to come, until the returned function is called.
 */
export function settleStalledTweens({ sceneTweenGroup, uiTweenGroup }: QEVEngine): () => void {
  let isActive = true
  const removers = [sceneTweenGroup, uiTweenGroup].map((group) => {
    // Not at once: a tween joins its group before it has started.
    const settleSoon = () => queueMicrotask(() => isActive && group.settleAll(warn))
    settleSoon()
    return group.onAdd(settleSoon)
  })
  return () => {
    isActive = false
    for (const remove of removers) remove()
  }
}
