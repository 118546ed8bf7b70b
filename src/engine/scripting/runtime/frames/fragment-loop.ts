import type { OPNode } from '@engine/types/operation'
import type { FragmentFrame } from '@engine/types/scripting'
import { handleRunNode } from '../dispatch'
import { log } from '../log'
import { rejectUnreachedArchiveTarget } from '../restore/checks'
import { notifySeekEnd } from '../seek/commit'
import { yieldForResponsiveSeekIfNeeded } from '../seek/replay'
import { restoreStoryState, type StoryState } from '../seek/story-state'
import type { RuntimeState } from '../state'
import { publishExecutionContext } from './execution-context'

interface FragmentCall {
  frame: FragmentFrame
  nodes: readonly OPNode[]
  /** The call lies before the target of a replay, so all of it is replayed. */
  callerIsReplayed: boolean
  /** The saved cursor, when a save was made inside this call. */
  restoreTarget: number | undefined
  /** How the story stood when the call was made, if a host may go back there. */
  beginning: Promise<StoryState> | undefined
  signal: AbortSignal
}

/** Plays the nodes of a fragment whose frame has been pushed, replaying up to a saved cursor or a requested one. */
export async function playFragment(state: RuntimeState, call: FragmentCall): Promise<void> {
  const { frame, nodes, signal } = call
  let unreachedSavedCursor = call.restoreTarget
  let replayTarget = call.restoreTarget
  let index = 0

  for (let node = nodes[index]; node; node = nodes[index]) {
    if (index === unreachedSavedCursor) unreachedSavedCursor = undefined
    frame.cursorIndex = index
    publishExecutionContext(state)
    if (index === replayTarget) {
      replayTarget = undefined
      // With saved frames left, the seek ends further in.
      if (!state.isInSeek && !state.restore.hasFrames) await notifySeekEnd(state, signal, index)
    }

    await playNode(state, call, node, replayTarget)
    if (mustLeaveFragment(state, frame)) break

    const requested = takeSeekRequest(state, frame)
    replayTarget = requested ?? replayTarget
    index = requested !== undefined && requested <= index ? await rewind(state, call) : index + 1
  }

  signal.throwIfAborted()
  if (unreachedSavedCursor !== undefined) rejectUnreachedArchiveTarget(state, signal)
  else if (state.frames.takeSeekRequest(frame) !== undefined || replayTarget !== undefined)
    await endSeekEarly(state, call)
}

async function playNode(state: RuntimeState, call: FragmentCall, node: OPNode, replayTarget?: number): Promise<void> {
  const { nodes, signal } = call
  const index = call.frame.cursorIndex
  // A seek that has stopped at a choice further in leaves the rest of the call to be played live.
  const replaysAll = (call.callerIsReplayed && state.boundary.isOpen) || state.isHeadingForOuterTarget
  const replayed = replaysAll || replayTarget !== undefined
  if (!replayed) state.preloader.preloadResources(nodes, index)

  const replayEnd = replaysAll ? nodes.length - 1 : replayTarget
  const position = { list: nodes, node, index, replayed, replayTarget: replaysAll ? undefined : replayTarget }
  await handleRunNode(state, position, replayEnd, signal)
  signal.throwIfAborted()
  const yielding = yieldForResponsiveSeekIfNeeded(state, replayed, signal)
  if (yielding) await yielding
}

function mustLeaveFragment(state: RuntimeState, frame: FragmentFrame): boolean {
  if (state.frames.isReturningFrom(frame)) {
    log.debug('↩️ [脚本系统] 动态章节请求返回', { chapterId: frame.chapterId, fragmentId: frame.fragmentId })
    return true
  }
  if (!state.run.isStopRequested && !state.mainList.isJumping) return false
  log.debug(
    state.run.isStopRequested ? '[脚本系统] 动态 Fragment 收到停止请求' : '[脚本系统] 动态 Fragment 触发全局跳转',
  )
  return true
}

function takeSeekRequest(state: RuntimeState, frame: FragmentFrame): number | undefined {
  const target = state.frames.takeSeekRequest(frame)
  if (target === undefined) return undefined
  // A request made during a commit joined the boundary that has closed since.
  state.boundary.begin(target, 'delta')
  return target
}

/** Nodes cannot be undone: going back means clearing the stage and replaying from the first. Returns that index. */
async function rewind(state: RuntimeState, { beginning, signal }: FragmentCall): Promise<number> {
  state.boundary.restartStageRecords()
  state.decisionVisits.reset()
  await state.engine.resetPresentationForRuntimeSeek()
  signal.throwIfAborted()
  if (beginning) await restoreStoryState(state.engine, await beginning)
  signal.throwIfAborted()
  return 0
}

/** A return or a jump came before the requested node. Left open, the boundary would hide the rest of the story. */
async function endSeekEarly(state: RuntimeState, { frame, signal }: FragmentCall): Promise<void> {
  if (state.boundary.isOpen && !state.isHeadingForOuterTarget) {
    await notifySeekEnd(state, signal, frame.cursorIndex)
  }
}
