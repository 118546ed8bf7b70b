import { clamp } from '@engine/base/numbers'
import { type OPNode, OPType } from '@engine/types/operation'
import type { MainCursorAnchor } from '@engine/types/scripting'
import type { RuntimeState } from '../state'
import { indicesWhere } from './archived-cursor'
import { blockIdsOf } from './saved-paragraph'

/** The first is the one to save. */
function originsOf(node: OPNode): string[] {
  const { type, blockSource } = node
  // Older saves know the call of a chapter by its type alone.
  if (blockSource?.chapterCall) return [[type, ...blockSource.chapterCall].join('/'), `${type}//`]
  return blockIdsOf(node).map((blockId) => [type, blockSource?.fragmentId, blockId].join('/'))
}

export function captureMainCursorAnchor({ mainList }: RuntimeState): MainCursorAnchor | undefined {
  const { nodes, cursor: cursorIndex, nodeAtCursor: node } = mainList
  if (!node) return undefined
  const [origin = ''] = originsOf(node)
  return {
    cursorIndex,
    origin,
    occurrence: indicesWhere(nodes.slice(0, cursorIndex), (earlier) => originsOf(earlier).includes(origin)).length,
  }
}

/**
 * The index holds for a save without an anchor. Where only the block has gone, the save goes on in the same fragment, as
 * near to the index as that lies now. Where the fragment has gone, its line may still be in the story.
 */
export function resolveMainCursor(
  nodes: readonly OPNode[],
  anchor: MainCursorAnchor | undefined,
  savedIndex: number,
): number {
  if (anchor?.cursorIndex !== savedIndex) return savedIndex
  const { origin, occurrence } = anchor
  const indices = indicesWhere(nodes, (node) => originsOf(node).includes(origin))
  const index = indices[occurrence] ?? indices.at(-1)
  if (index !== undefined) return index
  if (origin.endsWith('//')) return savedIndex
  const fragment = indicesWhere(nodes, ({ blockSource }) => origin.includes(`/${blockSource?.fragmentId}/`))
  const [start, end] = [fragment[0], fragment.at(-1)]
  if (start !== undefined && end !== undefined) return clamp(savedIndex, start, end)
  const line = findLineByBlock(nodes, origin)
  if (line !== undefined) return line
  throw new Error(`The chapter that the save was made in is no longer in the story: ${origin}`)
}

/**
 * For a fragment that was given another id. Inside choices and scheduled chapters, a save names the fragment at every
 * level, so only a plain line of a story without a schedule can do without it.
 */
function findLineByBlock(nodes: readonly OPNode[], origin: string): number | undefined {
  const [type, , blockId, ...rest] = origin.split('/')
  const isLine = type === OPType.OP_Dialogue || type === OPType.OP_ShowParagraph
  const hasSchedule = nodes.at(-1)?.type === OPType.OP_Schedule
  if (!isLine || !blockId || rest.length > 0 || hasSchedule) return undefined
  const [index, ...others] = indicesWhere(nodes, (node) => node.type === type && blockIdsOf(node).includes(blockId))
  return others.length > 0 ? undefined : index
}
