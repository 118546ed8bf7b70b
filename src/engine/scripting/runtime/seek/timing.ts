/*
 * Times one seek through a record held on the runtime state. Beginning a seek puts a fresh record
 * there, measured phases add their milliseconds to it, and finishing logs the totals and clears
 * it. Without a record, measured work still runs but is not timed.
 */
import { log } from '../log'
import type { RuntimeState } from '../state'

/** Where the time of one seek went, in milliseconds. */
export interface SeekPerformanceRecord {
  target: number
  startedAt: number
  opCount: number
  cursorUpdatesRequested: number
  cursorEventsPublished: number
  yieldCount: number
  phases: Map<string, number>
}

export function beginSeekPerformance(state: RuntimeState, target: number): void {
  state.activeSeekPerformance = {
    target,
    startedAt: performance.now(),
    opCount: 0,
    cursorUpdatesRequested: 0,
    cursorEventsPublished: 0,
    yieldCount: 0,
    phases: new Map(),
  }
}

function recordSeekPhase(record: SeekPerformanceRecord | undefined, name: string, startedAt: number): void {
  record?.phases.set(name, (record.phases.get(name) ?? 0) + performance.now() - startedAt)
}

export async function measureSeekPhase(
  { activeSeekPerformance: record }: RuntimeState,
  name: string,
  work: () => Promise<unknown> | undefined,
): Promise<void> {
  // The record was read from the state when the call was made, so a phase that ends after its seek
  // cannot add time to a later one.
  const startedAt = performance.now()
  try {
    await work()
  } finally {
    recordSeekPhase(record, name, startedAt)
  }
}

export function measureSeekPhaseSync({ activeSeekPerformance: record }: RuntimeState, name: string, work: () => void) {
  const startedAt = performance.now()
  try {
    work()
  } finally {
    recordSeekPhase(record, name, startedAt)
  }
}

export function finishSeekPerformance(state: RuntimeState, status: 'completed' | 'aborted', cursor: number): void {
  const record = state.activeSeekPerformance
  // With no seek being timed, nothing is logged and the state stays untouched.
  if (!record) return
  const phases = [...record.phases]
  const totalMs = performance.now() - record.startedAt
  // A total of 50 ms with phases of 20 and 15 leaves 15 ms for the node loop and the rest.
  // Overlapping phases can add up to more than the total, so the remainder is held at 0 or above.
  const inPhasesMs = phases.reduce((sum, [, ms]) => sum + ms, 0)
  log.debug('⏱️ [脚本系统] Seek Wall Performance', {
    status,
    target: record.target,
    cursor,
    opCount: record.opCount,
    totalMs: twoDecimals(totalMs),
    opLoopAndOtherMs: twoDecimals(Math.max(0, totalMs - inPhasesMs)),
    cursorUpdatesRequested: record.cursorUpdatesRequested,
    cursorEventsPublished: record.cursorEventsPublished,
    yieldCount: record.yieldCount,
    phases: Object.fromEntries(phases.map(([name, ms]) => [name, twoDecimals(ms)])),
  })
  state.activeSeekPerformance = undefined
  state.pendingSeekCursorIndex = undefined
}

function twoDecimals(ms: number): number {
  return Math.round(ms * 100) / 100
}
