import type { OPNode } from '@engine/types/operation'
import type { MainCursorAnchor } from '@engine/types/scripting'
import type { RuntimeState } from '../state'
import { indicesWhere } from './archived-cursor'
import { blockIdsOf } from './saved-paragraph'

const originsOf = (node: OPNode) =>
  blockIdsOf(node).map((blockId) => [node.type, node.blockSource?.fragmentId, blockId].join('/'))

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

/** The index holds for a save without an anchor, and for a block that has gone. */
export function resolveMainCursor(
  nodes: readonly OPNode[],
  anchor: MainCursorAnchor | undefined,
  savedIndex: number,
): number {
  if (anchor?.cursorIndex !== savedIndex) return savedIndex
  const indices = indicesWhere(nodes, (node) => originsOf(node).includes(anchor.origin))
  return indices[anchor.occurrence] ?? indices.at(-1) ?? savedIndex
}
