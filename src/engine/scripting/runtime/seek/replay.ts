import { yieldToEventLoop } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { SceneSeekParticipant } from '@engine/types/seek'
import { flushPendingSeekCursorChange } from '../cursor'
import type { RuntimeState } from '../state'
import { seekParticipants } from './participants'
import { measureSeekPhase } from './timing'

/** Long enough that the few milliseconds a timer costs stay a small share, short enough that the page answers. */
const RESPONSIVE_SEEK_TIME_SLICE_MS = 32

export function getLoadingProgress(state: RuntimeState): number {
  return state.seekIndex <= 0 ? 100 : Math.min(100, Math.floor((state.currentCursorIndex / state.seekIndex) * 100))
}

export function publishProgress(state: RuntimeState): void {
  state.events.emit('progressChange', getLoadingProgress(state))
}

/** Counts the node and gives it the stage it needs. Returns undefined when there is nothing to wait for. */
export function prepareStageForReplay(
  state: RuntimeState,
  node: OPNode,
  signal: AbortSignal,
): Promise<void> | undefined {
  if (state.activeSeekPerformance) state.activeSeekPerformance.opCount++
  const scenes: SceneSeekParticipant = state.engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
  const ready = scenes.waitForSeekSceneReady()
  return ready ? ready.then(() => materializeFor(state, node, signal)) : materializeFor(state, node, signal)
}

function materializeFor(state: RuntimeState, node: OPNode, signal: AbortSignal): Promise<void> | undefined {
  signal.throwIfAborted()
  const needsScenes = node.requiresSceneMaterialization(state.engine)
  const needsCharacters = node.requiresCharacterMaterialization(state.engine)
  return needsScenes || needsCharacters ? materialize(state, { needsScenes, needsCharacters }, signal) : undefined
}

async function materialize(
  state: RuntimeState,
  { needsScenes, needsCharacters }: { needsScenes: boolean; needsCharacters: boolean },
  signal: AbortSignal,
): Promise<void> {
  const { scenes, characters, stage } = seekParticipants(state.engine)
  stage.completeSeekPresentationBatch()
  if (needsScenes) await scenes.flushPendingSeekScenes({ continueWithMaterializedScenes: true })
  signal.throwIfAborted()
  if (needsCharacters) await characters.flushPendingSeekCharacters()
}

export function startTimeSlice(state: RuntimeState): void {
  state.nextResponsiveSeekYieldAt = performance.now() + RESPONSIVE_SEEK_TIME_SLICE_MS
}

/** Called after every node of every list. Returns undefined while the time slice lasts. */
export function yieldForResponsiveSeekIfNeeded(
  state: RuntimeState,
  replayed: boolean,
  signal: AbortSignal,
): Promise<void> | undefined {
  const isDue = replayed && state.yieldDuringSeek && performance.now() >= state.nextResponsiveSeekYieldAt
  return isDue ? yieldToPage(state, signal) : undefined
}

async function yieldToPage(state: RuntimeState, signal: AbortSignal): Promise<void> {
  const record = state.activeSeekPerformance
  flushPendingSeekCursorChange(state)
  await measureSeekPhase(state, 'responsive-yield', yieldToEventLoop)
  if (record) record.yieldCount++
  signal.throwIfAborted()
  startTimeSlice(state)
}
