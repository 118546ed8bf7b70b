import { renewStopSignal } from './run-cycle'
import type { ActivePerformanceSegment, RuntimeState } from './state'

/** The new generation turns the release functions that are still out there into no-ops. */
export function resetPerformanceInputLock(state: RuntimeState): void {
  const wasLocked = state.performanceInputLockCount > 0
  state.performanceInputLockGeneration++
  state.performanceInputLockCount = 0
  if (wasLocked) state.events.emit('performance-input-lock', false)
}

export function endPerformanceSegment(state: RuntimeState, segment: ActivePerformanceSegment | undefined): void {
  if (!segment || segment.ended) return
  segment.ended = true
  if (state.activePerformanceSegment === segment) state.activePerformanceSegment = undefined
  state.events.emit('performance-segment-end', { id: segment.info.id })
}

export function resetPerformanceRuntimeState(state: RuntimeState): void {
  resetPerformanceInputLock(state)
  endPerformanceSegment(state, state.activePerformanceSegment)
  state.activePerformanceVariableSnapshot = undefined
  renewStopSignal(state)
}
