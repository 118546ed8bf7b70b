import {
  type DialogueNode,
  isContentNode,
  isDialogueNode,
  isPerformanceSegmentNode,
  type OPNode,
} from '@engine/types/operation'
import type { RuntimeState } from './state'

/** Ends up in stored read-content records, so it must never change. */
const MAIN_QUEUE_CONTENT_NODE_PREFIX = 'main'

/** The main list's lines get their content ids from the engine; only segments get theirs here. */
export function addOPNode(state: RuntimeState, nodes: readonly OPNode[]): void {
  if (state.isDestroyed) return
  nodes.forEach((node, index) => {
    if (isPerformanceSegmentNode(node)) assignContentNodeId(node, MAIN_QUEUE_CONTENT_NODE_PREFIX, index)
    state.queue.push(node)
  })
}

export function assignContentNodeId(node: OPNode, prefix: string, index: number): void {
  if (isContentNode(node)) node.setContentNodeId(`${prefix}_${index}`)
}

export function clearNodes(state: RuntimeState): void {
  state.queue = []
  state.transfer = undefined
  state.currentCursorIndex = 0
  state.replaySafeDialogueIsland = undefined
  state.cachedQueue.clear()
}

export function rebuildNodeCache(state: RuntimeState): void {
  state.cachedQueue.clear()
  for (const [index, node] of state.queue.entries()) state.cachedQueue.set(node.uuid, { node, index })
}

export function getNearestDialogueNodeBeforeIndex(
  { queue }: RuntimeState,
  from: number,
): { index: number; node: DialogueNode | undefined } {
  for (let index = Math.min(from, queue.length - 1); index >= 0; index--) {
    const node = queue[index]
    if (isDialogueNode(node)) return { index, node }
  }
  return { index: -1, node: undefined }
}
