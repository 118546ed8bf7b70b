// When each member of a segment starts and ends. All times are milliseconds from the start of the segment.
import { presentMembers } from '@engine/content/members'
import type { PerformanceSegmentRange } from '@engine/content/performance/segment'
import type { ChapterBlock } from '@engine/types/chapter'
import type { PerformanceSegmentCue } from '@engine/types/operation'
import { readPerformanceSegmentStart } from './authored-timing'
import {
  type PerformanceBlockTiming,
  type PerformanceDurationField,
  type PerformanceMedia,
  type PerformanceOpenEndedChannel,
  type PerformanceTimingOptions,
  POINT,
} from './block-timing'
import { readPerformanceLifetime } from './lifetime'
import { createPerformanceObjectKeyResolver } from './object-keys'
import {
  isBlockAllowedInPerformanceSegment,
  participatesInPerformanceTiming,
  performancePartOf,
  resolvePerformanceSegmentCueKind,
  resolvePerformanceSegmentLane,
} from './segment-rules'

export interface PerformanceSegmentTimingEntry extends PerformanceDurationField {
  /** Empty for a block without an id. */
  blockId: string
  index: number
  start: number
  end: number
  /** The author placed it. */
  explicitStart: boolean
  advances: boolean
  /** It takes no time. */
  point: boolean
  openEnded: boolean
  /** Until when it holds up later members, where that is not its end. */
  advanceEnd?: number
  /** `autoEnd` when nothing else ends the object before its lifetime runs out. */
  lifetime?: { autoEnd: boolean }
  lane: string
  kind: PerformanceSegmentCue['kind']
  objectKeys: string[]
}

export interface PerformanceSegmentTiming {
  range: PerformanceSegmentRange
  /** One for each member that takes part. */
  entries: PerformanceSegmentTimingEntry[]
  duration: number
  /** One for each member. */
  memberStartTimes: number[]
}

/** A member on its way to an entry. */
interface Member {
  block: ChapterBlock
  timing: PerformanceBlockTiming
  entry: PerformanceSegmentTimingEntry
}

export function computePerformanceSegmentTiming(
  blocks: readonly ChapterBlock[],
  range: PerformanceSegmentRange,
  options: PerformanceTimingOptions = {},
): PerformanceSegmentTiming {
  const { members, memberStartTimes } = placeMembers(blocks, range, options)
  for (const [position, member] of members.entries()) {
    if (member.timing.lifetimeChannel) limitLifetime(member, members.slice(position + 1), options)
  }
  const ends = members.map(({ entry }) => (entry.openEnded ? (entry.advanceEnd ?? entry.start) : entry.end))
  const duration = Math.max(0, ...ends)
  for (const [position, { timing, entry }] of members.entries()) {
    const { openEnded, media } = timing
    if (!openEnded) continue
    const terminator = findTerminator(openEnded, members.slice(position + 1))
    const end = Math.min(terminator?.entry.start ?? duration, mediaEnd(entry.start, media, options))
    setEnd(entry, end)
  }
  return { range, entries: members.map(({ entry }) => entry), duration, memberStartTimes }
}

/** A member follows those that advance, unless the author placed it; none starts before the one above it. */
function placeMembers(
  blocks: readonly ChapterBlock[],
  range: PerformanceSegmentRange,
  options: PerformanceTimingOptions,
): { members: Member[]; memberStartTimes: number[] } {
  const objectKeysOf = createPerformanceObjectKeyResolver(options)
  const members: Member[] = []
  const memberStartTimes: number[] = []
  let advancedTo = 0
  let previousStart = 0

  for (const index of range.memberIndices) {
    const block = blocks[index]
    if (!block || !participatesInPerformanceTiming(block)) {
      memberStartTimes.push(Math.max(advancedTo, previousStart))
      continue
    }
    const explicitStart = readPerformanceSegmentStart(block)
    const start = Math.max(explicitStart ?? advancedTo, previousStart)
    const timing = describePerformanceBlockTiming(block, options)
    const { duration, advances, openEnded, advanceDuration } = timing
    const end = openEnded ? start : start + duration
    const entry: PerformanceSegmentTimingEntry = presentMembers({
      blockId: block.id ?? '',
      index,
      start,
      end,
      explicitStart: explicitStart !== undefined,
      advances,
      point: end === start,
      openEnded: openEnded !== undefined,
      advanceEnd: advanceDuration === undefined ? undefined : start + advanceDuration,
      lifetime: timing.lifetimeChannel && { autoEnd: true },
      durationField: timing.durationField,
      durationFieldType: timing.durationFieldType,
      durationFieldOffset: timing.durationFieldOffset,
      lane: resolvePerformanceSegmentLane(block),
      kind: resolvePerformanceSegmentCueKind(block),
      objectKeys: objectKeysOf(block),
    })
    members.push({ block, timing, entry })
    memberStartTimes.push(start)
    previousStart = start
    // Replaced, not raised: a member that the author placed early takes those after it along.
    if ((advances && !openEnded) || advanceDuration !== undefined) advancedTo = entry.advanceEnd ?? end
  }
  return { members, memberStartTimes }
}

function describePerformanceBlockTiming(
  block: ChapterBlock,
  options: PerformanceTimingOptions,
): PerformanceBlockTiming {
  if (!isBlockAllowedInPerformanceSegment(block)) return POINT
  const timing = performancePartOf(block).timing(block, options)
  const lifetime = readPerformanceLifetime(block)
  return timing.openEnded && lifetime !== undefined ? limitedTiming(timing, lifetime) : timing
}

function limitedTiming({ openEnded, ...timing }: PerformanceBlockTiming, lifetime: number): PerformanceBlockTiming {
  return { ...timing, duration: lifetime, lifetimeChannel: openEnded }
}

/** Another member or the end of the file may come before the end of the lifetime. */
function limitLifetime({ timing, entry }: Member, later: readonly Member[], options: PerformanceTimingOptions): void {
  const terminator = timing.lifetimeChannel && findTerminator(timing.lifetimeChannel, later)
  const earliest = Math.min(terminator?.entry.start ?? Infinity, mediaEnd(entry.start, timing.media, options))
  entry.lifetime = { autoEnd: earliest >= entry.end }
  setEnd(entry, Math.min(entry.end, earliest))
}

function findTerminator(channel: PerformanceOpenEndedChannel, later: readonly Member[]): Member | undefined {
  return later.find(({ block }) => channel.isEndedBy(block))
}

function mediaEnd(start: number, media: PerformanceMedia | undefined, options: PerformanceTimingOptions): number {
  const length = media && !media.loop ? options.getMediaDuration?.(media.uri) : undefined
  return length !== undefined && length > 0 ? start + length : Infinity
}

function setEnd(entry: PerformanceSegmentTimingEntry, end: number): void {
  entry.end = Math.max(entry.start, end)
  entry.point = entry.end === entry.start
}
