/*
 * Keeps the cursor index and tells listeners when it moves, holding the event back during an
 * active seek boundary. Held indices overwrite one another until a flush: moves to 3, 4 and 5
 * publish only 5.
 */
import { measureSeekPhaseSync } from './seek/timing'
import type { RuntimeState } from './state'

/** During a seek only the latest index is kept, unless forced: listeners redraw on every one they get. */
export function publishCursorChange(state: RuntimeState, index: number, force = false): void {
  const record = state.activeSeekPerformance
  if (record) record.cursorUpdatesRequested++
  if (!force && state.hasActiveSeekBoundary) {
    state.pendingSeekCursorIndex = index
    return
  }

  // Cleared before the emit, so that a later flush cannot send an older index after this one.
  state.pendingSeekCursorIndex = undefined
  measureSeekPhaseSync(state, 'cursor-publish', () => state.events.emit('cursorChange', index))
  if (record) record.cursorEventsPublished++
  if (!state.hasActiveSeekBoundary) state.preloader.preloadNodeResources()
}

export function flushPendingSeekCursorChange(state: RuntimeState): void {
  if (state.pendingSeekCursorIndex !== undefined) publishCursorChange(state, state.pendingSeekCursorIndex, true)
}

export function moveCursor(state: RuntimeState, index: number): void {
  state.currentCursorIndex = index
  publishCursorChange(state, index)
}

export function updateCurrentStackCursor(state: RuntimeState, index: number): void {
  if (state.frames.depth > 0) state.currentCursorIndex = index
}
