import {
  getPortraitPerformanceRuntimeState,
  setPortraitPerformanceRuntimeState,
} from '@engine/content/performance/runtime-state'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { PerformanceStateSnapshot } from '@engine/types/performance'
import type { VariableRecord, VariableSystemApi } from '@engine/types/variables'

/**
 * What the story changes as it goes, as it stood at one place. A replay that starts over there begins with it, or it
 * would count everything twice. What players keep across games is no part of it.
 */
export interface StoryState {
  slotVariables: VariableRecord
  /** Those that last for one launch of the game. Absent to leave them as they are. */
  launchVariables?: VariableRecord
  historyLength: number
  portraitPerformance?: PerformanceStateSnapshot
}

/** The variables fall back to the defaults of a new game. */
export const BLANK_STORY: StoryState = { slotVariables: {}, historyLength: 0 }

/** Reads everything during the call. */
export async function captureStoryState(engine: QEVEngine): Promise<StoryState> {
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const captured = {
    launchVariables: variables.getSessionSnapshot(),
    historyLength: engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHistoryData().length,
    portraitPerformance: getPortraitPerformanceRuntimeState(engine),
  }
  return { ...captured, slotVariables: await variables.onSaveSlot() }
}

export async function restoreStoryState(engine: QEVEngine, story: StoryState): Promise<void> {
  const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
  history.truncateHistoryData(history.getHistoryData().length - story.historyLength)
  if (story.portraitPerformance) setPortraitPerformanceRuntimeState(engine, story.portraitPerformance)

  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  variables.beginSeekNotificationBatch('navigation')
  try {
    // They come first: loading a slot gives those that are in its scope the value they have in this launch.
    if (story.launchVariables) restoreLaunchVariables(variables, story.launchVariables)
    await variables.onLoadSlot(await withCurrentSharedVariables(variables, story.slotVariables))
  } finally {
    variables.endSeekNotificationBatch()
  }
}

function restoreLaunchVariables(variables: VariableSystemApi, values: VariableRecord): void {
  variables.resetSessionValues()
  for (const [name, value] of Object.entries(values)) variables.setSystemValue(name, value)
}

/** Without a shared profile, the slots carry the shared variables too. */
async function withCurrentSharedVariables(variables: VariableSystemApi, slot: VariableRecord): Promise<VariableRecord> {
  const isShared = ([name]: [string, unknown]) => variables.getPersistence(name) === 'shared'
  const ownEntries = Object.entries(slot).filter((entry) => !isShared(entry))
  return Object.fromEntries([...ownEntries, ...Object.entries(await variables.onSaveSlot()).filter(isShared)])
}
