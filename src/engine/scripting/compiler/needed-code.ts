import { FetchedModule } from '@engine/base/fetched-module'
import { ownValue } from '@engine/base/records'
import { getTextFromContent } from '@engine/content/block'
import { isPerformanceSegmentMarker } from '@engine/content/performance/segment'
import { readTrimmed } from '@engine/content/read'
import { stageClipCode } from '@engine/stage/animation/stage-clip-code'
import type { ChapterBlock, ChapterFragment } from '@engine/types/chapter'
import { expressionLanguage } from '../expressions/language'
import { blockTypes } from './converters/table'

/** Packs and plays the blocks between segment markers. */
export const segmentCompiler = new FetchedModule(() => import('./performance/pack'))

/**
 * Compiling does not wait, nor does a clip that others are to run beside, so what these fragments need beyond the
 * compiler itself is fetched before. A call may lead to any fragment of the chapter, so all of them count.
 */
export async function fetchNeededCode(fragments: readonly ChapterFragment[] = []): Promise<void> {
  const has = (isWanted: (block: ChapterBlock) => boolean) => fragments.some(({ blocks }) => blocks?.some(isWanted))
  await Promise.all([
    has(mayHoldExpression) && expressionLanguage.fetch(),
    has(isPerformanceSegmentMarker) && segmentCompiler.fetch(),
    has(mayPlayClip) && stageClipCode.fetch(),
  ])
}

function mayHoldExpression({ type, props }: ChapterBlock): boolean {
  return ownValue(blockTypes, type)?.holdsCondition === true || readTrimmed(props?.visibleIf) !== ''
}

/** A camera that moves single objects, in a block or in the tag of a text, moves them by a clip. */
function mayPlayClip({ type, props, content }: ChapterBlock): boolean {
  const field = 'objectTargetsJson'
  return type === 'stageAnimation' || !!props?.[field] || getTextFromContent(content).includes(field)
}
