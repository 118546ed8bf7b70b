// Story paragraphs of a segment share a page, which the segment's clock turns over instead of the player.
import type { ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { OPNode, PerformanceSegmentCue } from '@engine/types/operation'
import { OPShowParagraph } from '../../operations/dialogue/show-paragraph'
import { OPAdvanceParagraph, OPHideParagraph } from '../../operations/stage/paragraph-control'
import type { StoryParagraphTexts } from '../converters/paragraph'
import type { PerformanceSegmentHooks } from './pack'
import { resolvePerformanceSegmentCueKind } from './segment-rules'

interface PerformanceParagraphPlan {
  paragraph: NonNullable<PerformanceSegmentCue['paragraph']>
  /** The whole page, on the member that opens it. */
  show?: StoryParagraphTexts
}

/** Members of other kinds may stand between the paragraphs of one page, so that the stage moves while it is read. */
function resolvePerformanceSegmentParagraphGroups(
  blocks: readonly ChapterBlock[],
  memberIndices: readonly number[],
): number[][] {
  const groups: number[][] = []
  let open: number[] | undefined
  for (const index of memberIndices) {
    const block = blocks[index]
    if (!block || block.props?.disabled === true) continue
    const kind = resolvePerformanceSegmentCueKind(block)
    // The text box takes the place of the page.
    if (kind === 'dialogue') open = undefined
    if (kind !== 'paragraph') continue
    if (!open) {
      open = []
      groups.push(open)
    }
    open.push(index)
  }
  return groups
}

/** By block index. A paragraph without text has no plan. */
export function planPerformanceParagraphGroups(
  blocks: readonly ChapterBlock[],
  memberIndices: readonly number[],
  context: ChapterCompileContext | undefined,
  hooks: Pick<PerformanceSegmentHooks, 'collectParagraphTexts'>,
  segmentId: string,
): Map<number, PerformanceParagraphPlan> {
  const plans = new Map<number, PerformanceParagraphPlan>()
  for (const group of resolvePerformanceSegmentParagraphGroups(blocks, memberIndices)) {
    const page = hooks.collectParagraphTexts(
      group.flatMap((index) => blocks[index] ?? []),
      context,
    )
    const shown = group.filter((_, position) => page.subIdxForBlock[position] !== undefined)
    const [first] = shown
    if (first === undefined) continue
    const groupId = blocks[first]?.id || `${segmentId}:paragraph:${first}`
    for (const [index, blockIndex] of shown.entries()) {
      const paragraph = { groupId, index, last: index === shown.length - 1 }
      plans.set(blockIndex, index === 0 ? { paragraph, show: page } : { paragraph })
    }
  }
  return plans
}

export function createParagraphOps({ paragraph, show }: PerformanceParagraphPlan): {
  body: OPNode[]
  wrapUp: OPNode[]
} {
  const { groupId, index, last } = paragraph
  return {
    body: [show ? createTimedPage(show, groupId) : new OPAdvanceParagraph({ groupId, index })],
    wrapUp: last ? [new OPHideParagraph({ completeTyping: true })] : [],
  }
}

function createTimedPage({ subIdxForBlock: _, ...page }: StoryParagraphTexts, groupId: string): OPShowParagraph {
  return new OPShowParagraph({ ...page, timed: true, groupId })
}
