import { QEVEngineSubSystem } from '@engine/types/engine'
import type { DialogueNode, NarrationSnapshot } from '@engine/types/operation'
import { moveCursor } from '../cursor'
import { log } from '../log'
import type { DialogueRewind, RuntimeState } from '../state'
import { releaseWaitingPoint } from '../waiting-point'
import { narrationOf } from './narration-island'

/** Plain narration changes nothing but the history, so a preview can step back over it without rebuilding the stage. */
export function scheduleReplaySafeDialogueRewind(state: RuntimeState, target: number): boolean {
  if (!isAtRestInPreview(state) || !isInsideIsland(state, target)) return false
  const data = narrationToRewindTo(state, target)
  if (!data || (!state.resolver && !state.pendingDialogueRewind)) return false

  log.debug('⏪ [脚本系统] 纯旁白局部回退', { from: state.currentCursorIndex, to: target })
  state.pendingDialogueRewind = { target, data }
  releaseWaitingPoint(state)
  return true
}

function isAtRestInPreview(state: RuntimeState): boolean {
  const isBusy =
    state.hasActiveSeekBoundary ||
    state.isWaitingForBranchDecision ||
    state.modes.isAutoModeOn ||
    state.modes.isSkipModeOn
  return state.engine.isPreview() && !isBusy && state.stackChainInRuntimes.length === 0
}

function isInsideIsland(state: RuntimeState, target: number): boolean {
  const island = state.replaySafeDialogueIsland
  return island?.end === state.currentCursorIndex && island.start <= target && target <= island.end
}

function narrationToRewindTo(state: RuntimeState, target: number): NarrationSnapshot | null {
  const cursor = state.currentCursorIndex
  if (state.queue[cursor] !== state.running?.node) return null
  try {
    const lines = state.queue.slice(target, cursor + 1).map(narrationOf)
    return lines.includes(null) ? null : (lines[0] ?? null)
  } catch (error) {
    log.warn('⚠️ [脚本系统] 纯旁白回退安全检查失败，改走完整重建', error)
    return null
  }
}

/** Called when the released line has returned. Returns whether the cursor was moved back. */
export function applyPendingRewind(state: RuntimeState): boolean {
  const rewind = state.pendingDialogueRewind
  if (!rewind) return false
  const { target } = rewind
  state.pendingDialogueRewind = undefined
  // The target's own entry goes too: the line adds it again when it plays.
  state.engine.getSubSystem(QEVEngineSubSystem.HistorySystem).truncateHistoryData(state.currentCursorIndex - target + 1)

  const island = state.replaySafeDialogueIsland
  state.replaySafeDialogueIsland =
    island && island.start <= target ? { start: island.start, end: target - 1 } : undefined
  state.replaySafeDialogueLanding = rewind
  moveCursor(state, target)
  return true
}

export async function playLandedLine(state: RuntimeState, node: DialogueNode, landing: DialogueRewind): Promise<void> {
  state.replaySafeDialogueLanding = undefined
  state.activeReplaySafeDialogueLandingTarget = landing.target
  try {
    await node.runAfterReplaySafeRewind(state.engine, landing.data)
  } finally {
    if (state.activeReplaySafeDialogueLandingTarget === landing.target) {
      state.activeReplaySafeDialogueLandingTarget = undefined
    }
  }
}

export function forgetDialogueRewind(state: RuntimeState): void {
  state.replaySafeDialogueIsland = undefined
  state.pendingDialogueRewind = undefined
  state.replaySafeDialogueLanding = undefined
  state.activeReplaySafeDialogueLandingTarget = undefined
}
