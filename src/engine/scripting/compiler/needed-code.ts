import { FetchedModule } from '@engine/base/fetched-module'
import { ownValue } from '@engine/base/records'
import { isPerformanceSegmentMarker } from '@engine/content/performance/segment'
import { readTrimmed } from '@engine/content/read'
import type { ChapterBlock, ChapterFragment } from '@engine/types/chapter'
import { expressionLanguage } from '../expressions/language'
import { blockTypes } from './converters/table'

/** Packs and plays the blocks between segment markers. */
export const segmentCompiler = new FetchedModule(() => import('./performance/pack'))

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
  return ownValue(blockTypes, type)?.holdsCondition === true || readTrimmed(props?.visibleIf) !== ''
}
