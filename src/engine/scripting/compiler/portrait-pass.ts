import type { ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import { reportUnsupported } from './unsupported'

/** Stages the characters around each line of one block list: speaking styles, focus, breath and camera. */
export interface PortraitPass {
  /** The operations to play for the block, in place of those its converter made. */
  processBlock(block: ChapterBlock, nodes: OPNode[]): OPNode[]
  /** Brings this list's performance state back after a choice or condition that changed it. */
  afterNestedStructure(): OPNode[]
}

/** This version has no speaking rules, so every block plays as it was converted. */
export function createPortraitPass(_context: ChapterCompileContext | undefined): PortraitPass {
  return {
    processBlock(block, nodes) {
      if (block.type === 'portraitStyleRule') reportUnsupported(block.type)
      return nodes
    },
    afterNestedStructure: () => [],
  }
}
