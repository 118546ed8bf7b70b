import { attempt } from '@engine/base/errors'
import { isVerboseLogging } from '@engine/base/log'
import { sleep } from '@engine/base/signals'
import { isBranchNode, isControlNode, type OPNode } from '@engine/types/operation'
import type { ScriptRunOptions } from '@engine/types/scripting'
import { handleRunNode } from './dispatch'
import { isAbortError } from './errors'
import { log } from './log'
import { assertSavedExecutionRestored, rejectUnreachedArchiveTarget } from './restore/checks'
import { announceArrival } from './seek/arrival'
import { notifySeekEnd } from './seek/commit'
import { publishProgress, yieldForResponsiveSeekIfNeeded } from './seek/replay'
import type { RuntimeState } from './state'

/** Gives the loading mask time to appear before the replay takes the thread. */
const LOADING_MASK_LEAD_MS = 300

interface Run {
  signal: AbortSignal
  /** The saved main cursor, until the loop has stood on it. */
  unreachedArchiveTarget: number | undefined
  stopBefore: number | undefined
}

/** Plays the main list from where the cursor stands, replaying up to `target`. */
export async function run(state: RuntimeState, target = 0, options: ScriptRunOptions = {}): Promise<boolean> {
  if (refusesToRun(state)) return false
  const current = beginRun(state, target, options)
  const { signal } = current
  try {
    const starting = announceStart(state, options, signal)
    if (starting) await starting
    signal.throwIfAborted()
    if (!state.run.isStopRequested) announceArrival(state)
    await playMainList(state, current)
    return !state.run.isStopRequested
  } catch (error) {
    if (signal.aborted || (state.run.isStopRequested && isAbortError(error))) {
      log.debug('⛔ [脚本系统] 旧运行周期已取消')
      return false
    }
    state.run.failed(signal)
    throw error
  } finally {
    if (signal === state.run.signal) endRun(state)
  }
}

function refusesToRun(state: RuntimeState): boolean {
  if (state.run.isDestroyed) log.warn('⚠️ [脚本系统] 系统已销毁，拒绝 run()')
  else if (state.run.isRunning) log.warn('⚠️ [脚本系统] 脚本引擎正在运行中，如果需要重新运行, 请调用 restart() 方法.')
  return state.run.isDestroyed || state.run.isRunning || state.run.signal.aborted
}

function beginRun(state: RuntimeState, target: number, options: ScriptRunOptions): Run {
  log.debug('🎬 [脚本系统] 开始执行脚本...', {
    seekTo: target,
    总节点数: state.mainList.nodes.length,
    当前游标: state.mainList.cursor,
  })
  state.run.started()
  state.narration.endIsland()
  state.pace.runStarted(options.yieldDuringSeek === true)

  const seekIndex = Math.min(target, state.mainList.nodes.length - 1)
  state.seek.runStarted(seekIndex, options, state.restore.hasFrames)
  state.restore.runStarted(seekIndex)

  const targetInList = seekIndex >= 0 ? seekIndex : undefined
  return {
    signal: state.run.signal,
    unreachedArchiveTarget: options.seekPurpose === 'archive-restore' ? targetInList : undefined,
    stopBefore: options.stopBeforeSeekTarget === true ? targetInList : undefined,
  }
}

function endRun(state: RuntimeState): void {
  state.preloader.disposeLoadingSession()
  state.preloader.invalidateResourcePreload()
  state.boundary.abort()
  state.run.ended()
  state.pace.reset()
  state.choices.reset()
  state.seek.runEnded()
}

/** Returns undefined when the first node can start at once. */
function announceStart(state: RuntimeState, options: ScriptRunOptions, signal: AbortSignal): Promise<void> | undefined {
  const sendStartNotice = () => {
    state.events.emit('run-start', undefined)
    attempt(
      () => options.onRunStart?.(),
      (error) => log.warn('[脚本系统] onRunStart 回调失败（忽略）', error),
    )
  }

  if (state.seek.index > 0) {
    log.debug(`⏩ [脚本系统] 进入定位模式，目标位置: ${state.seek.index}`)
    state.boundary.begin(state.seek.index, options.soundSeekReplayMode ?? 'full-replay')
    sendStartNotice()
    if (isVerboseLogging()) state.seekTimes.startTimingNodes()
    publishProgress(state)
    const showsMask = state.engine.getConfig().autoShowSeekLoadingMask !== false
    return showsMask ? sleep(LOADING_MASK_LEAD_MS, signal) : undefined
  }
  state.mainList.publishCursorIfUnknown()
  if (options.soundSeekReplayMode === 'full-replay') {
    return state.boundary.reconcileSoundAtReplayOrigin(signal).then(sendStartNotice)
  }
  sendStartNotice()
  return undefined
}

async function playMainList(state: RuntimeState, current: Run): Promise<void> {
  const { signal, stopBefore } = current
  const nodeAtCursor = () => {
    signal.throwIfAborted()
    return state.mainList.nodeAtCursor
  }

  state.mainList.rebuildCache()
  log.debug(`📝 [脚本系统] 已建立节点缓存，共 ${state.mainList.nodes.length} 个节点`)
  if (state.seek.index <= 0) state.preloader.preloadNodeResources()

  log.debug('🔄 [脚本系统] 进入脚本主循环...')
  for (let node = nodeAtCursor(); node; node = nodeAtCursor()) {
    if (state.run.isStopRequested) {
      log.warn('⛔ [脚本系统] 收到停止请求，中断脚本执行')
      break
    }
    checkArchiveTarget(state, current)
    if (stopBefore !== undefined && state.mainList.cursor >= stopBefore) {
      await notifySeekEnd(state, signal)
      signal.throwIfAborted()
      break
    }
    await playStep(state, current, node)
  }

  if (current.unreachedArchiveTarget !== undefined) rejectUnreachedArchiveTarget(state, signal)
  assertSavedExecutionRestored(state)
  log.debug('🏁 [脚本系统] 脚本执行完成', {
    最终游标位置: state.mainList.cursor,
    总节点数: state.mainList.nodes.length,
    是否被中断: state.run.isStopRequested,
  })
}

async function playStep(state: RuntimeState, current: Run, node: OPNode): Promise<void> {
  const { signal, stopBefore } = current
  const replayed = prepareStep(state, node)
  const replayEnd = stopBefore === undefined ? undefined : stopBefore - 1
  const replayTarget = replayEnd ?? state.seek.index
  const position = { list: state.mainList.nodes, node, index: state.mainList.cursor, replayed, replayTarget }
  await handleRunNode(state, position, replayEnd, signal)
  signal.throwIfAborted()

  // No timer or frame may pass before the cursor has moved on: a save made there would run the node twice.
  if (state.narration.applyPending()) return
  state.mainList.stepEnded()

  const yielding = yieldForResponsiveSeekIfNeeded(state, replayed, signal)
  if (yielding) await yielding

  checkArchiveTarget(state, current)
  if (state.restore.hasPassedChoice(state.mainList.cursor)) rejectUnreachedArchiveTarget(state, signal)

  const isAtTarget = stopBefore === undefined && hasReachedSeekTarget(state)
  const isAtEnd = !state.run.isStopRequested && state.mainList.cursor >= state.mainList.nodes.length
  if (isAtTarget || isAtEnd) await notifySeekEnd(state, signal)
}

/** Returns whether the node is to be replayed. */
function prepareStep(state: RuntimeState, node: OPNode): boolean {
  const cursor = state.mainList.cursor
  const isDecisionAtTarget = cursor === state.seek.index && isControlNode(node) && node.controlKind !== 'run-stack'
  const replayed = state.seek.index > 0 && (state.isInSeek || isDecisionAtTarget)
  if (!replayed) {
    log.debug(() => [
      `🎯 [脚本系统] 准备执行节点 [${cursor}/${state.mainList.nodes.length}]`,
      { 节点类型: node.type, 节点UUID: node.uuid, 签名: node.signature },
    ])
  }

  state.mainList.stepStarted()
  state.modes.settleAutoMode(node)
  state.frames.clearChain()

  // Saved frames join the boundary that is open. Leaving it here would drop what the replay has recorded so far.
  const descendsIntoSavedFrames = state.boundary.isOpen && state.restore.hasFrames
  state.boundary.setLayersMode(replayed || descendsIntoSavedFrames)
  return replayed
}

function checkArchiveTarget(state: RuntimeState, current: Run): void {
  const target = current.unreachedArchiveTarget
  if (target === undefined || state.mainList.cursor < target) return
  if (state.mainList.cursor === target) current.unreachedArchiveTarget = undefined
  else rejectUnreachedArchiveTarget(state, current.signal)
}

/**
 * A choice at the target is still replayed, with its arm, unless a save leads here: with no frame of that
 * choice left in it, the save was made before the choice was answered.
 */
function hasReachedSeekTarget(state: RuntimeState): boolean {
  if (state.seek.index <= 0 || state.isInSeek || state.restore.hasFrames) return false
  if (state.seek.purpose === 'archive-restore') return true
  const node = state.mainList.cursor === state.seek.index ? state.mainList.nodes[state.seek.index] : undefined
  return !isBranchNode(node) || node.data.id === state.restore.pendingChoiceId
}
