import type { OPNode } from '@engine/types/operation'
import type { MainCursorAnchor } from '@engine/types/scripting'
import type { RuntimeState } from '../state'
import { indicesWhere } from './archived-cursor'
import { blockIdsOf, takePageOfSavedParagraph } from './saved-paragraph'

const originsOf = (node: OPNode) =>
  blockIdsOf(node).map((blockId) => [node.type, node.blockSource?.fragmentId, blockId].join('/'))

export function captureMainCursorAnchor({
  queue,
  currentCursorIndex: cursorIndex,
}: RuntimeState): MainCursorAnchor | undefined {
  const node = queue[cursorIndex]
  if (!node) return undefined
  const [origin = ''] = originsOf(node)
  return {
    cursorIndex,
    origin,
    occurrence: indicesWhere(queue.slice(0, cursorIndex), (earlier) => originsOf(earlier).includes(origin)).length,
  }
}

export function takeSavedMainCursor(state: RuntimeState, savedIndex: number): number {
  const index = takeAnchoredIndex(state, savedIndex)
  return state.hasArchivedFrames ? index : takePageOfSavedParagraph(state, state.queue, index)
}

/** Consumes the anchor of the loaded save. The index holds for a save without one, and for a block that has gone. */
function takeAnchoredIndex(state: RuntimeState, savedIndex: number): number {
  const anchor = state.restoredMainCursorAnchor
  state.restoredMainCursorAnchor = undefined
  if (anchor?.cursorIndex !== savedIndex) return savedIndex
  const indices = indicesWhere(state.queue, (node) => originsOf(node).includes(anchor.origin))
  return indices[anchor.occurrence] ?? indices.at(-1) ?? savedIndex
}
