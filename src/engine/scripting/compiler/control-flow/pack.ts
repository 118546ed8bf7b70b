import { createLogger } from '@engine/base/log'
import type { CompileSteps } from '@engine/types/chapter'
import type { BlockPack } from '../compile-output'
import { buildControlFlowStructureNode, type ControlFlowRequest, enabledArms } from './nodes'
import type { ControlFlowArm } from './resolve'
import { structureLabel } from './structures'

const log = createLogger('[blocks-to-ops]')

/** A choice's preamble followed by the structure's node, or by the operations of the arm that the context forces. */
export function* packControlFlowStructure(request: ControlFlowRequest): CompileSteps<BlockPack> {
  const { blocks, structure, context } = request
  const packer = new StructurePacker(request)
  if (structure.disabled) return packer.pack
  if (enabledArms(structure).length === 0) {
    log.warn(`${structureLabel(blocks, structure)}没有可用的选项，整个结构不执行`)
    return packer.pack
  }

  yield* packer.inline(structure.startIndex + 1, structure.preambleEnd)
  const forcedArm = structure.arms[context?.controlFlowForcedArms?.get(structure.startBlockId) ?? -1]
  if (forcedArm) yield* packer.addForcedArm(forcedArm)
  else yield* packer.addNode()
  return packer.pack
}

/** Its block indices count in the whole list, the pack's from the start marker. */
class StructurePacker {
  readonly pack: BlockPack
  /** What stands for blocks that have no operation of their own in the pack. */
  private runningOffset = -1

  constructor(private readonly request: ControlFlowRequest) {
    const consumed = request.structure.lastIndex - request.structure.startIndex + 1
    const perBlock = <Entry>(entry: Entry) => new Array<Entry>(consumed).fill(entry)
    this.pack = {
      nodes: [],
      consumed,
      blockOpOffsets: perBlock(-1),
      blockGeneratedOpOffsets: perBlock(-1),
      blockParagraphSubIdx: perBlock(undefined),
      blockPerformanceTime: perBlock(undefined),
    }
  }

  /** Compiles blocks into the pack's own list. They always play, so they share the carry of the list around them. */
  *inline(from: number, to: number): CompileSteps<void> {
    if (from >= to) return
    const { pack } = this
    const { blocks, structure, context } = this.request
    const compiled = yield { blocks: blocks.slice(from, to), context }
    const base = pack.nodes.length
    pack.nodes = pack.nodes.concat(compiled.opNodes)

    for (const [position, representative] of compiled.blockLastOpIdx.entries()) {
      const entry = from + position - structure.startIndex
      const generated = compiled.blockLastGeneratedOpIdx[position] ?? -1
      if (representative >= 0) this.runningOffset = base + representative
      pack.blockOpOffsets[entry] = this.runningOffset
      pack.blockGeneratedOpOffsets[entry] = generated >= 0 ? base + generated : -1
      pack.blockParagraphSubIdx[entry] = compiled.blockParagraphSubIdx[position]
      pack.blockPerformanceTime[entry] = compiled.blockPerformanceTime[position]
    }
  }

  *addForcedArm({ bodyStart, bodyEnd, disabled }: ControlFlowArm): CompileSteps<void> {
    this.fillFrom(this.request.structure.preambleEnd)
    if (disabled) return
    yield* this.inline(bodyStart, bodyEnd)
    this.fillFrom(bodyEnd)
  }

  *addNode(): CompileSteps<void> {
    const { pack } = this
    const { startIndex, preambleEnd } = this.request.structure
    const node = yield* buildControlFlowStructureNode(this.request)
    if (node) {
      // Generated offsets rise with the blocks, so after a preamble the node counts as the first option's.
      const owner = pack.nodes.length > 0 ? preambleEnd : startIndex
      this.runningOffset = pack.nodes.push(node) - 1
      pack.blockGeneratedOpOffsets[owner - startIndex] = this.runningOffset
    }
    this.fillFrom(preambleEnd)
  }

  private fillFrom(blockIndex: number): void {
    this.pack.blockOpOffsets.fill(this.runningOffset, blockIndex - this.request.structure.startIndex)
  }
}
