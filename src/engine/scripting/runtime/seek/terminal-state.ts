import { throwIfRunCycleStale } from '../run-cycle'
import type { RuntimeState } from '../state'
import { abortSeekBoundary, beginSeekBoundary } from './boundary'
import { finishSeek } from './commit'

/** Applies the end state of a performance segment at once, through the commit of a seek that goes nowhere. */
export async function runPerformanceTerminalState(
  state: RuntimeState,
  apply: (signal: AbortSignal) => Promise<void>,
  signal = state.runSignal,
): Promise<void> {
  throwIfRunCycleStale(state, signal)
  if (state.hasActiveSeekBoundary || state.isInSeek) return apply(signal)

  const purpose = state.activeSeekPurpose
  state.activeSeekPurpose = 'performance-terminal'
  try {
    beginSeekBoundary(state, state.currentCursorIndex, 'delta')
    await apply(signal)
    throwIfRunCycleStale(state, signal)
    await finishSeek(state, state.currentCursorIndex, signal)
  } catch (error) {
    abortSeekBoundary(state, signal)
    throw error
  } finally {
    if (signal === state.runSignal && state.activeSeekPurpose === 'performance-terminal')
      state.activeSeekPurpose = purpose
  }
}
