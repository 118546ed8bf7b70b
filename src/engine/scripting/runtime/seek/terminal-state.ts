import type { RuntimeState } from '../state'
import { finishSeek } from './commit'

/** Applies the end state of a performance segment at once, through the commit of a seek that goes nowhere. */
export async function runPerformanceTerminalState(
  state: RuntimeState,
  apply: (signal: AbortSignal) => Promise<void>,
  signal = state.run.signal,
): Promise<void> {
  state.run.throwIfStale(signal)
  if (state.boundary.isOpen || state.isInSeek) return apply(signal)

  const endTerminalState = state.seek.beginTerminalState()
  try {
    state.boundary.begin(state.mainList.cursor, 'delta')
    await apply(signal)
    state.run.throwIfStale(signal)
    await finishSeek(state, state.mainList.cursor, signal)
  } catch (error) {
    state.boundary.abort(signal)
    throw error
  } finally {
    if (signal === state.run.signal) endTerminalState()
  }
}
