import type { DialogueRestoreAnchor } from '@engine/types/operation'
import { SCRIPTING_ARCHIVE_SCHEMA_VERSION, type ScriptingArchiveData } from '@engine/types/scripting'
import { snapshotRuntimeFrames } from '../frames/execution-context'
import { outermostAside } from '../frames/fragment-aside'
import { log } from '../log'
import type { RuntimeState } from '../state'
import { captureMainCursorAnchor } from './main-cursor'
import { normalizeScriptingArchiveData } from './saved-execution'
import { captureParagraph } from './saved-paragraph'

export function saveExecution(state: RuntimeState): ScriptingArchiveData {
  if (isBetweenPositions(state)) throw new Error('Cannot save while script restoration or cancellation is in progress')
  // Without a run the cursor names no place: the story has ended, or a gallery plays one fragment of it. The run ends a
  // moment after the cursor has left the last node.
  if (!state.run.isRunning || !state.mainList.nodeAtCursor) throw new Error('Cannot save while no story is running')
  log.debug('💾 [脚本系统] 开始保存存档数据...')
  // No load would call an aside again, so the save names the place that it interrupted.
  const aside = outermostAside(state)
  const frames = snapshotRuntimeFrames(state).slice(0, aside?.depth)
  const { pendingBranchDecisionId } = aside ?? state.choices
  const saved: ScriptingArchiveData = {
    schemaVersion: SCRIPTING_ARCHIVE_SCHEMA_VERSION,
    frames,
    archivedStackChain: frames
      .filter((frame) => frame.kind === 'stack')
      .map(({ id, cursorIndex }) => ({ id, cursorIndex })),
  }
  const mainCursorAnchor = captureMainCursorAnchor(state)
  if (mainCursorAnchor) saved.mainCursorAnchor = mainCursorAnchor
  const paragraphBlockId = aside ? undefined : captureParagraph(state)
  if (paragraphBlockId) saved.paragraphBlockId = paragraphBlockId
  if (pendingBranchDecisionId) saved.pendingBranchDecisionId = pendingBranchDecisionId
  const { transferredFragment } = state.mainList
  if (transferredFragment) saved.transferredFragment = { ...transferredFragment }
  const decisionVisits = state.decisionVisits.toSaved()
  if (decisionVisits) saved.decisionVisits = decisionVisits
  log.debug('✅ [脚本系统] 存档保存成功', { 栈链深度: frames.length, 栈链: frames })
  return saved
}

/** The cursor and the frames name no place that the player has stood at. */
function isBetweenPositions(state: RuntimeState): boolean {
  const isEnding =
    state.run.signal.aborted || state.run.isDestroyed || (state.run.isStopRequested && state.run.isRunning)
  // A performance segment that is skipped opens a seek that goes nowhere: the player stands at the segment.
  const isSeeking = state.boundary.isOpen && state.seek.purpose !== 'performance-terminal'
  const isArriving = state.engine.isPreparingReload() || isSeeking || state.restore.isPositionAhead
  return isEnding || isArriving || state.run.hasFailed
}

/** Only arms the restore; the next run carries it out. */
export function loadExecution(state: RuntimeState, stored: unknown, line?: Partial<DialogueRestoreAnchor>): void {
  log.debug('💾 [脚本系统] 开始加载存档数据...')
  const saved = normalizeScriptingArchiveData(stored)
  const { frames } = saved
  state.restore.arm(saved, line)
  state.decisionVisits.reset(saved.decisionVisits)
  if (frames.length > 0) log.debug('✅ [脚本系统] 存档恢复成功', { 栈链深度: frames.length, 栈链: frames })
  else log.debug('📋 [脚本系统] 没有需要恢复的栈链数据')
}
