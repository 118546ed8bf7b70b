import { sleep } from '@engine/base/signals'
import { log } from './log'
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
  state.boundary.abort()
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

  state.boundary.abort()
  state.forgetStory()
  state.run.reset()
}

export function tripRuntimeSafetyFault(state: RuntimeState, fault: Error, signal: AbortSignal): Error {
  const { run } = state
  if (run.safetyFault) return run.safetyFault
  run.trip(fault)
  state.modes.directlySetAutoMode(false)
  state.modes.directlySetSkipMode(false)

  if (state.boundary.isOpen || state.seek.index > 0 || state.seek.purpose) {
    // Nothing would close the transactions and notification batches once the layers have left seek mode.
    if (state.boundary.isOpen) state.boundary.discard()
    state.events.emit('seek-end', state.mainList.cursor)
    state.seekTimes.finish('aborted', state.mainList.cursor)
    state.seek.reset()
  }
  state.running.release()
  run.abortTripped(signal)

  log.error('[脚本系统] 动态 Fragment 安全断路器已触发', fault)
  state.events.emit('runtimeSafetyFault', fault)
  return fault
}

export function destroy(state: RuntimeState): void {
  const nodeCount = state.mainList.nodes.length
  state.preloader.invalidateResourcePreload()
  abortRunCycle(state, '脚本系统已销毁')
  state.boundary.abort()
  state.run.destroy()
  state.running.release()
  state.forgetStory()
  if (nodeCount > 0) log.debug(`✅ [脚本系统] 销毁完成，清理了 ${nodeCount} 个节点`)
}

function abortRunCycle(state: RuntimeState, reason: string): void {
  state.preloader.forgetLoadingStrategy()
  state.run.abort(reason)
}
