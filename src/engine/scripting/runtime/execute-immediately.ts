import type { QEVEngine } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import { log } from './log'

/** Runs nodes live, one after another. The main list, the frames, skip mode and seeks know nothing of it. */
export async function executeImmediately(engine: QEVEngine, given: OPNode | readonly OPNode[]): Promise<void> {
  // Extensions are plain JavaScript and may hand over anything.
  if (given == null) {
    const error = new Error('节点不能为 null 或 undefined')
    log.error('❌ [脚本系统] 执行节点失败:', error)
    throw error
  }

  const nodes = [given].flat()
  log.debug(`⚡ [脚本系统] 立即执行 ${nodes.length} 个节点`)
  for (const [index, node] of nodes.entries()) {
    log.debug(`🎯 [脚本系统] 立即执行节点 [${index + 1}/${nodes.length}]`, { 节点类型: node.type, 节点UUID: node.uuid })
    try {
      await node.run(engine)
    } catch (error) {
      log.error('❌ [脚本系统] 立即执行节点时发生错误:', error, { 节点类型: node.type })
      throw error
    }
  }
  log.debug('✅ [脚本系统] 所有节点立即执行完成')
}
