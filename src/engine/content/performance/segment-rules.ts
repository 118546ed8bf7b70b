/*
 * Decides which blocks may stand in a performance segment, which may repeat in a background one,
 * and which count towards timing and instructions. Two tables become maps from block type to
 * reason. A type missing from the segment map is allowed, whereas a background block has to match
 * an allow rule, so checking a background segment means asking both. The instruction test builds
 * on the timing test, and the count applies it to a segment's members.
 */
import type { ChapterBlock } from '@engine/types/chapter'
import { getTextFromContent, isModalExtensionUIBlock } from '../block'
import { readText } from '../read'
import {
  PERFORMANCE_SEGMENT_END_BLOCK_TYPE,
  PERFORMANCE_SEGMENT_START_BLOCK_TYPE,
  type PerformanceSegmentRange,
} from './segment'
import type { PerformanceSegmentMessageKey } from './segment-issues'

/**
 * Exempt from the background rules and left out of the timing.
 */
export const PERFORMANCE_SEGMENT_PLACEHOLDER_BLOCK_TYPES: ReadonlySet<string> = new Set(['paragraph', 'cmdDraft'])
/**
 * These pass the timing test when enabled, yet never add to the instruction count.
 */
export const PERFORMANCE_NON_INSTRUCTION_BLOCK_TYPES: ReadonlySet<string> = new Set(['comment', 'portraitStyleRule'])

/**
 * `satisfies` checks each value against the known message keys, while `as const` keeps the keys
 * and values exact; the union of reasons below is taken from the keys.
 */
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

const SEGMENT_REASONS = reasonByType<PerformanceSegmentDisallowedReason>([
  ['flow', ['branch', 'if', 'callFragment', 'endChapter', 'returnToEntry']],
  ['flow', ['choiceStart', 'choiceOption', 'choiceEnd', 'conditionStart', 'conditionElse', 'conditionEnd']],
  ['player-action', ['playerInput', 'systemMessage']],
  ['wait', ['wait']],
  ['auto-play', ['enterAutoPlay', 'exitAutoPlay']],
  ['loading-strategy', ['loadingStrategy']],
  ['nested-stage-animation', ['stageAnimation']],
  ['nested-segment', [PERFORMANCE_SEGMENT_START_BLOCK_TYPE]],
])

/**
 * Gives the reason for a refusal, not the refusal itself: 'sound' and 'animateSprite' are listed
 * although some of their blocks are allowed, because the map is consulted only after the allow
 * rules have failed.
 */
const BACKGROUND_REASONS = reasonByType<PerformanceBackgroundDisallowedReason>([
  ['text', ['dialogue', 'narration', 'storyParagraph', 'closeDialogue', 'switchDialogueStyle', 'switchParagraphStyle']],
  ['character', ['showCharacter', 'updateCharacter', 'removeCharacter', 'portraitStyleRule', 'animateSprite']],
  ['curtain', ['curtain']],
  ['side-effect', ['setver', 'unlockSteamAchievement', 'steamAction', 'openExternalUrl']],
  ['side-effect', ['callExtensionFunction', 'showExtensionUI', 'hideExtensionUI']],
  ['sound-channel', ['sound']],
])

/** What only dresses the stage, and so may repeat behind the story. */
const PERFORMANCE_BACKGROUND_ALLOWED_BLOCK_TYPES: ReadonlySet<string> = new Set([
  'comment',
  'scene',
  'destroyScene',
  'camera',
  'resetCamera',
  'particle',
  'floatingText',
  'hideFloatingText',
  'stageMask',
  'hideStageMask',
  'video',
  'stopVideo',
  'stopSound',
])

/**
 * Flattens the rows into one entry per type, so a reason may be spread over several rows. If a
 * type were listed twice, the later row would win.
 */
function reasonByType<Reason>(rows: [Reason, string[]][]): ReadonlyMap<string, Reason> {
  return new Map(rows.flatMap(([reason, types]) => types.map((type) => [type, reason] as const)))
}

/**
 * Null means allowed. The two checks on a block's details come before the table, because the table
 * knows only types: a wait with waitForInput set to true is a 'player-action', while any other
 * wait gets the reason 'wait'.
 */
export function performanceSegmentDisallowedReason(block: ChapterBlock): PerformanceSegmentDisallowedReason | null {
  if (isModalExtensionUIBlock(block)) return 'modal-ui'
  if (block.type === 'wait' && block.props?.waitForInput === true) return 'player-action'
  return SEGMENT_REASONS.get(block.type) ?? null
}

export function isBlockAllowedInPerformanceSegment(block: ChapterBlock): boolean {
  return performanceSegmentDisallowedReason(block) === null
}

/** Applies on top of the rules of every segment. */
export function performanceBackgroundDisallowedReason({
  type,
  props,
}: ChapterBlock): PerformanceBackgroundDisallowedReason | null {
  // A sound passes only as 'SE' and otherwise gets 'sound-channel'; a sprite animation passes only
  // on a 'sceneLayer' and otherwise gets 'character'. A type found in neither the allow rules nor
  // the map, such as 'wait', gets 'other'.
  const isAllowed =
    PERFORMANCE_SEGMENT_PLACEHOLDER_BLOCK_TYPES.has(type) ||
    PERFORMANCE_BACKGROUND_ALLOWED_BLOCK_TYPES.has(type) ||
    (type === 'sound' && props?.soundType === 'SE') ||
    (type === 'animateSprite' && props?.targetType === 'sceneLayer')
  return isAllowed ? null : (BACKGROUND_REASONS.get(type) ?? 'other')
}

export function isBlockAllowedInBackgroundPerformance(block: ChapterBlock): boolean {
  return performanceBackgroundDisallowedReason(block) === null
}

/**
 * Blocks without a type, end markers and placeholders drop out whatever their props say. For the
 * rest only the boolean true disables; the text 'true' does not.
 */
export function participatesInPerformanceTiming({ type, props }: ChapterBlock): boolean {
  if (!type || type === PERFORMANCE_SEGMENT_END_BLOCK_TYPE || PERFORMANCE_SEGMENT_PLACEHOLDER_BLOCK_TYPES.has(type))
    return false
  // A disabled mask block still does something: it removes its mask.
  return props?.disabled !== true || type === 'stageMask'
}

/**
 * Takes a block that passes the timing test and asks whether it has anything to do: narration or a
 * story paragraph needs text, and an extension call needs a slash in its target.
 */
export function producesPerformanceSegmentInstruction(block: ChapterBlock): boolean {
  if (!participatesInPerformanceTiming(block) || PERFORMANCE_NON_INSTRUCTION_BLOCK_TYPES.has(block.type)) return false
  if (block.type === 'narration' || block.type === 'storyParagraph') return getTextFromContent(block.content) !== ''
  return block.type !== 'callExtensionFunction' || readText(block.props?.target).includes('/')
}

/**
 * The range must have been resolved from this same list, since its members are plain positions. An
 * index past the end is skipped through `?? []`.
 */
export function countPerformanceSegmentInstructions(
  blocks: readonly ChapterBlock[],
  segment: PerformanceSegmentRange,
): number {
  return segment.memberIndices.flatMap((index) => blocks[index] ?? []).filter(producesPerformanceSegmentInstruction)
    .length
}
