/*
 * Finds performance segments in one walk over a flat block list, pairing start markers with end
 * markers. At most one range is open at a time, and blocks met meanwhile become its members.
 * Enabled and disabled starts open separate kinds of range, and problems are recorded with their
 * position. The shorter resolver at the end drops the positions and the inactive ranges.
 */
import type { ChapterBlock } from '@engine/types/chapter'
import {
  createPerformanceSegmentIssue,
  type PerformanceSegmentIssue,
  type PerformanceSegmentIssueCode,
  type PerformanceSegmentMessageKey,
} from './segment-issues'

export const PERFORMANCE_SEGMENT_START_BLOCK_TYPE = 'performanceStart'
export const PERFORMANCE_SEGMENT_END_BLOCK_TYPE = 'performanceEnd'

export function isPerformanceSegmentMarker({ type }: ChapterBlock): boolean {
  return type === PERFORMANCE_SEGMENT_START_BLOCK_TYPE || type === PERFORMANCE_SEGMENT_END_BLOCK_TYPE
}

/** The blocks between two markers, which play together on one timeline. */
export interface PerformanceSegmentRange {
  /**
   * Indices are positions in the list that was resolved, so they no longer fit once blocks are
   * inserted or removed.
   */
  startIndex: number
  startBlockId: string
  /** Null while unclosed; the members then run to the end of the list. */
  endIndex: number | null
  endBlockId?: string
  /**
   * In ascending order and without the range's own markers, but including nested starts and
   * disabled ends.
   */
  memberIndices: number[]
}

interface PerformanceSegmentResolution {
  segments: PerformanceSegmentRange[]
  /** Opened by disabled start markers; their blocks play one after another like any others. */
  inactiveSegments: PerformanceSegmentRange[]
  records: { index: number; issue: PerformanceSegmentIssue }[]
}

export function resolvePerformanceSegmentRecords(blocks: readonly ChapterBlock[]): PerformanceSegmentResolution {
  const resolution: PerformanceSegmentResolution = { segments: [], inactiveSegments: [], records: [] }
  const report = (
    index: number,
    code: PerformanceSegmentIssueCode,
    message: PerformanceSegmentMessageKey,
    segment?: PerformanceSegmentRange,
  ) => {
    const issue = createPerformanceSegmentIssue({
      code,
      block: blocks[index],
      message,
      segmentStartBlockId: segment?.startBlockId,
    })
    resolution.records.push({ index, issue })
  }

  // The range is already in the result while it is open; later writes go through this reference
  // and complete it in place.
  let open: { range: PerformanceSegmentRange; isActive: boolean } | undefined
  for (const [index, block] of blocks.entries()) {
    const isStart = block.type === PERFORMANCE_SEGMENT_START_BLOCK_TYPE
    const isEnd = block.type === PERFORMANCE_SEGMENT_END_BLOCK_TYPE
    const isEnabled = block.props?.disabled !== true

    // An enabled start takes over from an inactive range, which stays unclosed.
    if (isStart && (!open || (isEnabled && !open.isActive))) {
      const range = { startIndex: index, startBlockId: block.id ?? '', endIndex: null, memberIndices: [] }
      const ranges = isEnabled ? resolution.segments : resolution.inactiveSegments
      ranges.push(range)
      open = { range, isActive: isEnabled }
    } else if (!open) {
      // A disabled end with nothing open is passed over without an issue.
      if (isEnd && isEnabled) report(index, 'orphan-end-marker', 'orphanEndMarker')
    } else if (isEnd && isEnabled) {
      // An enabled end closes an inactive range as well, so the end in '(()]' is not an orphan.
      open.range.endIndex = index
      open.range.endBlockId = block.id ?? ''
      open = undefined
    } else {
      open.range.memberIndices.push(index)
      if (open.isActive && isEnd) report(index, 'disabled-end-marker', 'disabledEndMarker', open.range)
      // An enabled start gets this far only while an active range is open; over an inactive one it
      // would have taken the first branch.
      if (isStart && isEnabled) report(index, 'nested-segment', 'nestedSegment', open.range)
    }
  }
  // Added after the walk, so records are not sorted by index: '[.)' reports the disabled end at 2
  // before the unclosed start at 0.
  if (open?.isActive) report(open.range.startIndex, 'unclosed-segment', 'unclosedSegment', open.range)
  return resolution
}

export function resolvePerformanceSegments(blocks: readonly ChapterBlock[]): {
  segments: PerformanceSegmentRange[]
  issues: PerformanceSegmentIssue[]
} {
  const { segments, records } = resolvePerformanceSegmentRecords(blocks)
  return { segments, issues: records.map(({ issue }) => issue) }
}
