import { isDialogueNode, type NarrationSnapshot, type OPNode } from '@engine/types/operation'
import type { NodePosition, RuntimeState } from '../state'

export function narrationOf(node: OPNode | undefined): NarrationSnapshot | null {
  return isDialogueNode(node) ? node.getLastReplaySafeNarrationData() : null
}

/** Extends the run of plain narration that a preview may step back over, or ends it. */
export function recordReplaySafeDialogueExecution(state: RuntimeState, position: NodePosition | undefined): void {
  if (position?.list !== state.queue || !narrationOf(position.node)) {
    state.replaySafeDialogueIsland = undefined
    return
  }
  const { index } = position
  const island = state.replaySafeDialogueIsland
  state.replaySafeDialogueIsland = { start: island?.end === index - 1 ? island.start : index, end: index }
}
