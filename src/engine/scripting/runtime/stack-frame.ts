/*
 * Handles entering the arm of a control node and deciding when to leave it early. Entering takes
 * over a saved cursor if there is one, records the frame and, for a branch, marks the choice as
 * answered, which can set a held-up seek going again.
 */
import type { ControlNode, OPNodeStack } from '@engine/types/operation'
import type { StackFrame } from '@engine/types/scripting'
import { log } from './log'
import type { RuntimeState } from './state'

/** Pushes the frame of an arm. `restoreTarget` is the saved cursor in it, when the arm comes from a save. */
export function enterStackFrame(
  state: RuntimeState,
  control: ControlNode,
  stack: OPNodeStack,
  restoring: boolean,
): { frame: StackFrame; restoreTarget: number | undefined } {
  const saved = restoring ? state.restore.nextFrame : undefined
  // The saved cursor is taken only if the next saved frame is a stack with this arm's id;
  // otherwise the arm's own cursor stays as it is.
  const restoreTarget =
    saved?.kind === 'stack' && saved.id === stack.id ? state.restore.takeCursorOf(saved, stack.nodes) : undefined
  if (restoreTarget !== undefined) stack.cursorIndex = restoreTarget

  const frame: StackFrame = { kind: 'stack', nodeKind: control.controlKind, id: stack.id, cursorIndex: 0 }
  if (control.controlKind === 'if' && stack.ifConditionResult !== undefined) {
    frame.ifConditionResult = stack.ifConditionResult
  }
  if (control.controlKind === 'branch') {
    if (stack.branchChoiceIndex !== undefined) frame.branchChoiceIndex = stack.branchChoiceIndex
    state.choices.choiceAnswered(control.data.id)
    resumeInterruptedSeek(state)
  }
  state.frames.enter(frame, stack.nodes)
  return { frame, restoreTarget }
}

function resumeInterruptedSeek(state: RuntimeState): void {
  // A seek to 3 that stopped at a choice at index 1 gets 3 back here and opens a new boundary. A
  // target no longer ahead of the cursor gives undefined.
  const target = state.seek.choiceAnswered(state.mainList.cursor)
  if (target === undefined) return
  log.debug('▶️ [脚本系统] 拦截等待已选完,恢复 seek 到原目标', { from: state.mainList.cursor, to: target })
  state.boundary.begin(target, 'delta')
}

export function mustLeaveStack(state: RuntimeState): boolean {
  if (!state.run.isStopRequested && !state.mainList.isJumping && !state.frames.isReturning) return false
  log.warn(
    state.run.isStopRequested ? '[脚本系统] 子栈收到停止请求，中断后续节点' : '[脚本系统] 子栈触发跳转，中断后续节点',
  )
  return true
}
