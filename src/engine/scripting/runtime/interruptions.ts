import { sleep } from '@engine/base/signals'
import { log } from './log'
import { clearNodes } from './queue'
import { abortSeekBoundary, discardSeekBoundary } from './seek/boundary'
import { finishSeekPerformance } from './seek/timing'
import type { RuntimeState } from './state'

const RESET_POLL_MS = 10
const RESET_PATIENCE_MS = 1000

/** Leaves the run signal alone: the running node finishes its step, and the loops end at their next check. */
export function stop(state: RuntimeState): void {
  state.preloader.disposeLoadingSession()
  state.preloader.invalidateResourcePreload()
  if (!state.run.isRunning) {
    log.warn('⚠️ [脚本系统] 脚本系统未在运行，无法停止')
    return
  }

  log.debug('🛑 [脚本系统] 请求停止脚本执行')
  state.run.stop()
  state.narration.reset()
  state.modes.directlySetAutoMode(false)
  state.modes.directlySetSkipMode(false)
  abortSeekBoundary(state)
  state.running.release()
  state.events.emit('stop', undefined)
  log.debug('✅ [脚本系统] 停止请求已发送')
}

export function beginSoftReset(state: RuntimeState): AbortSignal {
  state.preloader.invalidateResourcePreload()
  const { signal } = state.run
  abortRunCycle(state, '脚本运行周期已由 softReset 取消')
  if (state.run.isRunning) state.running.release()
  return signal
}

/** Acts only while `signal` names the current run cycle, so of two overlapping resets one clears the state. */
export async function softReset(state: RuntimeState, signal = beginSoftReset(state)): Promise<void> {
  const isCurrent = () => signal === state.run.signal
  const deadline = performance.now() + RESET_PATIENCE_MS
  while (isCurrent() && state.run.isRunning && performance.now() < deadline) await sleep(RESET_POLL_MS)
  if (!isCurrent()) return
  if (state.run.isRunning) log.warn('⚠️ [脚本系统] softReset：主循环未能在 1s 内停止，强制清理')

  abortSeekBoundary(state)
  forgetScript(state)
  forgetFrames(state)
  forgetSeek(state)
  state.modes.reset()
  state.isJumping = false
  state.run.reset()
}

export function tripRuntimeSafetyFault(state: RuntimeState, fault: Error, signal: AbortSignal): Error {
  const { run } = state
  if (run.safetyFault) return run.safetyFault
  run.trip(fault)
  state.modes.directlySetAutoMode(false)
  state.modes.directlySetSkipMode(false)

  if (state.hasActiveSeekBoundary || state.seekIndex > 0 || state.activeSeekPurpose) {
    // Nothing would close the transactions and notification batches once the layers have left seek mode.
    if (state.hasActiveSeekBoundary) discardSeekBoundary(state)
    state.events.emit('seek-end', state.currentCursorIndex)
    finishSeekPerformance(state, 'aborted', state.currentCursorIndex)
    forgetSeek(state)
  }
  state.running.release()
  run.abortTripped(signal)

  log.error('[脚本系统] 动态 Fragment 安全断路器已触发', fault)
  state.events.emit('runtimeSafetyFault', fault)
  return fault
}

export function destroy(state: RuntimeState): void {
  const nodeCount = state.queue.length
  state.preloader.invalidateResourcePreload()
  abortRunCycle(state, '脚本系统已销毁')
  abortSeekBoundary(state)
  state.run.destroy()
  state.running.release()
  forgetScript(state)
  if (nodeCount > 0) log.debug(`✅ [脚本系统] 销毁完成，清理了 ${nodeCount} 个节点`)
}

function abortRunCycle(state: RuntimeState, reason: string): void {
  state.preloader.forgetLoadingStrategy()
  state.run.abort(reason)
}

function forgetScript(state: RuntimeState): void {
  clearNodes(state)
  state.activePerformance.reset()
  state.running.reset()
  state.renderLayersSeekMode = undefined
  state.runStartSeekPurpose = undefined
}

function forgetFrames(state: RuntimeState): void {
  state.frames.reset()
  state.restore.reset()
  state.decisionVisits.reset()
  state.choices.reset()
}

function forgetSeek(state: RuntimeState): void {
  state.seekIndex = 0
  state.activeSeekPurpose = undefined
  state.pendingResumeSeekTarget = undefined
  state.onTargetReached = undefined
  state.seekModeStats = undefined
}
