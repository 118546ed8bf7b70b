// The properties with which authors time a segment and its members. No other file knows their names.
import { isFilledText } from '@engine/content/members'
import { optionalNonNegative, readJsonText } from '@engine/content/optional-fields'
import { readBooleanProp, readList } from '@engine/content/read'
import type { ChapterBlock } from '@engine/types/chapter'

/**
 * How long a line stays, in milliseconds. A hold that the authoring side has worked out by itself counts as well, since
 * only it knows how long the voices are.
 */
export const HOLD_FIELD = 'segmentHold'

/** Milliseconds from the start of the segment. Returns undefined when the member follows those before it. */
export function readPerformanceSegmentStart({ props }: ChapterBlock): number | undefined {
  return optionalNonNegative(props?.segmentStart)
}

export function readPerformanceSegmentHold({ props }: ChapterBlock): number | undefined {
  return optionalNonNegative(props?.[HOLD_FIELD])
}

/** After how many milliseconds what the member starts ends by itself, if its type of block can. */
export function readAuthoredLifetime({ props }: ChapterBlock): number | undefined {
  return optionalNonNegative(props?.segmentLifetime)
}

/** Repeats behind the story until a block or the chapter's end stops it. */
export function isPerformanceSegmentBackgroundLoop(start: ChapterBlock): boolean {
  return readBooleanProp(start.props?.segmentBackgroundLoop) === true
}

/** The lanes whose members are left out. */
export function readPerformanceSegmentDisabledTracks({ props }: ChapterBlock): ReadonlySet<string> {
  return new Set(readList(readJsonText(props?.segmentDisabledTracks)).filter(isFilledText))
}
