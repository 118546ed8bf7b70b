import type { OPNode } from '@engine/types/operation'
import type { MainCursorAnchor } from '@engine/types/scripting'
import type { RuntimeState } from '../state'

const originOf = ({ type, blockSource }: OPNode) => [type, blockSource?.fragmentId, blockSource?.blockId].join('/')

export function captureMainCursorAnchor({
  queue,
  currentCursorIndex: cursorIndex,
}: RuntimeState): MainCursorAnchor | undefined {
  const node = queue[cursorIndex]
  if (!node) return undefined
  const origin = originOf(node)
  return { cursorIndex, origin, occurrence: indicesOf(queue.slice(0, cursorIndex), origin).length }
}

/** Consumes the anchor of the loaded save. The index holds for a save without one, and for a block that has gone. */
export function takeSavedMainCursor(state: RuntimeState, savedIndex: number): number {
  const anchor = state.restoredMainCursorAnchor
  state.restoredMainCursorAnchor = undefined
  if (anchor?.cursorIndex !== savedIndex) return savedIndex
  const indices = indicesOf(state.queue, anchor.origin)
  return indices[anchor.occurrence] ?? indices.at(-1) ?? savedIndex
}

function indicesOf(nodes: readonly OPNode[], origin: string): number[] {
  return nodes.flatMap((node, index) => (originOf(node) === origin ? [index] : []))
}
