import { yieldToEventLoop } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { type OPNode, OPType } from '@engine/types/operation'
import type { SceneSeekParticipant } from '@engine/types/seek'
import { OPChangeCharacter } from '../../operations/character/change-character'
import type { RuntimeState } from '../state'
import { seekParticipants } from './participants'

export function getLoadingProgress(state: RuntimeState): number {
  const target = state.seek.index
  return target <= 0 ? 100 : Math.min(100, Math.floor((state.mainList.cursor / target) * 100))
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
  state.seekTimes.nodeReplayed()
  const scenes: SceneSeekParticipant = state.engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
  const ready = scenes.waitForSeekSceneReady()
  return ready ? ready.then(() => materializeFor(state, node, signal)) : materializeFor(state, node, signal)
}

/** With these a line begins. The story goes on at once after each. */
const MOMENTARY_TYPES: readonly string[] = [
  OPType.OP_AnimateSprite,
  OPType.OP_ShowCharacter,
  OPType.OP_SetCharacterStyle,
  OPType.OP_SetCharacterFocus,
  OPType.OP_SetStageBreath,
  OPType.OP_ExecuteClosure,
]

/**
 * In a replay and in skip mode no time passes. A sprite animation that the story does not wait for counts as running there
 * until something follows that may take time, so that its end overwrites what a line has set on the way, as in play.
 */
export function endsHeldMotions({ engine }: RuntimeState, node: OPNode): boolean {
  if (!engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).hasHeldMotions) return false
  if (!MOMENTARY_TYPES.includes(node.type)) return true
  // The story waits for an entrance.
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  return node instanceof OPChangeCharacter && characters.getCharacterVisibility(node.data.id) === undefined
}

function materializeFor(state: RuntimeState, node: OPNode, signal: AbortSignal): Promise<void> | undefined {
  signal.throwIfAborted()
  const endsMotions = endsHeldMotions(state, node)
  const needsScenes = node.requiresSceneMaterialization(state.engine)
  const needsCharacters = endsMotions || node.requiresCharacterMaterialization(state.engine)
  if (!needsScenes && !needsCharacters) return undefined
  const ready = materialize(state, { needsScenes, needsCharacters }, signal)
  if (!endsMotions) return ready
  return ready.then(() => state.engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).endHeldMotions())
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

/** Called after every node of every list. Returns undefined while the time slice lasts. */
export function yieldForResponsiveSeekIfNeeded(
  state: RuntimeState,
  replayed: boolean,
  signal: AbortSignal,
): Promise<void> | undefined {
  return replayed && state.pace.isYieldDue ? yieldToPage(state, signal) : undefined
}

async function yieldToPage(state: RuntimeState, signal: AbortSignal): Promise<void> {
  const { mainList, seekTimes, pace } = state
  mainList.publishHeldCursor()
  await seekTimes.measure('responsive-yield', yieldToEventLoop)
  signal.throwIfAborted()
  seekTimes.yielded()
  pace.startTimeSlice()
}
