import { FetchedModule } from '@engine/base/fetched-module'
import { isPerformanceSegmentMarker } from '@engine/content/performance/segment'
import { readTrimmed } from '@engine/content/read'
import type { ChapterBlock, ChapterFragment } from '@engine/types/chapter'
import { expressionLanguage } from '../expressions/language'

/** Packs and plays the blocks between segment markers. */
export const segmentCompiler = new FetchedModule(() => import('./performance/pack'))

const CONDITION_BLOCKS = new Set(['if', 'conditionStart', 'conditionElse', 'branch'])

/**
 * Compiling does not wait, so what these fragments need beyond the compiler itself is fetched before. A call may lead
 * to any fragment of the chapter, so all of them count.
 */
export async function fetchNeededCode(fragments: readonly ChapterFragment[] = []): Promise<void> {
  const has = (isWanted: (block: ChapterBlock) => boolean) => fragments.some(({ blocks }) => blocks?.some(isWanted))
  await Promise.all([
    has(mayHoldExpression) && expressionLanguage.fetch(),
    has(isPerformanceSegmentMarker) && segmentCompiler.fetch(),
  ])
}

function mayHoldExpression({ type, props }: ChapterBlock): boolean {
  return CONDITION_BLOCKS.has(type) || readTrimmed(props?.visibleIf) !== ''
}
