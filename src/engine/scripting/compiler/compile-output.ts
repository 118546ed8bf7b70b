import type { ChapterCompileResult } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'

/** Several blocks compiled as one. The lists have one entry per block; offsets count in `nodes`, -1 means none. */
export interface BlockPack {
  nodes: OPNode[]
  consumed: number
  blockOpOffsets: number[]
  blockGeneratedOpOffsets: number[]
  blockParagraphSubIdx: (number | undefined)[]
  blockPerformanceTime: (number | undefined)[]
}

/** A compile result in the making; it keeps the four block maps in step. */
export class CompileOutput {
  readonly result: ChapterCompileResult = {
    opNodes: [],
    blockLastOpIdx: [],
    blockLastGeneratedOpIdx: [],
    blockParagraphSubIdx: [],
    blockPerformanceTime: [],
  }

  get mappedBlocks(): number {
    return this.result.blockLastOpIdx.length
  }

  /** The operation that stands for the block mapped last. */
  private get previous(): number {
    return this.result.blockLastOpIdx.at(-1) ?? -1
  }

  /** Returns the index of the first of them. */
  append(nodes: readonly OPNode[]): number {
    const base = this.result.opNodes.length
    for (const node of nodes) this.result.opNodes.push(node)
    return base
  }

  mapBlock(representative: number, lastGenerated: number, paragraph?: number, time?: number): void {
    this.result.blockLastOpIdx.push(representative)
    this.result.blockLastGeneratedOpIdx.push(lastGenerated)
    this.result.blockParagraphSubIdx.push(paragraph)
    this.result.blockPerformanceTime.push(time)
  }

  /** A block that made no operation: a seek to it stops where one to the block before it would. */
  mapSilentBlock(): void {
    this.mapBlock(this.previous, -1)
  }

  appendPack(pack: BlockPack): void {
    const base = this.append(pack.nodes)
    const indexOf = (offset: number | undefined, fallback: number) =>
      offset !== undefined && offset >= 0 ? base + offset : fallback
    const firstOffset = pack.blockOpOffsets.find((offset) => offset >= 0)
    const fallback = this.previous >= 0 ? this.previous : indexOf(firstOffset, -1)

    for (let block = 0; block < pack.consumed; block++) {
      this.mapBlock(
        indexOf(pack.blockOpOffsets[block], fallback),
        indexOf(pack.blockGeneratedOpOffsets[block], -1),
        pack.blockParagraphSubIdx[block],
        pack.blockPerformanceTime[block],
      )
    }
  }
}
