import { type ControlNodeKind, isBranchNode, isControlNode, type OPNode } from '@engine/types/operation'
import type { ScheduleFrame, ScriptRuntimeFrame, StackFrame } from '@engine/types/scripting'
import type { RuntimeState } from '../state'

export function isRestoringSavedExecution(state: RuntimeState): boolean {
  if (state.run.isDestroyed || state.run.signal.aborted || state.run.isStopRequested || state.run.hasFailed)
    return false
  return (
    state.seek.purpose === 'archive-restore' ||
    state.seek.purpose === 'snapshot-restore' ||
    state.restore.isRestoringFrames ||
    state.restore.isPositionAhead
  )
}

/** A node reached live must be the one the save expects there. A restore fails rather than guess. */
export function assertFitsSavedExecution(state: RuntimeState, node: OPNode): void {
  const saved = state.restore.nextFrame
  if (saved) {
    assertFitsSavedFrame(saved, node)
    return
  }
  assertFitsSavedPendingChoice(state.restore.pendingChoiceId, node)
}

export function assertFitsSavedPendingChoice(pendingId: string | undefined, node: OPNode): void {
  if (pendingId !== undefined && !(isBranchNode(node) && node.data.id === pendingId)) {
    throw new Error(`Pending archived branch ${pendingId} is unavailable at its saved cursor`)
  }
}

export function assertFitsSavedFrame(saved: ScriptRuntimeFrame, node: OPNode): void {
  // What a node that calls fragments will call shows only once it has run.
  if (saved.kind !== 'stack' && node.callsFragments()) return
  if (saved.kind !== 'stack' || !isControlNode(node) || node.data.id !== saved.id) {
    throw new Error(`Archived frame ${saved.id} does not match the script at its saved cursor`)
  }
  const kind = savedNodeKind(saved)
  if (kind && kind !== node.controlKind) {
    throw new Error(
      `Archived stack ${saved.id} expects ${kind}, but the script has ${node.controlKind} at its saved cursor`,
    )
  }
}

export function assertFitsSavedSchedule(
  saved: ScriptRuntimeFrame,
  schedulerId: string,
): asserts saved is ScheduleFrame {
  if (saved.kind === 'schedule' && saved.id === schedulerId) return
  throw new Error(`存档等待恢复调度节点 "${saved.id}"，但运行时进入了 "${schedulerId}"`)
}

/** Older saves lack the kind; their saved result gives it away. */
function savedNodeKind(saved: StackFrame): ControlNodeKind | undefined {
  if (saved.nodeKind) return saved.nodeKind
  if (saved.ifConditionResult !== undefined) return 'if'
  return saved.branchChoiceIndex === undefined ? undefined : 'branch'
}

export function assertFrameRestored(state: RuntimeState, saved: ScriptRuntimeFrame): void {
  if (state.restore.nextFrame === saved && !state.run.isStopRequested) {
    throw new Error(`Archived frame ${saved.id} was not restored at its saved cursor`)
  }
}

export function assertSavedExecutionRestored(state: RuntimeState): void {
  if (state.restore.isPositionAhead && !state.run.isStopRequested) {
    throw new Error('The saved script location was not restored')
  }
}

/** For a list that was left before its saved cursor. After a stop that is no error, but nothing may be saved from it. */
export function rejectUnreachedArchiveTarget(state: RuntimeState, signal: AbortSignal): void {
  state.run.failed(signal)
  state.boundary.abort(signal)
  if (!state.run.isStopRequested) {
    throw new Error('The saved script location was not reached before leaving its execution path')
  }
}
