import { createLogger } from '@engine/base/log'
import { ownValue } from '@engine/base/records'
import { createPerformanceCarry } from '@engine/content/performance/carry'
import { isPerformanceSegmentMarker } from '@engine/content/performance/segment'
import type {
  BlockCompiler,
  ChapterBlock,
  ChapterCompileContext,
  ChapterCompileResult,
  CompileRequest,
  CompileSteps,
  DialogueGroupHolder,
} from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import { OPHideParagraph } from '../operations/stage/paragraph-control'
import { setOpBlockSource } from './block'
import { CompileOutput } from './compile-output'
import { compileInSteps, finishSteps, isCompileSteps } from './compile-steps'
import { packControlFlowStructure } from './control-flow/pack'
import type { ControlFlowStructure } from './control-flow/resolve'
import { resolveTopLevelControlFlowStructures } from './control-flow/structures'
import { collectStoryParagraphGroup, collectStoryParagraphTexts } from './converters/paragraph'
import { blockTypes, isSwitchedOff } from './converters/table'
import { MAX_EXPAND_DEPTH, sourceFragmentIdOf, withRootFragmentStack } from './fragment-expansion'
import { segmentCompiler } from './needed-code'
import type { PerformanceSegmentHooks, PerformanceSegmentRequest } from './performance/pack'
import { type PortraitPass, PortraitSpeakingStateManager } from './speaking/portrait-pass'
import { getPreviewRepresentativeOpIndex, isDialogueWrapUpOp } from './wrap-up'

const log = createLogger('[convertBlocksToOPNodes]')

const performanceSegmentConversionHooks: PerformanceSegmentHooks = {
  convertBlock: convertSingleBlock,
  collectParagraphTexts: collectStoryParagraphTexts,
  isWrapUpOp: isDialogueWrapUpOp,
}

/** Turns the blocks of one fragment into the operations that play it. */
export function convertBlocksToOPNodes(blocks: readonly ChapterBlock[], context?: ChapterCompileContext): OPNode[] {
  return convertBlocksToOPNodesWithMap(blocks, context).opNodes
}

export const convertBlocksToOPNodesWithMap: BlockCompiler = (blocks, context) =>
  compileInSteps({ blocks, context }, compileList)

function* compileList({ blocks, context: given }: CompileRequest): CompileSteps<ChapterCompileResult> {
  const context = given && {
    ...withRootFragmentStack(blocks, given),
    performanceCarry: given.performanceCarry ?? createPerformanceCarry(),
  }
  if ((context?.expandDepth ?? 0) >= MAX_EXPAND_DEPTH) {
    log.warn(
      `Fragment 嵌套展开深度超过 ${MAX_EXPAND_DEPTH} 层,疑似自调用 / 互引用 Fragment 形成循环,已截断本层展开。检查 callFragment / if / branch 是否构成环路。`,
    )
    return new CompileOutput().result
  }
  return yield* new BlockWalk(blocks, context).compile()
}

/** One block on its own, whether it is disabled or not. */
export function convertSingleBlock(
  block: ChapterBlock,
  context: ChapterCompileContext | undefined,
  dialogueGroup: DialogueGroupHolder,
  portraits?: PortraitPass,
): OPNode[] {
  return finishSteps(convertBlock(block, context, dialogueGroup, portraits), convertBlocksToOPNodesWithMap)
}

function* convertBlock(
  block: ChapterBlock,
  context: ChapterCompileContext | undefined,
  dialogueGroup: DialogueGroupHolder,
  portraits?: PortraitPass,
): CompileSteps<OPNode[]> {
  const answer = ownValue(blockTypes, block.type)?.convert?.(block, context, dialogueGroup)
  const leadsElsewhere = isCompileSteps(answer)
  const converted = leadsElsewhere ? yield* answer : answer
  if (!converted) return []
  const nodes = Array.isArray(converted) ? converted : [converted]
  if (!portraits) return nodes
  return leadsElsewhere ? [...nodes, ...portraits.afterNestedStructure()] : portraits.processBlock(block, nodes)
}

/** One pass over a block list. Each step maps the blocks it takes, so the output always knows which comes next. */
class BlockWalk {
  private readonly output = new CompileOutput()
  private readonly dialogueGroup: DialogueGroupHolder = {}
  private readonly portraits: PortraitPass
  private readonly sourceFragmentId: string | undefined

  constructor(
    private readonly blocks: readonly ChapterBlock[],
    private readonly context: ChapterCompileContext | undefined,
  ) {
    this.portraits = new PortraitSpeakingStateManager(context)
    this.sourceFragmentId = sourceFragmentIdOf(context)
  }

  *compile(): CompileSteps<ChapterCompileResult> {
    const structures = resolveTopLevelControlFlowStructures(this.blocks).byStartIndex
    const segments = this.blocks.some(isPerformanceSegmentMarker)
      ? segmentCompiler.get().resolvePackablePerformanceSegments(this.blocks).byStartIndex
      : undefined

    for (const [index, block] of this.blocks.entries()) {
      if (index < this.output.mappedBlocks) continue
      const structure = structures.get(index)
      const segment = segments?.get(index)
      if (structure) yield* this.addStructure(structure)
      else if (segment && this.addSegment(segment)) continue
      else if (block.type === 'storyParagraph') this.addParagraphRun(index)
      else yield* this.addBlock(block)
    }
    return this.output.result
  }

  private *addStructure(structure: ControlFlowStructure): CompileSteps<void> {
    const { blocks, context, sourceFragmentId, output } = this
    const request = { blocks, structure, context, sourceFragmentId }
    output.appendPack(yield* packControlFlowStructure(request))
    output.append(this.portraits.afterNestedStructure())
    this.dialogueGroup.current = undefined
  }

  /** False when the segment is not packed after all: its blocks then play one after another. */
  private addSegment(range: PerformanceSegmentRequest['range']): boolean {
    const { blocks, context, dialogueGroup, portraits, sourceFragmentId } = this
    const request = { blocks, range, context, dialogueGroup, portraits, sourceFragmentId }
    const pack = segmentCompiler.get().packPerformanceSegment(request, performanceSegmentConversionHooks)
    if (pack) this.output.appendPack(pack)
    return pack !== undefined
  }

  private addParagraphRun(start: number): void {
    const { output } = this
    const { op, consumed, subIdxForBlock } = collectStoryParagraphGroup(this.blocks, start, this.context)
    const run = this.blocks.slice(start, start + consumed)
    if (!op) {
      for (const _ of run) output.mapSilentBlock()
      return
    }

    const shown = run.filter((_, offset) => subIdxForBlock[offset] !== undefined)
    const hide = new OPHideParagraph({})
    const paragraphBlockIds = shown.map(({ id }) => id)
    op.blockSource = { fragmentId: this.sourceFragmentId, blockId: paragraphBlockIds[0], paragraphBlockIds }
    setOpBlockSource(hide, this.sourceFragmentId, shown.at(-1)?.id)
    const showIndex = output.append([op, hide])
    let paragraph = 0
    for (const offset of run.keys()) {
      paragraph = subIdxForBlock[offset] ?? paragraph
      output.mapBlock(showIndex, offset === run.length - 1 ? showIndex + 1 : showIndex, paragraph)
    }
  }

  private *addBlock(block: ChapterBlock): CompileSteps<void> {
    const { output } = this
    const nodes = isSwitchedOff(block)
      ? []
      : yield* convertBlock(block, this.context, this.dialogueGroup, this.portraits)
    if (nodes.length === 0) {
      output.mapSilentBlock()
      return
    }

    for (const node of nodes) setOpBlockSource(node, this.sourceFragmentId, block.id)
    const first = output.append(nodes)
    const last = first + nodes.length - 1
    output.mapBlock(getPreviewRepresentativeOpIndex(block, output.result.opNodes, first, last), last)
  }
}
