// Which blocks take part in a segment, and how: each type of block says so itself.
import { ownValue } from '@engine/base/records'
import type { ChapterBlock } from '@engine/types/chapter'
import type { PerformanceSegmentCue } from '@engine/types/operation'
import { blockTypes, isSwitchedOff } from '../converters/table'
import {
  MOMENTARY_PART,
  type PerformanceBackgroundDisallowedReason,
  type PerformanceLane,
  type PerformancePart,
  type PerformanceSegmentDisallowedReason,
  type Verdict,
} from './part'

/**
 * Reading through ownValue keeps a type such as "constructor" from finding an inherited property.
 * A type without a part of its own falls back to MOMENTARY_PART, so callers need no check for
 * undefined.
 */
export function performancePartOf({ type }: ChapterBlock): PerformancePart {
  return ownValue(blockTypes, type)?.performance ?? MOMENTARY_PART
}

export function performanceSegmentDisallowedReason(block: ChapterBlock): PerformanceSegmentDisallowedReason | null {
  return reasonOf(performancePartOf(block).inSegment, block)
}

export function isBlockAllowedInPerformanceSegment(block: ChapterBlock): boolean {
  return performanceSegmentDisallowedReason(block) === null
}

/** Applies on top of the rules of every segment. */
export function performanceBackgroundDisallowedReason(
  block: ChapterBlock,
): PerformanceBackgroundDisallowedReason | null {
  return reasonOf(performancePartOf(block).inLoop, block)
}

/**
 * Says nothing about the rule for every segment: a part from refusedInSegments fails there for its
 * own reason, so a caller that needs both must ask both.
 */
export function isBlockAllowedInBackgroundPerformance(block: ChapterBlock): boolean {
  return performanceBackgroundDisallowedReason(block) === null
}

/**
 * The block matters only when the verdict is a function; a plain verdict holds for every block of
 * the type.
 */
function reasonOf<Reason extends string>(verdict: Verdict<Reason>, block: ChapterBlock): Reason | null {
  const answer = typeof verdict === 'function' ? verdict(block) : verdict
  return answer === 'allowed' ? null : answer
}

/**
 * Taking part is not the same as being allowed: a refused block still gets a timeline entry, as a
 * point. One that fails here gets only a start time.
 */
export function participatesInPerformanceTiming(block: ChapterBlock): boolean {
  return block.type !== '' && !performancePartOf(block).isPlaceholder && !isSwitchedOff(block)
}

export function resolvePerformanceSegmentLane(block: ChapterBlock): PerformanceLane {
  return performancePartOf(block).lane
}

export function resolvePerformanceSegmentCueKind(block: ChapterBlock): PerformanceSegmentCue['kind'] {
  return performancePartOf(block).cueKind ?? 'other'
}
