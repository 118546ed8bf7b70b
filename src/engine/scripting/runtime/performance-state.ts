/*
 * Keeps what a running performance holds in the shared runtime state: a counted input lock, at
 * most one active segment and a snapshot of variable values. Each is handed out with its own means
 * of giving it up, and these check whether they still apply, so a late call leaves a successor
 * alone. The reset gives up all three and then renews the stop signal.
 */
import type {
  PerformanceSegmentInfo,
  PerformanceSegmentSession,
  PerformanceVariableSnapshot,
} from '@engine/types/scripting'
import { renewStopSignal } from './run-cycle'
import type { ActivePerformanceSegment, RuntimeState } from './state'

/** Returns the release function, which acts once. */
export function acquirePerformanceInputLock(state: RuntimeState): () => void {
  const generation = state.performanceInputLockGeneration
  let isReleased = false
  // Only the steps from 0 to 1 and from 1 to 0 are announced: two overlapping locks emit one true
  // and, after the second release, one false.
  if (++state.performanceInputLockCount === 1) state.events.emit('performance-input-lock', true)
  return () => {
    if (isReleased || generation !== state.performanceInputLockGeneration) return
    isReleased = true
    if (--state.performanceInputLockCount === 0) state.events.emit('performance-input-lock', false)
  }
}

/** The new generation turns the release functions that are still out there into no-ops. */
export function resetPerformanceInputLock(state: RuntimeState): void {
  const wasLocked = state.performanceInputLockCount > 0
  state.performanceInputLockGeneration++
  state.performanceInputLockCount = 0
  if (wasLocked) state.events.emit('performance-input-lock', false)
}

export function beginPerformanceSegment(state: RuntimeState, info: PerformanceSegmentInfo): PerformanceSegmentSession {
  // The previous segment ends first, so listeners hear its end before the new start.
  endPerformanceSegment(state, state.activePerformanceSegment)
  const segment: ActivePerformanceSegment = { info, pauseAllowed: false, ended: false }
  const { id } = info
  const { events } = state
  state.activePerformanceSegment = segment
  events.emit('performance-segment-start', { id })

  return {
    isCurrent: () => !segment.ended,
    notifyPaused(paused) {
      if (!segment.ended) events.emit(paused ? 'performance-segment-pause' : 'performance-segment-resume', { id })
    },
    notifyProgress(time) {
      if (!segment.ended) events.emit('performance-segment-progress', { id, time })
    },
    notifyFrozen(time) {
      if (!segment.ended) events.emit('performance-segment-frozen', { id, time })
    },
    allowPause(action) {
      segment.pauseAllowed = true
      // The flag falls even if the action throws. It covers the synchronous call only: what an
      // async action does after its first await runs without it.
      try {
        return action()
      } finally {
        segment.pauseAllowed = false
      }
    },
    end: () => endPerformanceSegment(state, segment),
  }
}

export function endPerformanceSegment(state: RuntimeState, segment: ActivePerformanceSegment | undefined): void {
  if (!segment || segment.ended) return
  // Set before the event goes out, so a listener that ends the same segment again causes no second
  // end event.
  segment.ended = true
  if (state.activePerformanceSegment === segment) state.activePerformanceSegment = undefined
  state.events.emit('performance-segment-end', { id: segment.info.id })
}

/** Returns the function that clears the snapshot, unless another has taken its place by then. */
export function setPerformanceVariableSnapshot(state: RuntimeState, values: PerformanceVariableSnapshot): () => void {
  // The wrapper gives each call its own identity, so setting the same values object twice still
  // makes two distinct snapshots.
  const holder = { values }
  state.activePerformanceVariableSnapshot = holder
  return () => {
    if (state.activePerformanceVariableSnapshot === holder) state.activePerformanceVariableSnapshot = undefined
  }
}

export function resetPerformanceRuntimeState(state: RuntimeState): void {
  resetPerformanceInputLock(state)
  endPerformanceSegment(state, state.activePerformanceSegment)
  state.activePerformanceVariableSnapshot = undefined
  renewStopSignal(state)
}
