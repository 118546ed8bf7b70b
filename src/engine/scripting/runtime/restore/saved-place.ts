import type { ArchiveRecord } from '@engine/types/archive'
import { type ControlNode, isControlNode, type OPNode } from '@engine/types/operation'
import type { StackFrame } from '@engine/types/scripting'
import { resolveArchivedCursor } from './archived-cursor'
import { assertFitsSavedFrame, assertFitsSavedPendingChoice } from './checks'
import { resolveMainCursor } from './main-cursor'
import { normalizeScriptingArchiveData } from './saved-execution'

/**
 * Follows a save through the choices and conditions that it stands in, as far as the story's list shows them. An update
 * may have removed one: the restore would find that out only when the running game is gone.
 */
export function assertSavedPlaceExists(
  mainList: readonly OPNode[],
  { cursorIndex, internalSystemDatas }: ArchiveRecord,
): void {
  const savedScript = internalSystemDatas?.scriptingSystem
  if (savedScript == null) return
  const saved = normalizeScriptingArchiveData(savedScript)
  // After a transfer, the saved place lies in a list of its own.
  if (saved.transferredFragment) return

  const index = resolveMainCursor(mainList, saved.mainCursorAnchor, cursorIndex)
  let node = mainList[Math.min(index, mainList.length - 1)]
  for (const frame of saved.frames) {
    if (!node) return
    assertFitsSavedFrame(frame, node)
    const arm = frame.kind === 'stack' && isControlNode(node) ? savedArm(node, frame) : undefined
    // Called fragments and schedules are not in the list, and a save without anchors is placed by the line it shows.
    if (!arm || frame.kind !== 'stack' || !frame.cursorAnchor) return
    node = arm[resolveArchivedCursor(arm, frame).index]
  }
  if (node) assertFitsSavedPendingChoice(saved.pendingBranchDecisionId, node)
}

function savedArm(node: ControlNode, saved: StackFrame): readonly OPNode[] | undefined {
  switch (node.controlKind) {
    case 'branch':
      return saved.branchChoiceIndex === undefined
        ? undefined
        : (node.data.choices[saved.branchChoiceIndex]?.nodes ?? [])
    case 'if':
      return saved.ifConditionResult ? node.data.trueStatment : node.data.falseStatment
    case 'run-stack':
      return node.data.nodes
  }
}
