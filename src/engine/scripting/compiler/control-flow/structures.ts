/*
 * Finds the outermost control-flow structures of a block list, keyed by the index where each
 * starts, and tells whether a performance segment has such markers inside it. Both questions first
 * go to mightContainControlFlowMarkers, and only a yes leads to resolving the structures. Labels
 * for log messages are built from the same blocks and structures.
 */
import { createLogger } from '@engine/base/log'
import { readTrimmed } from '@engine/content/read'
import type { ChapterBlock } from '@engine/types/chapter'
import { mightContainControlFlowMarkers } from './markers'
import { type ControlFlowStructure, resolveControlFlowStructures } from './resolve'

const log = createLogger('[blocks-to-ops]')

/** The outermost structures. Those inside them are outermost in their arm, which is compiled as a list of its own. */
export function resolveTopLevelControlFlowStructures(blocks: readonly ChapterBlock[]): {
  byStartIndex: Map<number, ControlFlowStructure>
} {
  const byStartIndex = new Map<number, ControlFlowStructure>()
  if (!mightContainControlFlowMarkers(blocks)) return { byStartIndex }

  for (const structure of resolveControlFlowStructures(blocks).structures) {
    if (structure.depth > 0) continue
    byStartIndex.set(structure.startIndex, structure)
    if (structure.endIndex === null) {
      log.warn(`${structureLabel(blocks, structure)}没有组尾，按到片段末尾（或外层结构的组尾）处理`)
    }
  }
  return { byStartIndex }
}

export function structureLabel(blocks: readonly ChapterBlock[], structure: ControlFlowStructure): string {
  const { kind, startIndex, startBlockId } = structure
  if (kind === 'condition') return `条件判断（${startBlockId}）`
  const title = readTrimmed(blocks[startIndex]?.props?.title)
  return `分支选项${title && `「${title}」`}（${startBlockId}）`
}

/** Whether a marker of some structure lies inside the segment. Orphan markers do not count. */
export function performanceSegmentCrossesControlFlow(
  blocks: readonly ChapterBlock[],
  { startIndex, endIndex }: { startIndex: number; endIndex: number | null },
): boolean {
  // Keeps what lies strictly between the two ends: a start of 2 and an end of 5 leave indices 3
  // and 4. A null end runs to the end of the list.
  const inside = <Entry>(perBlock: readonly Entry[]) => perBlock.slice(startIndex + 1, endIndex ?? undefined)
  if (!mightContainControlFlowMarkers(inside(blocks))) return false
  // The whole list is resolved and not the slice, because a marker whose partner lies outside the
  // segment would otherwise look like an orphan.
  const { placements } = resolveControlFlowStructures(blocks)
  return inside(placements).some(({ role }) => role === 'start' || role === 'arm' || role === 'end')
}
