// What a type of block says about its part in a performance segment. The rest of this folder asks it and no other.
import type { PerformanceSegmentMessageKey } from '@engine/content/performance/segment-issues'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import type { OPNode, PerformanceSegmentCue } from '@engine/types/operation'
import { type PerformanceBlockTiming, type PerformanceTimingOptions, POINT } from './block-timing'

const PERFORMANCE_SEGMENT_DISALLOWED_MESSAGE_KEYS = {
  'modal-ui': 'modalExtensionUI',
  flow: 'disallowedFlow',
  'player-action': 'disallowedPlayerAction',
  wait: 'disallowedWait',
  'auto-play': 'disallowedAutoPlay',
  'loading-strategy': 'disallowedLoadingStrategy',
  'nested-stage-animation': 'disallowedStageAnimation',
  'nested-segment': 'nestedSegment',
  other: 'disallowedOther',
} as const satisfies Record<string, PerformanceSegmentMessageKey>
export type PerformanceSegmentDisallowedReason = keyof typeof PERFORMANCE_SEGMENT_DISALLOWED_MESSAGE_KEYS

export type PerformanceBackgroundDisallowedReason =
  'text' | 'character' | 'curtain' | 'side-effect' | 'sound-channel' | 'other'

/** "allowed", or why not. */
export type Verdict<Reason extends string> = 'allowed' | Reason | ((block: ChapterBlock) => 'allowed' | Reason)

/** The rows of the authoring timeline. An author can switch each of them off. */
export type PerformanceLane =
  | 'text'
  | 'style'
  | 'character'
  | 'animation'
  | 'scene'
  | 'camera'
  | 'curtain'
  | 'mask'
  | 'sound'
  | 'video'
  | 'particle'
  | 'floating-text'
  | 'system'

export interface PerformancePart {
  /** Whether a segment may hold the block. It must neither wait for the player nor change where the story goes. */
  inSegment: Verdict<PerformanceSegmentDisallowedReason>
  /** Whether a segment that repeats behind the story may hold it as well: only what dresses the stage. */
  inLoop: Verdict<PerformanceBackgroundDisallowedReason>
  lane: PerformanceLane
  timing(block: ChapterBlock, options: PerformanceTimingOptions): PerformanceBlockTiming
  /** What the block claims on stage, in the words of `content/performance/object-keys.ts`. */
  objectKeys(block: ChapterBlock, options: PerformanceTimingOptions): string[]
  /** Only what shows or closes text is anything else than "other". */
  cueKind?: PerformanceSegmentCue['kind']
  /** An author can give what the block starts a time after which it ends by itself. */
  lifetime?: PerformanceLifetime
  /** It has no place on the timeline. */
  isPlaceholder?: true
  /** What the block adds to and a load does not take back. Loading plays the segment again, so it would count twice. */
  accumulates?(props: BlockProps): string | undefined
  /** For a block that acts at both ends of its time: nobody waits for what lies between. */
  splitCue?(props: BlockProps, nodes: readonly OPNode[]): SplitCue | undefined
}

interface PerformanceLifetime {
  /** The properties that hold the fades at the two ends, and what counts without them. */
  fadeInField: string
  fadeOutField: string
  defaultFadeMs: number
  /** Gives the operation that starts the effect a fade that fits into the lifetime. */
  setFadeIn(node: OPNode, fadeInMs: number): void
  /** The block that ends what the given one has started. */
  endBlock(block: ChapterBlock, fadeOutMs: number): ChapterBlock
}

interface SplitCue {
  first: { node: OPNode; durationMs: number }
  last: { node: OPNode; durationMs: number }
}

export const takesNoTime = () => POINT
const claimsNothing = () => []
export const claims =
  (...objectKeys: string[]) =>
  () =>
    objectKeys

/** Done in a moment, beside everything else. Types that nobody knows play like this too. */
export const MOMENTARY_PART: PerformancePart = {
  inSegment: 'allowed',
  inLoop: 'other',
  lane: 'system',
  timing: takesNoTime,
  objectKeys: claimsNothing,
}

/** It reaches beyond the stage, so that a loop would do it again and again. */
export const SIDE_EFFECT_PART: PerformancePart = { ...MOMENTARY_PART, inLoop: 'side-effect' }

export const NOTE_PART: PerformancePart = { ...MOMENTARY_PART, inLoop: 'allowed' }

export const PLACEHOLDER_PART: PerformancePart = { ...NOTE_PART, isPlaceholder: true }

export function refusedInSegments(inSegment: Verdict<PerformanceSegmentDisallowedReason>): PerformancePart {
  return { ...MOMENTARY_PART, inSegment }
}
