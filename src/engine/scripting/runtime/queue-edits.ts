import { appendedNodeOwner } from '@engine/content/read-ids'
import { isContentNode, type OPNode } from '@engine/types/operation'
import { moveCursor } from './cursor'
import { log } from './log'
import { assignContentNodeId, rebuildNodeCache } from './queue'
import type { RuntimeState } from './state'

// The main list is edited in place: the run loop knows it by identity.

/** Nested lists end after their current node, and the main loop goes on at the index. */
export function jumpByCursorIndex(state: RuntimeState, index: number): void {
  const target = state.queue[index]
  if (!target) {
    log.error('❌ [脚本系统] 跳转失败，索引超出范围', { 请求索引: index, 有效范围: `0-${state.queue.length - 1}` })
    return
  }
  log.debug('🔀 [脚本系统] 执行跳转', { from: state.currentCursorIndex, to: index, 目标节点类型: target.type })
  state.narration.reset()
  // A load need not take the way back again, and would then meet the earlier visits in place of the later ones.
  if (index <= state.currentCursorIndex) state.decisionVisits.reset()
  moveCursor(state, index)
  state.isJumping = true
}

export function appendNodes({ queue, cachedQueue }: RuntimeState, nodes: readonly OPNode[]): void {
  for (const [index, node] of [...nodes].entries()) {
    // Asked first, since a signature is costly.
    if (isContentNode(node)) assignContentNodeId(node, appendedNodeOwner(node.signature), index)
    cachedQueue.set(node.uuid, { node, index: queue.length })
    queue.push(node)
  }
}

/** Both ends included. Like the removal by count, it leaves the cursor where it is. */
export function removeNodesFromTo(state: RuntimeState, from: number, to: number | 'end'): void {
  const last = to === 'end' ? state.queue.length - 1 : to
  if (from < 0 || last < 0) log.error('❌ [脚本系统] 无效的索引', { fromIndex: from, toIndex: last })
  else if (from > last) log.error('❌ [脚本系统] toIndex 必须大于 fromIndex')
  else removeNodes(state, from, last - from + 1, 'toIndex')
}

export function removeNodesByCount(state: RuntimeState, from: number, count: number): void {
  if (from < 0 || count < 0) log.error('❌ [脚本系统] 无效的索引或数量', { fromIndex: from, count })
  else removeNodes(state, from, count, 'remove count')
}

function removeNodes(state: RuntimeState, from: number, count: number, limitName: string): void {
  const { length } = state.queue
  if (from >= length) {
    log.warn('⚠️ [脚本系统] fromIndex 超出范围', { fromIndex: from, 队列长度: length })
    return
  }
  if (from + count > length) log.warn(`${limitName} out of range. Will remove all nodes from fromIndex.`)
  state.queue.splice(from, count)
  rebuildNodeCache(state)
}

export function getNodeIndexByUUID(state: RuntimeState, uuid: string): number {
  // The cache is filled when a run starts, so it lacks what was added since.
  const index = state.cachedQueue.get(uuid)?.index ?? state.queue.findIndex((node) => node.uuid === uuid)
  if (index < 0) log.warn(`⚠️ [脚本系统] 未找到 UUID 为 ${uuid} 的节点`)
  return index
}
