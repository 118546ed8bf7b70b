import { log } from './log'
import type { RuntimeState } from './state'

export function pause(state: RuntimeState): Promise<void> {
  state.narration.recordExecution(state.running)
  // A line that was still typing when the seek was asked for gets here after the waiting point was released.
  if (state.isStopRequested || state.isHeadingForOuterTarget || state.running?.replayed) return Promise.resolve()

  const { activePerformance } = state
  if (activePerformance.refusesPause) {
    log.warn('⚠️ [脚本系统] 演出段运行期间拒绝 pause()，子指令不能等待点击，已直接放行', {
      演出段: activePerformance.activeSegment?.id,
      当前节点: state.running?.node.type,
    })
    return Promise.resolve()
  }

  // Nothing could ever release a waiter whose place is taken.
  if (state.resolver) markInterruptedNode(state)
  releaseWaitingPoint(state)
  return new Promise((resolve) => {
    state.resolver = resolve
  })
}

export function releaseWaitingPoint(state: RuntimeState): void {
  const { resolver } = state
  state.resolver = undefined
  resolver?.()
}

/** An aside's first text ends the wait of the line that it covers, which is therefore to be played again. */
function markInterruptedNode(state: RuntimeState): void {
  for (let position = state.running; position; position = position.outer) {
    if (position.aside) {
      position.isInterrupted = true
      return
    }
  }
}
