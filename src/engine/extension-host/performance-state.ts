import { unlessFailing } from '@engine/base/errors'
import { readRecord, readStrictNumber, readText } from '@engine/content/read'
import type { PerformanceSegmentInfo, ScriptingSystemApi } from '@engine/types/scripting'

type PerformanceSource = Pick<ScriptingSystemApi, 'getActivePerformanceSegment' | 'isPerformanceInputLocked'>

/** A running performance segment as extensions see it. */
export interface PerformanceSegmentSnapshot {
  id: string
  time: number
  duration: number
  paused: boolean
  name?: string
}

/** The phase that extensions are told for each event of the script runtime. */
export const PERFORMANCE_PHASE_BY_EVENT = {
  'performance-segment-start': 'start',
  'performance-segment-end': 'end',
  'performance-segment-pause': 'pause',
  'performance-segment-resume': 'resume',
} as const

/** Extensions ask at any time, also while the engine is being torn down; that must not fail them. */
export function readActiveSegment(scripting: PerformanceSource | undefined): PerformanceSegmentInfo | undefined {
  return unlessFailing(() => scripting?.getActivePerformanceSegment()) ?? undefined
}

export function isPerformanceSegmentRunning(scripting: PerformanceSource | undefined): boolean {
  return (
    unlessFailing(() => scripting?.isPerformanceInputLocked()) === true || readActiveSegment(scripting) !== undefined
  )
}

export function snapshotPerformanceSegment(segment: Partial<PerformanceSegmentInfo>): PerformanceSegmentSnapshot {
  const time = unlessFailing(() => segment.time?.())
  const name = readText(segment.name)
  return {
    id: readText(segment.id),
    time: readStrictNumber(time, 0, 0),
    duration: readStrictNumber(segment.duration, 0, 0),
    paused: segment.paused === true,
    ...(name && { name }),
  }
}

export function readSegmentId(payload: unknown): string {
  return readText(readRecord(payload).id)
}
