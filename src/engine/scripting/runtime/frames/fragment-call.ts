import {
  getPortraitPerformanceRuntimeState,
  setPortraitPerformanceRuntimeState,
} from '@engine/content/performance/runtime-state'
import { numbered, type OPNode } from '@engine/types/operation'
import type { FragmentFrame } from '@engine/types/scripting'
import { fragmentOwner } from '../../operations/content-ids'
import { tripRuntimeSafetyFault } from '../interruptions'
import { log } from '../log'
import { assignContentNodeId } from '../main-list'
import { captureStoryState } from '../seek/story-state'
import type { RuntimeState } from '../state'
import { publishExecutionContext } from './execution-context'
import { beginAsideIfUncalled } from './fragment-aside'
import { FragmentCallSafetyError, MAX_RUNTIME_FRAGMENT_DEPTH } from './fragment-depth'
import { createFragmentFrame, fragmentRef } from './fragment-identity'
import { playFragment } from './fragment-loop'

export interface FragmentCallOptions {
  chapterId?: string
  signal?: AbortSignal
}

/** Plays the list in a frame of its own, below the node that is running. */
export async function callFragment(
  state: RuntimeState,
  fragmentId: string,
  nodes: readonly OPNode[],
  { chapterId, signal = state.run.signal }: FragmentCallOptions = {},
): Promise<void> {
  if (state.run.isDestroyed) throw new Error('脚本系统已销毁，不能调用 Fragment')
  signal.throwIfAborted()
  assertCallable(fragmentId, nodes)
  const segment = state.activePerformance.activeSegment
  if (segment) {
    log.warn('⚠️ [脚本系统] 演出段运行期间不能调用片段，已忽略', { 片段: fragmentId, 演出段: segment.id })
    return
  }

  const frame = createFragmentFrame(fragmentRef(fragmentId, chapterId))
  assertWithinDepthLimit(state, frame, signal)
  const cycle = state.run.signal
  const callerIsReplayed = state.isCurrentCallerInSeek
  const restoreTarget = callerIsReplayed ? undefined : takeSavedPosition(state, frame, nodes)
  // A call that is replayed whole is over before anyone can go back in it.
  const keepsBeginning = state.frames.keepsBeginnings && !callerIsReplayed
  const beginning = keepsBeginning ? captureStoryState(state.engine) : undefined
  const endAside = beginAsideIfUncalled(state)
  try {
    enterFragment(state, frame, nodes)
    await playFragment(state, { frame, nodes, callerIsReplayed, restoreTarget, beginning, signal })
  } catch (error) {
    if (restoreTarget !== undefined && !signal.aborted && state.run.isOwnedBy(cycle)) state.run.failed(cycle)
    throw error
  } finally {
    leaveFragment(state, frame, signal)
    await endAside?.()
  }
}

export function assertCallable(fragmentId: string, nodes: readonly OPNode[]): void {
  // Chapter files are unchecked, and extensions may hand over anything.
  if (typeof fragmentId !== 'string' || !fragmentId.trim()) throw new Error('Fragment id 不能为空')
  if (!Array.isArray(nodes) || nodes.length === 0) throw new Error(`Fragment "${fragmentId}" 没有可执行节点`)
}

function assertWithinDepthLimit(state: RuntimeState, frame: FragmentFrame, signal: AbortSignal): void {
  const callers = state.frames.fragments
  if (callers.length < MAX_RUNTIME_FRAGMENT_DEPTH) return
  const fault = new FragmentCallSafetyError([...callers, frame], MAX_RUNTIME_FRAGMENT_DEPTH)
  throw tripRuntimeSafetyFault(state, fault, signal)
}

/** Returns the saved cursor when a save was made inside this call, and starts the replay towards it. */
function takeSavedPosition(state: RuntimeState, frame: FragmentFrame, nodes: readonly OPNode[]): number | undefined {
  const saved = state.restore.nextFrame
  if (saved?.kind !== 'fragment') return undefined
  const { fragmentId, chapterId } = frame
  if (saved.fragmentId !== fragmentId || saved.chapterId !== chapterId) {
    throw new Error(`存档等待恢复 Fragment "${saved.fragmentId}"，但运行时请求了 "${fragmentId}"`)
  }

  const cursor = state.restore.takeCursorOf(saved, nodes)
  if (saved.portraitPerformance) setPortraitPerformanceRuntimeState(state.engine, saved.portraitPerformance)
  state.boundary.begin(cursor, 'delta')
  log.debug('📂 [脚本系统] 恢复动态 Fragment', { chapterId, fragmentId, cursor })
  return cursor
}

function enterFragment(state: RuntimeState, frame: FragmentFrame, nodes: readonly OPNode[]): void {
  const owner = fragmentOwner(frame)
  for (const [number, node] of numbered(nodes)) assignContentNodeId(node, owner, number)
  if (!state.boundary.isOpen) state.preloader.preloadResources(nodes)
  const portraitPerformance = getPortraitPerformanceRuntimeState(state.engine)
  if (portraitPerformance) frame.portraitPerformance = portraitPerformance
  state.frames.enter(frame, nodes)
  publishExecutionContext(state)
}

function leaveFragment(state: RuntimeState, frame: FragmentFrame, signal: AbortSignal): void {
  state.frames.leave(frame)
  publishExecutionContext(state)

  const playsOn = !state.run.isDestroyed && !signal.aborted && !state.run.isStopRequested && !state.boundary.isOpen
  if (playsOn) state.preloader.preloadCurrentExecutionResources()
}
