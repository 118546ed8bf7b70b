import { attempt } from '@engine/base/errors'
import { log } from '../log'
import type { RuntimeState } from '../state'

/** Tells whoever started the run, once, that the script stands at its target, however deep that lies. */
export function announceArrival(state: RuntimeState): void {
  if (state.boundary.isOpen || state.restore.isPositionAhead) return
  const onTargetReached = state.seek.takeArrivalCallback()
  if (onTargetReached)
    attempt(onTargetReached, (error) => log.warn('[脚本系统] onTargetReached 回调失败（忽略）', error))
}
