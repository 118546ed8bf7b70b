import type { ChapterFlowGraph } from '@engine/types/schedule'
import { type ChapterFlowIssue, ISSUE_MESSAGES } from './graph/issues'

/** A graph that cannot be walked, or a saved position that does not fit it. The message is meant for the author. */
export class ChapterFlowError extends Error {
  override readonly name = 'ChapterFlowError'

  constructor(
    readonly code: string,
    message: string,
    readonly nodeId?: string,
    options?: ErrorOptions,
  ) {
    super(message, options)
  }
}

const MESSAGES = {
  'unsupported-version': ISSUE_MESSAGES['unsupported-version'],
  'missing-entry': '无法确定章节流程图的起点。',
  'invalid-step-limit': '章节流程图的执行步数上限无效。',
  'incompatible-state': '流程图结构已变化，无法恢复此存档的章节路线。',
  'invalid-state': '存档中的章节流程位置无效。',
  'invalid-choice-state': '存档中的待选路线已失效。',
  'invalid-extension-state': '存档中的扩展调度进度已失效。',
  'legacy-opening-state': '此存档位于旧版固定章节，切换蓝图调度后无法恢复。',
  'concurrent-resolution': '章节流程图正在等待当前节点完成。',
  'missing-node': '当前流程节点已不存在。',
  'automatic-step-limit': '流程图连续执行次数过多，请检查循环的退出条件。',
  'missing-extension-host': '当前运行环境不支持扩展策略节点。',
  'invalid-extension-result': '扩展策略必须返回候选章节或调度完成。',
  'extension-chapter-outside-scope': '扩展策略返回了候选范围之外的章节。',
  'invalid-code-result': '条件表达式必须返回布尔值。',
  'invalid-selection': '玩家选择了不存在的路线。',
  'unexpected-chapter-completion': '当前章节与流程图等待完成的章节不一致。',
  'missing-target': '当前出口没有连接到有效节点。',
  'invalid-condition': '条件节点的比较方式无效。',
}

export function flowError(code: keyof typeof MESSAGES, nodeId?: string): ChapterFlowError {
  return new ChapterFlowError(code, MESSAGES[code], nodeId)
}

/** What stops a graph from being walked, with the node and whatever that names, so that its author finds the place. */
export function graphError({ code, message, nodeId }: ChapterFlowIssue, graph: ChapterFlowGraph): ChapterFlowError {
  if (nodeId === undefined) return new ChapterFlowError(code, message)
  const node = graph.nodes.find(({ id }) => id === nodeId)
  const named = node?.kind === 'chapter' ? `，引用 "${node.chapterId}"` : ''
  return new ChapterFlowError(code, `${message}（节点 "${nodeId}"${named}）`, nodeId)
}
