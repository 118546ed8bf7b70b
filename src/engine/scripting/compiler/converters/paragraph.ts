import { isPositive } from '@engine/base/numbers'
import { getTextFromContent } from '@engine/content/block'
import { PARAGRAPH_OBJECT_KEY } from '@engine/content/performance/object-keys'
import type { BlockConverter, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { LocalizationRef } from '@engine/types/localization'
import type { OPNode } from '@engine/types/operation'
import { OPShowParagraph } from '../../operations/dialogue/show-paragraph'
import { isBlockDisabled } from '../block'
import type { BlockType } from '../block-type'
import { createLocalizationRef } from '../localization'
import { claims } from '../performance/part'
import { textBlockTiming } from './dialogue/timing'

export interface StoryParagraphTexts {
  texts: string[]
  localizations: (LocalizationRef | undefined)[]
  /** The first that a shown block names; it holds for the whole page. */
  speed?: number
  /** Per block, its paragraph on the page; absent for a block that adds none. */
  subIdxForBlock: (number | undefined)[]
}

interface StoryParagraphGroup extends Pick<StoryParagraphTexts, 'subIdxForBlock'> {
  /** Null when no block of the run has text. */
  op: OPNode | null
  consumed: number
}

export function collectStoryParagraphTexts(
  blocks: readonly ChapterBlock[],
  context: ChapterCompileContext | undefined,
): StoryParagraphTexts {
  const page: StoryParagraphTexts = { texts: [], localizations: [], subIdxForBlock: [] }
  for (const block of blocks) {
    const text = isBlockDisabled(block) ? '' : getTextFromContent(block.content)
    page.subIdxForBlock.push(text ? page.texts.length : undefined)
    if (!text) continue
    page.texts.push(text)
    page.localizations.push(createLocalizationRef(block, 'text', context))
    const speed = block.props?.speed
    if (isPositive(speed)) page.speed ??= speed
  }
  return page
}

/** Merges the paragraph blocks that follow one another from `start` into one page. */
export function collectStoryParagraphGroup(
  blocks: readonly ChapterBlock[],
  start: number,
  context: ChapterCompileContext | undefined,
): StoryParagraphGroup {
  let end = start + 1
  while (blocks[end]?.type === 'storyParagraph') end++
  const { subIdxForBlock, ...page } = collectStoryParagraphTexts(blocks.slice(start, end), context)
  const op = page.texts.length > 0 ? new OPShowParagraph(page) : null
  return { op, consumed: end - start, subIdxForBlock }
}

/** For callers that convert one block alone, whether it is disabled or not. */
const convertStoryParagraph: BlockConverter = (block, context) => {
  const { op } = collectStoryParagraphGroup([{ ...block, props: { ...block.props, disabled: false } }], 0, context)
  return op ? [op] : []
}

export const storyParagraph: BlockType = {
  convert: convertStoryParagraph,
  showsContent: true,
  performance: {
    inSegment: 'allowed',
    inLoop: 'text',
    lane: 'text',
    cueKind: 'paragraph',
    timing: textBlockTiming,
    objectKeys: claims(PARAGRAPH_OBJECT_KEY),
  },
}
