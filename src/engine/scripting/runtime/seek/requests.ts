import { clamp } from '@engine/base/numbers'
import type { FragmentFrame, FragmentRef } from '@engine/types/scripting'
import { log } from '../log'
import type { RuntimeState } from '../state'

/** Only sets the target and releases the waiting node; the main loop does the replay. A refusal changes nothing. */
export function seekTo(state: RuntimeState, index: number): boolean {
  if (state.preloader.isHoldingScript()) return false
  if (!state.run.isRunning || state.run.isStopRequested) return refuse('⚠️ [脚本系统] seekTo 失败：脚本未在运行')
  if (state.boundary.isReconcilingSound) return refuse('⚠️ [脚本系统] 原点声音状态仍在对账，请保留完整 reload 路径')
  if (state.mainList.nodes.length === 0 || Number.isNaN(index)) return false

  const target = Math.min(index, state.mainList.nodes.length - 1)
  if (target > state.mainList.cursor) return seekForwards(state, target)
  if (target < state.mainList.cursor) return state.narration.schedule(target)
  if (state.isInSeek) return cancelSeekAtCurrentLine(state)
  if (state.narration.isPending) return state.narration.schedule(target)
  log.debug('⏩ [脚本系统] seekTo noop：cursor 已在目标位置', target)
  return true
}

function refuse(warning: string, ...details: unknown[]): false {
  log.warn(warning, ...details)
  return false
}

/** A flow graph asks its choices itself, so they show only in its frame. */
function isWaitingForChoice(state: RuntimeState): boolean {
  const { innermost } = state.frames
  return state.choices.isWaiting || (innermost?.kind === 'schedule' && innermost.graphState?.phase === 'choice')
}

function seekForwards(state: RuntimeState, target: number): boolean {
  if (isWaitingForChoice(state)) return refuse('⚠️ [脚本系统] seekTo 拒绝:正在等用户点选项 modal,请走 reload 路径')
  const node = state.running.node
  if (node?.blocksIncrementalSeek(state.engine)) {
    return refuse('⚠️ [脚本系统] seekTo 拒绝:当前节点正在等待独立用户交互,请走 reload 路径', { 节点类型: node.type })
  }

  log.debug('⏩ [脚本系统] 增量 seek', { from: state.mainList.cursor, to: target })
  state.narration.cancel()
  const wasSeeking = state.isInSeek
  state.seek.aimAt(target)
  if (!wasSeeking) state.boundary.begin(target, 'delta')
  state.running.release()
  return true
}

/** The line was already released for the seek, so staying on it means playing it again. */
function cancelSeekAtCurrentLine(state: RuntimeState): boolean {
  const target = state.mainList.cursor
  if (!state.narration.canRepeat(target)) return false

  state.boundary.abort()
  state.seek.cancel()
  state.narration.repeat(target)
  return true
}

/** The fragment's own loop takes the request after its current node. Its events carry indices of the fragment. */
export function seekRuntimeFragment(state: RuntimeState, index: number, fragment: FragmentRef): boolean {
  if (state.run.isStopRequested || state.isInSeek || isWaitingForChoice(state) || Number.isNaN(index)) return false
  if (state.running.node?.blocksIncrementalSeek(state.engine)) return false
  const frame = findFragmentFrame(state, fragment)
  const nodes = frame && state.frames.listOf(frame)
  if (!frame || !nodes?.length) return false

  const target = clamp(Math.trunc(index), 0, nodes.length - 1)
  if (target === frame.cursorIndex) return true
  state.frames.requestSeek(frame, target)
  state.boundary.begin(target, 'delta')
  state.running.release()
  return true
}

function findFragmentFrame(state: RuntimeState, { fragmentId, chapterId }: FragmentRef): FragmentFrame | undefined {
  return state.frames.fragments.findLast((frame) => frame.fragmentId === fragmentId && frame.chapterId === chapterId)
}
