import { untilAborted } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import {
  type ControlNode,
  isContentNode,
  isControlNode,
  isDialogueNode,
  isPerformanceSegmentNode,
  type OPCompletion,
  type OPNode,
  type OPNodeStack,
  OPType,
} from '@engine/types/operation'
import { decideControlNode } from './control-decision'
import { wasInterrupted } from './frames/fragment-aside'
import { log } from './log'
import { assertFitsSavedExecution, assertFrameRestored, rejectUnreachedArchiveTarget } from './restore/checks'
import { beginAtSavedParagraph } from './restore/saved-paragraph'
import type { NodePosition } from './running-node'
import { notifySeekEnd } from './seek/commit'
import { isLastTextNode, isTextReplacedFurtherOut, isTextSource, replayLastTextUnseen } from './seek/last-text'
import { endsHeldMotions, prepareStageForReplay, publishProgress, yieldForResponsiveSeekIfNeeded } from './seek/replay'
import { enterStackFrame, mustLeaveStack } from './stack-frame'
import type { RuntimeState } from './state'

/**
 * Runs one node of any list, and for a control node the whole arm it picks.
 *
 * `replayEnd` is the last index of the list that counts when looking for the line to leave on screen: absent for the
 * seek target, -1 for no such line.
 */
export async function handleRunNode(
  state: RuntimeState,
  position: NodePosition,
  replayEnd?: number,
  signal = state.run.signal,
): Promise<void> {
  const { node, list, index, replayed } = position
  signal.throwIfAborted()
  const animations = state.engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
  if (!replayed && endsHeldMotions(state, node)) animations.endHeldMotions()
  const preparing = replayed ? prepareStageForReplay(state, node, signal) : prepareLiveRun(state, position, signal)
  if (preparing) await preparing
  signal.throwIfAborted()
  if (list !== state.mainList.nodes || !isDialogueNode(node)) state.narration.endIsland()

  const skipped = !replayed && state.modes.settleSkipMode(node)
  if (!replayed) {
    log.debug(() => ['🎮 [脚本系统] 开始处理节点', { 节点索引: index, 节点类型: node.type, 是否快进模式: skipped }])
  }
  // Extensions are plain JavaScript and may hand over anything.
  if (typeof node.run !== 'function') {
    log.warn('⚠️ [脚本系统] 节点运行函数不存在，跳过节点', { 节点类型: node.type, 节点UUID: node.uuid })
    return
  }

  if (!replayed) state.modes.resumeLockedAutoMode(node)

  state.running.enter(position)
  try {
    const reachedLive = list === state.mainList.nodes ? !state.isInSeek : !replayed
    const savedFrame = reachedLive ? state.restore.nextFrame : undefined
    if (reachedLive) assertFitsSavedExecution(state, node)
    if (replayed) publishProgress(state)

    if (isControlNode(node)) {
      const restored = savedFrame?.kind === 'stack' ? savedFrame : undefined
      const stack = await decideControlNode(state, node, { replayed, restored, signal })
      while (position.aside) await position.aside.ended
      signal.throwIfAborted()
      if (savedFrame && !restored) assertFrameRestored(state, savedFrame)
      if (stack) await runStack(state, node, stack, { replayed, restoring: restored !== undefined, signal })
      return
    }

    const startedAt = replayed && state.seekTimes.isTimingNodes ? performance.now() : undefined
    const work = replayed ? replay(state, position, replayEnd) : playUntilLeft(state, position, skipped, signal)
    if (work) await work
    signal.throwIfAborted()
    // Within a performance each child has its own time, by which the motions before it are mostly over.
    if (position.outer && !isControlNode(position.outer.node)) animations.endHeldMotions()
    if (savedFrame) assertFrameRestored(state, savedFrame)
    if (replayed) state.narration.recordExecution(position)
    if (startedAt !== undefined) state.seekTimes.recordNode(node, performance.now() - startedAt)
  } finally {
    if (state.run.isOwnedBy(signal)) state.running.leave(position)
  }
}

/** Returns undefined when there is nothing to wait for. */
function prepareLiveRun(state: RuntimeState, position: NodePosition, signal: AbortSignal): Promise<void> | undefined {
  // A save made while a chapter was loading ends in a schedule frame: no list finishes that restore's seek.
  if (state.restore.isRestoringFrames && !state.restore.hasFrames && !state.isInSeek) {
    return notifySeekEnd(state, signal).then(() => lookAhead(state, position))
  }
  return lookAhead(state, position)
}

function lookAhead({ preloader }: RuntimeState, { list, node, index }: NodePosition): Promise<void> | undefined {
  // While a line is read there is time to compile them.
  if (isContentNode(node)) preloader.prepareLenses(list, index)
  if (node.type === OPType.OP_LoadingStrategy || !preloader.hasAutoStrategy()) return undefined
  return preloader.preloadUsingStrategy(list, index)
}

function replay(state: RuntimeState, position: NodePosition, replayEnd = state.seek.index): OPCompletion {
  const { list, node, index } = position
  if (isTextSource(node) && isLastTextNode(list, index, replayEnd) && !isTextReplacedFurtherOut(position)) {
    // Newer text may follow in the saved frames, the next of which can take a while to load.
    if (state.restore.hasFrames) return replayLastTextUnseen(state, node)
    return node.runImmediatelyAsLastDialogue(state.engine)
  }
  return node.runImmediately(state.engine)
}

/** What an aside has covered is played again, and told again in the history. */
async function playUntilLeft(
  state: RuntimeState,
  position: NodePosition,
  skipped: boolean,
  signal: AbortSignal,
): Promise<void> {
  const { engine, modes } = state
  const { node } = position
  const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
  const keepHistoryPlace = () =>
    isContentNode(node) && !isPerformanceSegmentNode(node) ? node.keepHistoryPlace(engine) : undefined
  let place = keepHistoryPlace()
  beginAtSavedParagraph(state, node)
  try {
    await play(state, position, skipped)
    do {
      while (await wasInterrupted(state, position)) {
        signal.throwIfAborted()
        if (place) history.withdrawHistoryPlace(place)
        place = keepHistoryPlace()
        await play(state, position, modes.settleSkipMode(node))
      }
      // An aside may have begun since the answer was given, a moment before this node ends.
    } while (position.aside)
  } finally {
    if (place) history.releaseHistoryPlace(place)
  }
}

function play(state: RuntimeState, position: NodePosition, skipped: boolean): OPCompletion {
  const { node } = position
  const landed = state.narration.playLandedLine(position)
  if (landed) return landed
  if (!skipped) return node.run(state.engine)
  return state.modes.beginSkipping() ? skipFirst(state, node) : node.skip(state.engine)
}

/** What is under way ends first, or it would go on to change what is put on stage at once from now on. */
async function skipFirst({ engine, run }: RuntimeState, node: OPNode): Promise<void> {
  const { signal } = run
  const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
  await untilAborted(animations.settleAnimations(), run.overSignal)
  signal.throwIfAborted()
  await node.skip(engine)
}

async function runStack(
  state: RuntimeState,
  control: ControlNode,
  stack: OPNodeStack,
  { replayed, restoring, signal }: { replayed: boolean; restoring: boolean; signal: AbortSignal },
): Promise<void> {
  const { nodes } = stack
  const { frame, restoreTarget } = enterStackFrame(state, control, stack, restoring)
  try {
    for (const [index, node] of nodes.entries()) {
      frame.cursorIndex = index
      // A seek that has stopped at a choice further in leaves the rest of the arm to be played live.
      const replaysWholeArm = state.isHeadingForOuterTarget || (replayed && !restoring && state.boundary.isOpen)
      if (index === restoreTarget && !replaysWholeArm && !state.restore.hasFrames) {
        await notifySeekEnd(state, signal)
      }

      const isReplayed = replaysWholeArm || index < (restoreTarget ?? 0)
      const replayTarget = replaysWholeArm ? undefined : restoreTarget
      const replayEnd = replaysWholeArm ? nodes.length - 1 : restoreTarget
      if (!isReplayed) state.preloader.preloadArmResources(nodes, index)
      await handleRunNode(state, { list: nodes, node, index, replayed: isReplayed, replayTarget }, replayEnd, signal)
      signal.throwIfAborted()
      const yielding = yieldForResponsiveSeekIfNeeded(state, isReplayed, signal)
      if (yielding) await yielding
      if (mustLeaveStack(state)) break
    }
    if (frame.cursorIndex < (restoreTarget ?? 0)) rejectUnreachedArchiveTarget(state, signal)
  } finally {
    state.frames.leave(frame)
  }
}
