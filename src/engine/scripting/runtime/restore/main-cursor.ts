import type { OPNode } from '@engine/types/operation'
import type { MainCursorAnchor } from '@engine/types/scripting'
import type { RuntimeState } from '../state'
import { indicesWhere } from './archived-cursor'
import { takePageOfSavedParagraph } from './saved-paragraph'

const originOf = ({ type, blockSource }: OPNode) => [type, blockSource?.fragmentId, blockSource?.blockId].join('/')

export function captureMainCursorAnchor({
  queue,
  currentCursorIndex: cursorIndex,
}: RuntimeState): MainCursorAnchor | undefined {
  const node = queue[cursorIndex]
  if (!node) return undefined
  const origin = originOf(node)
  return {
    cursorIndex,
    origin,
    occurrence: indicesWhere(queue.slice(0, cursorIndex), (earlier) => originOf(earlier) === origin).length,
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
  const indices = indicesWhere(state.queue, (node) => originOf(node) === anchor.origin)
  return indices[anchor.occurrence] ?? indices.at(-1) ?? savedIndex
}
