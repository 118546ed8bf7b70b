import { QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import { OPShowParagraph } from '../../operations/dialogue/show-paragraph'
import type { RuntimeState } from '../state'

export function captureParagraph({ engine, running }: RuntimeState): string | undefined {
  const paragraphs = engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem)
  return running.node?.blockSource?.paragraphBlockIds?.[paragraphs.getCurrentParagraphIndex()]
}

/** A save names a page by its first paragraph, and an update may have put another in front of that. */
export function blockIdsOf({ blockSource }: OPNode): readonly (string | undefined)[] {
  return blockSource?.paragraphBlockIds ?? [blockSource?.blockId]
}

/**
 * The page on which a saved paragraph stands. That is the saved page, unless an update has put something between its
 * paragraphs: the rest of them then stands on pages further on.
 */
export function findPageOfParagraph(nodes: readonly OPNode[], blockId: string | undefined, savedPage: number): number {
  const saved = nodes[savedPage]?.blockSource
  if (blockId === undefined || !saved?.paragraphBlockIds) return savedPage
  const index = nodes.findIndex(
    ({ blockSource }, page) =>
      page >= savedPage &&
      blockSource?.fragmentId === saved.fragmentId &&
      blockSource?.paragraphBlockIds?.includes(blockId) === true,
  )
  return index < 0 ? savedPage : index
}

/** Called before each node that plays live. After a load, the first of them is the saved page. */
export function beginAtSavedParagraph({ restore }: RuntimeState, node: OPNode): void {
  const blockId = restore.takeParagraph()
  if (blockId === undefined || !(node instanceof OPShowParagraph)) return
  const index = node.blockSource?.paragraphBlockIds?.indexOf(blockId) ?? -1
  if (index > 0) node.data.startAtIndex = index
}
