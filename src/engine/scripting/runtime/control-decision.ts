/*
 * Settles which arm a control node runs and returns it as a stack, or nothing when no arm is to
 * run now. A saved frame is tried first, then a choice the save was waiting on, then a replay
 * without asking, and last a live run. When a replayed branch throws that it waits for a decision,
 * the seek is stopped at the main cursor and the same choice is put to the player. The signal is
 * checked again before the arm is returned, since another run may have taken over during the
 * waits.
 */
import type { BranchNode, ControlNode, ControlOutcome } from '@engine/types/operation'
import type { StackFrame } from '@engine/types/scripting'
import { OPBranchWaitForDecisionError } from './errors'
import { isCallBack } from './frames/call-back'
import { log } from './log'
import { announceArrival } from './seek/arrival'
import { notifySeekEnd } from './seek/commit'
import type { RuntimeState } from './state'

const KIND_LABELS = { branch: '分支', if: '条件', 'run-stack': '栈运行' } as const

interface DecisionRequest {
  replayed: boolean
  /** The saved frame that this node is to rebuild. */
  restored: StackFrame | undefined
  signal: AbortSignal
}

/** Has a control node pick its arm: from a save, from what is remembered, or by asking. */
export async function decideControlNode(
  state: RuntimeState,
  node: ControlNode,
  decision: DecisionRequest,
): Promise<ControlOutcome> {
  const { replayed, restored, signal } = decision
  if (!replayed) {
    log.debug(() => [
      '🌲 [脚本系统] 处理分支/条件节点',
      { 节点类型: KIND_LABELS[node.controlKind], 节点ID: node.data.id },
    ])
  }

  let stack: ControlOutcome
  try {
    stack = await pickArm(state, node, decision)
  } catch (error) {
    // Only a branch can turn this error into a question. From the other kinds it goes on to the
    // caller, like every other error.
    if (!(error instanceof OPBranchWaitForDecisionError && node.controlKind === 'branch')) throw error
    await stopSeekAtChoice(state, error.branchId, signal)
    stack = await offerAfterSeek(state, node, signal)
  }
  signal.throwIfAborted()
  // The stack itself is kept, so dispatch still enters its frame but finds nothing to run. This
  // comes before the next check, so a restored arm emptied here is refused as well.
  if (stack && isCallBack(state.frames, node, stack.nodes)) stack.nodes = []

  if (restored && !stack?.nodes.length) throw new Error(`Archived stack ${restored.id} has no executable nodes`)
  if (stack && !replayed) {
    log.debug('📚 [脚本系统] 分支栈创建成功', { 栈ID: stack.id, 栈类型: stack.type, 节点数量: stack.nodes.length })
  }
  return stack
}

function pickArm(state: RuntimeState, node: ControlNode, { replayed, restored, signal }: DecisionRequest) {
  if (restored) return rebuildSavedArm(state, node, restored)
  if (node.controlKind === 'branch' && !replayed && isSavedPendingChoice(state, node)) {
    return askAgain(state, node, signal)
  }
  // A seek settles the arm at once only when no saved frame is left: with isInSeek and hasFrames
  // both true, a node that is not replayed still goes on to the live run.
  if (replayed || (state.isInSeek && !state.restore.hasFrames)) return node.runImmediately(state.engine)
  return node.controlKind === 'branch' ? askPlayer(state, node, signal) : node.run(state.engine)
}

function rebuildSavedArm(state: RuntimeState, node: ControlNode, saved: StackFrame): Promise<ControlOutcome> {
  log.debug(`📂 [脚本系统] 从存档恢复分支节点: ${saved.id}`)
  state.boundary.begin(state.mainList.cursor, 'delta')
  switch (node.controlKind) {
    case 'branch':
      return node.runImmediatelyForArchivedFrame(state.engine, saved.branchChoiceIndex)
    case 'if':
      return node.runImmediatelyForArchivedFrame(state.engine, saved.ifConditionResult)
    case 'run-stack':
      return node.runImmediately(state.engine)
  }
}

function isSavedPendingChoice(state: RuntimeState, node: BranchNode): boolean {
  // A matching id is not enough: as long as saved frames remain to be entered, it does not count.
  return !state.restore.hasFrames && node.data.id === state.restore.pendingChoiceId
}

/** The save was made while this choice waited: the restore ends here. */
async function askAgain(state: RuntimeState, node: BranchNode, signal: AbortSignal): Promise<ControlOutcome> {
  state.restore.choiceReached()
  if (state.seek.index > 0) await notifySeekEnd(state, signal)
  signal.throwIfAborted()
  announceArrival(state)
  return askPlayer(state, node, signal)
}

async function askPlayer(state: RuntimeState, node: BranchNode, signal: AbortSignal): Promise<ControlOutcome> {
  const { id } = node.data
  state.choices.choiceOffered(id)
  try {
    return await node.run(state.engine)
  } finally {
    // A run that has lost ownership must not mark the choice answered, as the shared state then
    // belongs to its successor.
    if (state.run.isOwnedBy(signal)) state.choices.choiceAnswered(id)
  }
}

async function stopSeekAtChoice(state: RuntimeState, branchId: string, signal: AbortSignal): Promise<void> {
  signal.throwIfAborted()
  const cursor = state.mainList.cursor
  log.debug('⏸️ [脚本系统] 拦截等待:seek 停在 branch 节点', { branchId, cursor, 原seek目标: state.seek.index })
  state.seek.stopAtChoice(cursor)
  await notifySeekEnd(state, signal)
  signal.throwIfAborted()
}

/** A choice of the main list is left to the main loop's next step. A nested one is asked inside its frames. */
async function offerAfterSeek(state: RuntimeState, node: BranchNode, signal: AbortSignal): Promise<ControlOutcome> {
  if (state.frames.depth === 0) {
    // Returning nothing keeps dispatch from running an arm, and the repeated step brings the main
    // loop back to this same node.
    state.mainList.repeatStep()
    state.choices.choiceOffered(node.data.id)
    return undefined
  }
  const stack = await askPlayer(state, node, signal)
  if (stack && hasNestedTargetAhead(state)) state.boundary.begin(state.mainList.cursor, 'delta')
  return stack
}

/** Whether the seek that stopped was bound for a later node of a fragment, and not of the main list. */
function hasNestedTargetAhead(state: RuntimeState): boolean {
  for (const position of state.running.positions()) {
    // A position without a replayTarget does not count; dispatch leaves it undefined when a whole
    // arm is replayed.
    if (position.list !== state.mainList.nodes && position.replayTarget !== undefined) return true
  }
  return state.frames.hasSeekRequest
}
