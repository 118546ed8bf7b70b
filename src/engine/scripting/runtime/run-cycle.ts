import { anySignal } from '@engine/base/signals'
import { ScriptingRunAbortError } from './errors'
import type { RuntimeState } from './state'

export function throwIfRunCycleStale(state: RuntimeState, signal: AbortSignal): void {
  signal.throwIfAborted()
  if (signal !== state.runSignal) throw new ScriptingRunAbortError('旧 seek 已被新的脚本运行周期接管')
}

export function abortRunCycle(state: RuntimeState, reason: string): AbortController {
  const controller = state.runCycleAbortController
  state.preloader.forgetLoadingStrategy()
  state.loadingExecutionContext = undefined
  controller.abort(new ScriptingRunAbortError(reason))
  return controller
}

export function renewStopSignal(state: RuntimeState): void {
  if (state.stopSignalController.signal.aborted) state.stopSignalController = new AbortController()
}

export function getRunOverSignal(state: RuntimeState): AbortSignal {
  const run = state.runSignal
  const stop = state.stopSignalController.signal
  if (state.runOver?.run !== run || state.runOver.stop !== stop) {
    state.runOver = { run, stop, signal: anySignal(run, stop) }
  }
  return state.runOver.signal
}
