import type { OPNode } from '@engine/types/operation'
import { log } from './log'
import type { RuntimeState } from './state'

export function pause(state: RuntimeState, node?: OPNode): Promise<void> {
  state.narration.recordExecution(state.running.position)
  // A line that was still typing when the seek was asked for gets here after the waiting point was released.
  if (state.run.isStopRequested || state.isHeadingForOuterTarget || state.running.isReplayed) return Promise.resolve()

  const { activePerformance } = state
  if (activePerformance.refusesPause) {
    log.warn('⚠️ [脚本系统] 演出段运行期间拒绝 pause()，子指令不能等待点击，已直接放行', {
      演出段: activePerformance.activeSegment?.id,
      当前节点: state.running.node?.type,
    })
    return Promise.resolve()
  }

  return state.running.wait(node)
}
