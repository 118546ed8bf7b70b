import { readRecord } from '@engine/content/read'
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { fetchNeededCode } from '@engine/scripting/compiler/needed-code'
import { normalizeChapterFragmentFlow } from '@engine/scripting/flow/graph/fragment-flow-record'
import type { ChapterDocument, ChapterFragment } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import type { PerformanceCarry } from '@engine/types/performance'
import type { ManifestDataSource, ManifestVoiceResolver } from '@engine/types/project'

/** What the compiler asks about the project. */
export interface StorySources {
  dataSource: ManifestDataSource
  voiceResolver: ManifestVoiceResolver
}

export function hasFragmentFlow({ fragmentFlow }: ChapterDocument): boolean {
  // One that is switched off may have no graph yet.
  if (readRecord(fragmentFlow).enabled === false) return false
  return normalizeChapterFragmentFlow(fragmentFlow)?.enabled === true
}

/** Chapter files are unchecked: a missing fragment, or one without blocks, has no operations. */
export async function compileFragment(
  { dataSource, voiceResolver }: StorySources,
  { id: chapterId, fragments }: ChapterDocument,
  fragment: ChapterFragment | undefined,
  performanceCarry: PerformanceCarry,
): Promise<OPNode[]> {
  if (!fragment?.blocks?.length) return []
  await fetchNeededCode(fragments)
  const context = { chapterId, dataSource, voiceResolver, fragments, currentFragmentId: fragment.id, performanceCarry }
  return convertBlocksToOPNodes(fragment.blocks, context)
}
