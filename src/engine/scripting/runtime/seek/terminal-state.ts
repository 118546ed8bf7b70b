import type { RuntimeState } from '../state'
import { abortSeekBoundary, beginSeekBoundary } from './boundary'
import { finishSeek } from './commit'

/** Applies the end state of a performance segment at once, through the commit of a seek that goes nowhere. */
export async function runPerformanceTerminalState(
  state: RuntimeState,
  apply: (signal: AbortSignal) => Promise<void>,
  signal = state.run.signal,
): Promise<void> {
  state.run.throwIfStale(signal)
  if (state.hasActiveSeekBoundary || state.isInSeek) return apply(signal)

  const purpose = state.activeSeekPurpose
  state.activeSeekPurpose = 'performance-terminal'
  try {
    beginSeekBoundary(state, state.currentCursorIndex, 'delta')
    await apply(signal)
    state.run.throwIfStale(signal)
    await finishSeek(state, state.currentCursorIndex, signal)
  } catch (error) {
    abortSeekBoundary(state, signal)
    throw error
  } finally {
    if (signal === state.run.signal && state.activeSeekPurpose === 'performance-terminal')
      state.activeSeekPurpose = purpose
  }
}
