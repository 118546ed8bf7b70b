/*
 * Keeps one timing record for the seek in progress and writes it to the debug log when that seek
 * finishes. Beginning a seek replaces the record, the counters and measured phases add to it, and
 * finishing removes it; with no record open, counting does nothing and measured work still runs,
 * untimed. Node times are a separate collection with its own start and stop, printed only if
 * something was recorded.
 */
import type { OPNode } from '@engine/types/operation'
import { log } from '../log'
import { printPerformanceReport, recordReplayTime, type SeekModeStats } from './replay-report'

/** Where the time of one seek went, in milliseconds. */
interface SeekPerformanceRecord {
  target: number
  startedAt: number
  opCount: number
  cursorUpdatesRequested: number
  cursorEventsPublished: number
  yieldCount: number
  phases: Map<string, number>
}

/** Measures the seek whose boundary is open, and for authors also how long each type of node takes. */
export class SeekTimes {
  private record: SeekPerformanceRecord | undefined
  /** Present while the replay times of a run-start seek are being collected. */
  private nodeTimes: SeekModeStats | undefined

  begin(target: number): void {
    this.record = {
      target,
      startedAt: performance.now(),
      opCount: 0,
      cursorUpdatesRequested: 0,
      cursorEventsPublished: 0,
      yieldCount: 0,
      phases: new Map(),
    }
  }

  nodeReplayed(): void {
    if (this.record) this.record.opCount++
  }

  cursorMoved(): void {
    if (this.record) this.record.cursorUpdatesRequested++
  }

  cursorPublished(): void {
    if (this.record) this.record.cursorEventsPublished++
  }

  yielded(): void {
    if (this.record) this.record.yieldCount++
  }

  async measure(name: string, work: () => Promise<unknown> | undefined): Promise<void> {
    // Taken before the wait, so a phase that outlasts its seek adds its time to the record it
    // began under and not to that of a newer seek.
    const { record } = this
    const startedAt = performance.now()
    try {
      await work()
    } finally {
      // Work that throws still has its time counted, and the error goes on to the caller.
      recordPhase(record, name, startedAt)
    }
  }

  measureSync(name: string, work: () => void): void {
    const { record } = this
    const startedAt = performance.now()
    try {
      work()
    } finally {
      recordPhase(record, name, startedAt)
    }
  }

  finish(status: 'completed' | 'aborted', cursor: number): void {
    const { record } = this
    if (!record) return
    // Cleared before logging, so a second call for the same seek returns at the check above.
    this.record = undefined
    const phases = [...record.phases]
    const totalMs = performance.now() - record.startedAt
    // With 120 ms in total and phases of 30 and 50, 40 ms are left for the node loop and the rest.
    // Phases that overlap are counted twice and can exceed the total, hence the floor of 0 below.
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
  }

  get isTimingNodes(): boolean {
    return this.nodeTimes !== undefined
  }

  startTimingNodes(): void {
    this.nodeTimes = new Map()
  }

  recordNode(node: OPNode, ms: number): void {
    recordReplayTime(this.nodeTimes, node, ms)
  }

  reportNodes(): void {
    if (this.nodeTimes?.size) printPerformanceReport(this.nodeTimes)
    this.stopTimingNodes()
  }

  stopTimingNodes(): void {
    this.nodeTimes = undefined
  }

  reset(): void {
    this.record = undefined
    this.stopTimingNodes()
  }
}

function recordPhase(record: SeekPerformanceRecord | undefined, name: string, startedAt: number): void {
  // A phase measured again adds up: 12 ms and later 5 ms give 17.
  record?.phases.set(name, (record.phases.get(name) ?? 0) + performance.now() - startedAt)
}

function twoDecimals(ms: number): number {
  return Math.round(ms * 100) / 100
}
