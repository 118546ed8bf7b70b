import { isNonNegative } from '@engine/base/numbers'
import type { ArchiveRecord } from '@engine/types/archive'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { PLAY_TIME_VARIABLE } from '@engine/types/variables'

/** The part of a save that describes the running game. */
export type ArchiveState = Pick<
  ArchiveRecord,
  | 'cursorIndex'
  | 'choiceDatas'
  | 'ifStatmentDatas'
  | 'inputBoxDatas'
  | 'playTimeSeconds'
  | 'currentSpeaker'
  | 'currentDialogueContent'
  | 'variableSystemDatas'
  | 'internalSystemDatas'
>

/** Everything is read before the first wait, so that later play cannot leak into a save that waits for its turn. */
export async function collectArchiveState(engine: QEVEngine): Promise<ArchiveState> {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const playTime = variables.getValue(PLAY_TIME_VARIABLE)
  const { speaker, text } = lineOnScreen(engine)
  const captured = {
    cursorIndex: scripting.getCurrentCursorIndex(),
    choiceDatas: { ...history.getHistoryChoiceDatas() },
    ifStatmentDatas: { ...history.getHistoryIfStatmentDatas() },
    inputBoxDatas: history.getHistoryInputBoxDatas(),
    playTimeSeconds: isNonNegative(playTime) ? Math.floor(playTime) : 0,
    currentSpeaker: speaker,
    currentDialogueContent: text,
  }
  const [scriptingSystem, variableSystemDatas] = await Promise.all([
    scripting.onSave(),
    variables.onSaveSlot({ performanceSnapshot: scripting.getActivePerformanceVariableSnapshot() }),
  ])
  return { ...captured, variableSystemDatas, internalSystemDatas: { scriptingSystem } }
}

function lineOnScreen(engine: QEVEngine): { speaker: string; text: string } {
  const line = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).getCurrentLine()
  return (
    line ?? {
      speaker: '',
      text: engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).getCurrentParagraphText() ?? '',
    }
  )
}

/**
 * Hands a validated save to the script runtime, the variables and the history. Gives up with false when `isStale` says
 * so after one of its waits. Old saves may lack any field but the cursor.
 */
export async function applyArchiveState(
  engine: QEVEngine,
  state: Partial<ArchiveState>,
  isStale: () => boolean,
): Promise<boolean> {
  const savedScript = state.internalSystemDatas?.scriptingSystem ?? {}
  const line = { speaker: state.currentSpeaker ?? '', text: state.currentDialogueContent ?? '' }
  await engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).onLoad(savedScript, line)
  if (isStale()) return false

  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  await variables.onLoadSlot(state.variableSystemDatas ?? {})
  if (isStale()) return false

  const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
  history.setHistoryChoiceDatas(state.choiceDatas)
  history.setHistoryIfStatmentDatas(state.ifStatmentDatas)
  history.setHistoryInputBoxDatas(state.inputBoxDatas)
  return true
}
