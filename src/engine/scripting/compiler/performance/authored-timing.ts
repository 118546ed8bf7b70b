/** The properties with which authors time a segment and its members. No other file knows their names. */
import { isFilledText } from '@engine/content/members'
import { optionalNonNegative, readJsonText } from '@engine/content/optional-fields'
import { PERFORMANCE_DEFAULT_PARTICLE_FADE_MS } from '@engine/content/performance/segment-timing-defaults'
import { readBooleanProp, readList } from '@engine/content/read'
import { DEFAULT_STAGE_MASK_TRANSITION_DURATION } from '@engine/content/stage/stage-mask'
import type { ChapterBlock } from '@engine/types/chapter'

/**
 * How long a line stays, in milliseconds. A hold that the authoring side has worked out by itself counts as well, since
 * only it knows how long the voices are.
 */
export const HOLD_FIELD = 'segmentHold'

const LIFETIME_FIELD = 'segmentLifetime'

/** The fades at the two ends of a limited lifetime, by block type. */
const LIFETIME_FIELDS = {
  sound: { fadeIn: 'fadeDuration', fadeOut: 'fadeOutDuration', defaultMs: 0 },
  video: { fadeIn: 'fadeInDuration', fadeOut: 'fadeOutDuration', defaultMs: 0 },
  particle: {
    fadeIn: 'fadeInDuration',
    fadeOut: 'fadeOutDuration',
    defaultMs: PERFORMANCE_DEFAULT_PARTICLE_FADE_MS,
  },
  stageMask: {
    fadeIn: 'enterDuration',
    fadeOut: 'exitDuration',
    defaultMs: DEFAULT_STAGE_MASK_TRANSITION_DURATION,
  },
} as const
export type LimitedBlockType = keyof typeof LIFETIME_FIELDS

/** Milliseconds from the start of the segment. Returns undefined when the member follows those before it. */
export function readPerformanceSegmentStart({ props }: ChapterBlock): number | undefined {
  return optionalNonNegative(props?.segmentStart)
}

export function readPerformanceSegmentHold({ props }: ChapterBlock): number | undefined {
  return optionalNonNegative(props?.[HOLD_FIELD])
}

export function supportsPerformanceLifetime(type: string): type is LimitedBlockType {
  return Object.hasOwn(LIFETIME_FIELDS, type)
}

/** After how many milliseconds what the member starts ends by itself. */
export function readPerformanceLifetime({ type, props }: ChapterBlock): number | undefined {
  return supportsPerformanceLifetime(type) ? optionalNonNegative(props?.[LIFETIME_FIELD]) : undefined
}

export function readLifetimeFades({ type, props }: ChapterBlock): { fadeIn: number; fadeOut: number } | undefined {
  if (!supportsPerformanceLifetime(type)) return undefined
  const { fadeIn, fadeOut, defaultMs } = LIFETIME_FIELDS[type]
  const read = (field: string) => optionalNonNegative(props?.[field]) ?? defaultMs
  return { fadeIn: read(fadeIn), fadeOut: read(fadeOut) }
}

/** Repeats behind the story until a block or the chapter's end stops it. */
export function isPerformanceSegmentBackgroundLoop(start: ChapterBlock): boolean {
  return readBooleanProp(start.props?.segmentBackgroundLoop) === true
}

/** The lanes whose members are left out. */
export function readPerformanceSegmentDisabledTracks({ props }: ChapterBlock): ReadonlySet<string> {
  return new Set(readList(readJsonText(props?.segmentDisabledTracks)).filter(isFilledText))
}
