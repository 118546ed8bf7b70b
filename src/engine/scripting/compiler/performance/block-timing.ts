// How a block describes what it contributes to the timeline of its segment.
import { presentMembers } from '@engine/content/members'
import type { ChapterBlock } from '@engine/types/chapter'
import type { PortraitMotionPhase } from '@engine/types/portrait-motion'
import { readLeadingInteger } from '../converters/read-props'

export interface PerformanceTimingOptions {
  /** The id of the character that a block means. */
  resolveCharacterId?(id: string, name: string): string
  /** The milliseconds that the character's and the project's settings give. */
  getInheritedPortraitMotionDuration?(characterIdOrName: string, phase: PortraitMotionPhase): number | undefined
  /** Milliseconds. The player doesn't know them before it plays. */
  getMediaDuration?(uri: string): number | undefined
}

export interface PerformanceMedia {
  uri: string
  loop: boolean
}

/** The property in which an author edits the duration. */
export interface PerformanceDurationField {
  durationField?: string
  durationFieldType?: 'number' | 'string'
  /** What the member lasts beyond the property's value, in milliseconds. */
  durationFieldOffset?: number
}

/** What a member starts and leaves running. */
export interface PerformanceOpenEndedChannel {
  /** Whether a later block stops or replaces it. */
  isEndedBy(later: ChapterBlock): boolean
}

export interface PerformanceBlockTiming extends PerformanceDurationField {
  duration: number
  /** Later members without a start of their own wait for this one. */
  advances: boolean
  /** What the member starts lasts until another ends it, or until the segment does. */
  openEnded?: PerformanceOpenEndedChannel
  /** How long it holds up later members, where that is not its whole duration. */
  advanceDuration?: number
  /** What the member starts ends by itself after `duration`, unless another ends it first. */
  lifetimeChannel?: PerformanceOpenEndedChannel
  media?: PerformanceMedia
}

export const POINT: Readonly<PerformanceBlockTiming> = Object.freeze({ duration: 0, advances: false })

export const UNTIL_SEGMENT_END: PerformanceOpenEndedChannel = { isEndedBy: () => false }

export function durationFieldSpec(
  durationField: string,
  durationFieldType: 'number' | 'string',
  offset = 0,
): PerformanceDurationField {
  return offset > 0
    ? { durationField, durationFieldType, durationFieldOffset: offset }
    : { durationField, durationFieldType }
}

export function openEndedTiming(
  openEnded: PerformanceOpenEndedChannel,
  media?: PerformanceMedia,
): PerformanceBlockTiming {
  return presentMembers({ duration: 0, advances: false, openEnded, media })
}

/** A fade that goes on behind the later members. */
export function fadeTiming(durationField: string, value: unknown, defaultMs = 0): PerformanceBlockTiming {
  const duration = Math.max(0, readLeadingInteger(value) ?? defaultMs)
  return { duration, advances: false, ...durationFieldSpec(durationField, 'string') }
}
