import type { ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import { reportUnsupported } from '../unsupported'

export interface StoryParagraphGroup {
  /** Null when no block of the run has text. */
  op: OPNode | null
  consumed: number
  /** Per block of the run, its paragraph inside the operation; absent for a block that adds none. */
  subIdxForBlock: (number | undefined)[]
}

export function collectStoryParagraphGroup(
  _blocks: readonly ChapterBlock[],
  _start: number,
  _context: ChapterCompileContext | undefined,
): StoryParagraphGroup {
  reportUnsupported('storyParagraph')
  return { op: null, consumed: 1, subIdxForBlock: [undefined] }
}
