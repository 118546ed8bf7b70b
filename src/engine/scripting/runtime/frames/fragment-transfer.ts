import { SAVED_STORY_KEY } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { FragmentRef, ScriptRunOptions } from '@engine/types/scripting'
import { abortable } from '../../flow/abortable'
import { OPExecuteClosure } from '../../operations/execute-closure'
import { softReset } from '../interruptions'
import { log } from '../log'
import { run } from '../run-loop'
import type { RuntimeState } from '../state'
import { assertCallable, callFragment } from './fragment-call'
import { fragmentRef } from './fragment-identity'

/**
 * Drops whatever runs and plays the fragment instead. It does so as a run whose main list is the one call of it, so
 * that stopping, ending the chapter and saving work there as anywhere.
 */
export async function transferToFragment(
  state: RuntimeState,
  fragmentId: string,
  nodes: readonly OPNode[],
  { chapterId }: { chapterId?: string } = {},
): Promise<void> {
  const segment = state.activePerformance.activeSegment
  if (segment) {
    log.warn('⚠️ [脚本系统] 演出段运行期间不能转移到片段，已忽略', { 片段: fragmentId, 演出段: segment.id })
    return
  }
  assertCallable(fragmentId, nodes)

  const isOutdated = state.mainList.requestTransfer()
  // A newer transfer wins, and so does a load or a reload: it is about to hand the runtime a list of its own.
  const isOvertaken = () => isOutdated() || state.engine.isPreparingReload()
  if (isOvertaken()) return
  const gameList = state.mainList.ownNodes
  await softReset(state)
  if (isOvertaken() || state.run.isRunning) return
  replaceMainList(state, fragmentRef(fragmentId, chapterId), gameList, async () => nodes)
  await run(state)
}

/** Runs the main list, or in its place the one call again when the loaded save was made after a transfer. */
export function runOrResumeTransfer(state: RuntimeState, target = 0, options?: ScriptRunOptions) {
  const fragment = state.restore.takeTransferredFragment()
  if (fragment)
    replaceMainList(state, fragment, state.mainList.nodes, (signal) => prepareAgain(state, fragment, signal))
  return run(state, state.restore.takeMainCursor(state.mainList.nodes, target), options)
}

function replaceMainList(
  state: RuntimeState,
  fragment: FragmentRef,
  gameList: readonly OPNode[],
  provideNodes: (signal: AbortSignal) => Promise<readonly OPNode[]>,
): void {
  const closure = async () => {
    const signal = state.run.signal
    await callFragment(state, fragment.fragmentId, await provideNodes(signal), {
      chapterId: fragment.chapterId,
      signal,
    })
  }
  state.mainList.transferTo(fragment, new OPExecuteClosure({ closure }), gameList)
}

async function prepareAgain(state: RuntimeState, fragment: FragmentRef, signal: AbortSignal) {
  const story = state.engine.getExtension(SAVED_STORY_KEY)
  if (!story) throw new Error(`The saved fragment ${fragment.fragmentId} cannot be prepared: there is no project`)
  const saved = state.restore.nextFrame
  return abortable(story.prepareFragment(saved?.kind === 'fragment' ? saved : fragment), signal)
}
