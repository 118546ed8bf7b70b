import { perEngine } from '@engine/base/per-engine'
import {
  getPortraitPerformanceRuntimeState,
  setPortraitPerformanceRuntimeState,
} from '@engine/content/performance/runtime-state'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { PerformanceStateSnapshot } from '@engine/types/performance'
import type { VariableRecord, VariableSystemApi } from '@engine/types/variables'

/**
 * What the story changes as it goes, as it stood at one place. A replay that starts over there begins with it, or it
 * would count everything twice. What lasts for a launch, or across games, is no part of it.
 */
export interface StoryState {
  slotVariables: VariableRecord
  /** How many of the host's changes were made before. */
  hostChanges: number
  historyLength: number
  portraitPerformance?: PerformanceStateSnapshot
}

/** In the order in which they were made. */
const hostChangesOf = perEngine((): [name: string, value: unknown][] => [])

/** The variables fall back to the defaults of a new game. */
export const BLANK_STORY: StoryState = { slotVariables: {}, hostChanges: 0, historyLength: 0 }

/** For an authoring tool, whose value also holds when the story goes back to a place before the change. */
export function setHostVariable(engine: QEVEngine, name: string, value: unknown): void {
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  variables.setValue(name, value)
  hostChangesOf(engine).push([variables.resolveName(name), value])
}

/** Reads everything during the call. */
export async function captureStoryState(engine: QEVEngine): Promise<StoryState> {
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const captured = {
    hostChanges: hostChangesOf(engine).length,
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
  const laterChanges = hostChangesOf(engine).slice(story.hostChanges)
  // Scripts may change a value in place, so they get one of their own.
  const slot = structuredClone({ ...story.slotVariables, ...Object.fromEntries(laterChanges) })
  variables.beginSeekNotificationBatch('navigation')
  try {
    await variables.onLoadSlot(await withCurrentSharedVariables(variables, slot))
  } finally {
    variables.endSeekNotificationBatch()
  }
}

/** Without a shared profile, the slots carry the shared variables too. */
async function withCurrentSharedVariables(variables: VariableSystemApi, slot: VariableRecord): Promise<VariableRecord> {
  const isShared = ([name]: [string, unknown]) => variables.getPersistence(name) === 'shared'
  const ownEntries = Object.entries(slot).filter((entry) => !isShared(entry))
  return Object.fromEntries([...ownEntries, ...Object.entries(await variables.onSaveSlot()).filter(isShared)])
}
