// In older chapters a stage animation block opened a segment itself. They get start markers as they are loaded.
import type { BlockProps, ChapterBlock, ChapterFragment } from '@engine/types/chapter'
import { getTextFromContent } from '../block'
import { presentMembers } from '../members'
import { readText } from '../read'
import { parseStageAnimationClip } from '../stage/clip'
import {
  PERFORMANCE_SEGMENT_END_BLOCK_TYPE,
  PERFORMANCE_SEGMENT_START_BLOCK_TYPE,
  type PerformanceSegmentRange,
  resolvePerformanceSegments,
} from './segment'

/**
 * Any one of these being defined, even as false, marks a stage animation block as legacy. The
 * migration takes them off every such block, so a second run finds nothing left to do.
 */
const LEGACY_SEGMENT_PROPS = ['performanceSegment', 'segmentEndBehavior', 'segmentForceWatch']
/**
 * Props that are not copied to the start marker. Two of the legacy ones are put back by
 * startMarkerOf when they hold a value that still counts.
 */
const LEGACY_START_DROPPED_PROPS = [
  ...LEGACY_SEGMENT_PROPS,
  'clipJson',
  'loop',
  'playbackRate',
  'waitForComplete',
  'segmentStart',
  'segmentHold',
  'segmentHoldAuto',
]

/** Notes, drafts and rules, as far as older chapters have them: a newer type of block need not be added. */
const TYPES_WITHOUT_INSTRUCTION: ReadonlySet<string> = new Set([
  PERFORMANCE_SEGMENT_END_BLOCK_TYPE,
  'paragraph',
  'cmdDraft',
  'comment',
  'portraitStyleRule',
])

/** Returns the very same chapter when it is up to date, and shares the fragments that are. */
export function migrateLegacyChapterFile<Chapter extends { fragments?: readonly ChapterFragment[] }>(
  chapter: Chapter,
): Chapter {
  const { fragments } = chapter
  // A chapter whose fragments are missing or not an array also comes back untouched.
  if (!Array.isArray(fragments) || !fragments.some(needsMigration)) return chapter
  const migrate = (fragment: ChapterFragment) =>
    needsMigration(fragment)
      ? { ...fragment, blocks: migrateLegacyPerformanceSegmentBlocks(fragment.blocks).blocks }
      : fragment
  return { ...chapter, fragments: fragments.map(migrate) }
}

/** The file has not been checked yet: a fragment may be null or lack its blocks. */
function needsMigration(fragment: Partial<ChapterFragment> | null): boolean {
  return Array.isArray(fragment?.blocks) && mightContainLegacyPerformanceSegments(fragment.blocks)
}

/**
 * Replaces a legacy start by its clip, if that has content, followed by a start marker. Stage
 * animations that merely carry legacy props lose them, and other blocks are passed on as the same
 * objects. The input array itself is not modified.
 */
export function migrateLegacyPerformanceSegmentBlocks(blocks: ChapterBlock[]): {
  blocks: ChapterBlock[]
  changed: boolean
} {
  if (!mightContainLegacyPerformanceSegments(blocks)) return { blocks, changed: false }
  // These indices refer to the input list, as does `index` in the callback below; positions in the
  // result shift as soon as one block becomes two.
  const activeStarts = activeLegacySegmentStartIndices(blocks)
  // The `?? []` makes flatMap skip blocks that have no id.
  const takenIds = new Set(blocks.flatMap((block) => block.id ?? []))
  const migrated = blocks.flatMap((block, index) => {
    if (!isLegacyPerformanceSegmentStartBlock(block))
      return hasLegacySegmentProps(block) ? withoutLegacySegmentProps(block) : block
    if (!clipHasContent(block.props?.clipJson)) return startMarkerOf(block)
    // The marker keeps the block's own id, so the clip needs a new one.
    const id = block.id ? legacyPerformanceSegmentClipBlockId(block.id, takenIds) : undefined
    // Without this, two starts sharing the id 's' would both give their clip the id 's-clip'.
    if (id) takenIds.add(id)
    return [clipBlockOf(block, id, activeStarts.has(index)), startMarkerOf(block)]
  })
  return { blocks: migrated, changed: true }
}

function mightContainLegacyPerformanceSegments(blocks: readonly ChapterBlock[]): boolean {
  return blocks.some(hasLegacySegmentProps)
}

/**
 * A null entry compares as undefined here and ends the test at once, so its props are never
 * reached.
 */
function hasLegacySegmentProps(block: ChapterBlock | null): boolean {
  return block?.type === 'stageAnimation' && LEGACY_SEGMENT_PROPS.some((name) => block.props?.[name] !== undefined)
}

function isLegacyPerformanceSegmentStartBlock(block: ChapterBlock): boolean {
  return block.type === 'stageAnimation' && block.props?.performanceSegment === true
}

/** The starts that really played as segments: closed, and with something to do. */
function activeLegacySegmentStartIndices(blocks: readonly ChapterBlock[]): Set<number> {
  // Legacy starts are retyped on copies so that the resolver recognises them as markers. The list
  // keeps its length, so the indices found also fit the original. A disabled start stays disabled
  // and lands among the inactive ranges, which are not returned.
  const marked = blocks.map((block) =>
    isLegacyPerformanceSegmentStartBlock(block) ? { ...block, type: PERFORMANCE_SEGMENT_START_BLOCK_TYPE } : block,
  )
  const active = resolvePerformanceSegments(marked).segments.filter(
    (segment) => segment.endIndex !== null && countPerformanceSegmentInstructions(marked, segment) > 0,
  )
  return new Set(active.map((segment) => segment.startIndex))
}

function countPerformanceSegmentInstructions(
  blocks: readonly ChapterBlock[],
  segment: PerformanceSegmentRange,
): number {
  return segment.memberIndices.flatMap((index) => blocks[index] ?? []).filter(producesPerformanceSegmentInstruction)
    .length
}

/**
 * Narration and story paragraphs count only when they have text, and an extension call only when
 * its target contains a slash: 'tools/run' counts, 'run' does not.
 */
export function producesPerformanceSegmentInstruction({ type, props, content }: ChapterBlock): boolean {
  if (!type || TYPES_WITHOUT_INSTRUCTION.has(type)) return false
  // A disabled mask block still does something: it removes its mask.
  if (props?.disabled === true && type !== 'stageMask') return false
  if (type === 'narration' || type === 'storyParagraph') return getTextFromContent(content) !== ''
  return type !== 'callExtensionFunction' || readText(props?.target).includes('/')
}

/**
 * An unreadable clip such as '{' parses to no tracks and no events, so it counts as empty and
 * leaves just the marker.
 */
function clipHasContent(clipJson: unknown): boolean {
  const { tracks, events } = parseStageAnimationClip(clipJson)
  return tracks.length > 0 || events.length > 0
}

/**
 * For 's' this tries 's-clip', then 's-clip-2', 's-clip-3' and so on until one is free. It only
 * reads takenIds; the caller has to add the result.
 */
function legacyPerformanceSegmentClipBlockId(startId: string, takenIds: ReadonlySet<string>): string {
  let id = `${startId}-clip`
  for (let number = 2; takenIds.has(id); number++) id = `${startId}-clip-${number}`
  return id
}

/** A clip may not stand inside a segment, so it plays just before: beside an active one, without holding it up. */
function clipBlockOf({ props = {} }: ChapterBlock, id: string | undefined, isActive: boolean): ChapterBlock {
  // An active clip gets fixed values whatever was stored, so a loop of '3' becomes '0'. An
  // inactive one keeps its settings, and `||` treats an empty text as missing, so a
  // waitForComplete of '' becomes 'true'.
  const playback = isActive
    ? { loop: '0', playbackRate: '1', waitForComplete: 'false' }
    : {
        loop: readText(props.loop) || '0',
        playbackRate: readText(props.playbackRate) || '1',
        waitForComplete: readText(props.waitForComplete) || 'true',
      }
  // A start without an id gives a clip without one.
  return presentMembers({
    id,
    type: 'stageAnimation',
    props: { name: readText(props.name), clipJson: props.clipJson, disabled: props.disabled === true, ...playback },
  })
}

function startMarkerOf(block: ChapterBlock): ChapterBlock {
  const { name, disabled, ...props } = block.props ?? {}
  // The order of the spreads matters: dropped props are filtered out first, then
  // segmentEndBehavior and segmentForceWatch are added back, but only as 'waitForClick' and true.
  // An end behavior of 'next' therefore disappears, while a prop unknown to the migration, such as
  // a note, survives.
  return {
    ...block,
    type: PERFORMANCE_SEGMENT_START_BLOCK_TYPE,
    props: {
      name: readText(name),
      disabled: disabled === true,
      ...withoutProps(props, LEGACY_START_DROPPED_PROPS),
      ...(props.segmentEndBehavior === 'waitForClick' && { segmentEndBehavior: 'waitForClick' }),
      ...(props.segmentForceWatch === true && { segmentForceWatch: true }),
    },
  }
}

function withoutLegacySegmentProps(block: ChapterBlock): ChapterBlock {
  return { ...block, props: withoutProps(block.props ?? {}, LEGACY_SEGMENT_PROPS) }
}

function withoutProps(props: BlockProps, names: readonly string[]): BlockProps {
  return Object.fromEntries(Object.entries(props).filter(([name]) => !names.includes(name)))
}
