/*
 * Finds the performance segments of a block list that could be packed as a unit, and turns down
 * each request to pack one. The lookup result is keyed by the block index at which a segment
 * starts, so a caller walking the list can ask at each position.
 */
import {
  PERFORMANCE_SEGMENT_START_BLOCK_TYPE,
  type PerformanceSegmentRange,
  resolvePerformanceSegments,
} from '@engine/content/performance/segment'
import type { ChapterBlock, ChapterCompileContext, DialogueGroupHolder } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import type { BlockPack } from './compile-output'
import { performanceSegmentCrossesControlFlow } from './control-flow/structures'
import type { StoryParagraphTexts } from './converters/paragraph'
import type { PortraitPass } from './speaking/portrait-pass'
import { reportUnsupported } from './unsupported'

export interface PerformanceSegmentRequest {
  blocks: readonly ChapterBlock[]
  range: PerformanceSegmentRange
  context: ChapterCompileContext | undefined
  dialogueGroup: DialogueGroupHolder
  portraits: PortraitPass
  sourceFragmentId: string | undefined
}

/**
 * Conversion steps that the caller hands in, so the packer needs no import of the block
 * converters.
 */
export interface PerformanceSegmentHooks {
  convertBlock(
    block: ChapterBlock,
    context: ChapterCompileContext | undefined,
    dialogueGroup: DialogueGroupHolder,
    portraits?: PortraitPass,
  ): OPNode[]
  collectParagraphTexts(
    blocks: readonly ChapterBlock[],
    context: ChapterCompileContext | undefined,
  ): StoryParagraphTexts
  isWrapUpOp(block: ChapterBlock, node: OPNode): boolean
}

export function resolvePackablePerformanceSegments(blocks: readonly ChapterBlock[]): {
  byStartIndex: Map<number, PerformanceSegmentRange>
} {
  // Without a start marker the segment resolver is not run and the map is empty.
  const hasMarker = blocks.some((block) => block.type === PERFORMANCE_SEGMENT_START_BLOCK_TYPE)
  const segments = hasMarker ? resolvePerformanceSegments(blocks).segments : []
  // A segment that crosses the bounds of a control flow structure is dropped, since its blocks do
  // not all belong to one list.
  const packable = segments.filter((segment) => !performanceSegmentCrossesControlFlow(blocks, segment))
  return { byStartIndex: new Map(packable.map((segment) => [segment.startIndex, segment])) }
}

/** This version has no timeline to play a segment on, so none is packed. */
export function packPerformanceSegment(
  _request: PerformanceSegmentRequest,
  _hooks: PerformanceSegmentHooks,
): BlockPack | undefined {
  // The undefined result tells the caller that there is no pack for this segment.
  reportUnsupported(PERFORMANCE_SEGMENT_START_BLOCK_TYPE)
  return undefined
}
