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

export function readActiveSegment(scripting: PerformanceSource | undefined): PerformanceSegmentInfo | undefined {
  return quietly(() => scripting?.getActivePerformanceSegment()) ?? undefined
}

export function isPerformanceSegmentRunning(scripting: PerformanceSource | undefined): boolean {
  return quietly(() => scripting?.isPerformanceInputLocked()) === true || readActiveSegment(scripting) !== undefined
}

export function snapshotPerformanceSegment(segment: Partial<PerformanceSegmentInfo>): PerformanceSegmentSnapshot {
  const time = quietly(() => segment.time?.())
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

/** Extensions ask at any time, also while the engine is being torn down; that must not fail them. */
function quietly<Value>(read: () => Value): Value | undefined {
  try {
    return read()
  } catch {
    return undefined
  }
}
