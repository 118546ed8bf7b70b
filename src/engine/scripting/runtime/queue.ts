/*
 * Fills, empties and searches the main list, beside which the state keeps a cache from node uuid
 * to node and index. Adding nodes here leaves the cache as it was, so it has to be rebuilt before
 * it knows them.
 */
import { contentNodeId, MAIN_LIST_SEGMENT_OWNER } from '@engine/content/read-ids'
import {
  type DialogueNode,
  isContentNode,
  isDialogueNode,
  isPerformanceSegmentNode,
  type OPNode,
} from '@engine/types/operation'
import type { RuntimeState } from './state'

/** The main list's lines get their content ids from the engine; only segments get theirs here. */
export function addOPNode(state: RuntimeState, nodes: readonly OPNode[]): void {
  if (state.run.isDestroyed) return
  nodes.forEach((node, index) => {
    if (isPerformanceSegmentNode(node)) assignContentNodeId(node, MAIN_LIST_SEGMENT_OWNER, index)
    state.queue.push(node)
  })
}

export function assignContentNodeId(node: OPNode, owner: string, index: number): void {
  if (isContentNode(node)) node.setContentNodeId(contentNodeId(owner, index))
}

export function clearNodes(state: RuntimeState): void {
  // A new array takes the old one's place, so whoever still holds the old one keeps its nodes.
  state.queue = []
  state.transfer = undefined
  state.currentCursorIndex = 0
  state.narration.reset()
  state.cachedQueue.clear()
}

export function rebuildNodeCache(state: RuntimeState): void {
  state.cachedQueue.clear()
  // Should two nodes share a uuid, the later index wins.
  for (const [index, node] of state.queue.entries()) state.cachedQueue.set(node.uuid, { node, index })
}

export function getNearestDialogueNodeBeforeIndex(
  { queue }: RuntimeState,
  from: number,
): { index: number; node: DialogueNode | undefined } {
  // The start itself counts. From 9 in a list of four the search begins at 3; an empty list gives
  // -1 at once.
  for (let index = Math.min(from, queue.length - 1); index >= 0; index--) {
    const node = queue[index]
    if (isDialogueNode(node)) return { index, node }
  }
  return { index: -1, node: undefined }
}
