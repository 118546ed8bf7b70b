/**
 * Defines every problem a flow graph can be reported for, with the message shown for it. The table
 * that holds a code decides its severity: flowIssue looks the code up in WARNINGS and treats the
 * rest as errors. Validators build their findings through flowIssue, and firstError then tells
 * whether one of them is an error.
 */
const ERRORS = {
  'unsupported-version': '当前版本不支持此章节流程图格式。',
  'empty-node-id': '节点缺少稳定标识。',
  'duplicate-node-id': '多个节点使用了相同标识。',
  'missing-chapter': '节点引用的章节不存在。',
  'disabled-chapter': '节点引用的章节已禁用。',
  'missing-extension-strategy': '请选择扩展调度策略。',
  'invalid-extension-scheduler-id': '扩展调度标识不能为空。',
  'duplicate-extension-chapter': '扩展策略节点的候选章节不能重复。',
  'invalid-condition-logic': '条件组合方式无效。',
  'empty-condition': '条件节点至少需要一个判断条件。',
  'invalid-condition': '请完整填写变量、比较方式和比较值。',
  'invalid-number-condition': '大小比较需要使用数值。',
  'invalid-text-condition': '包含判断需要使用文本。',
  'empty-choice': '玩家选项节点至少需要一个选项。',
  'invalid-option-id': '选项标识不能为空或重复。',
  'empty-option-text': '请填写选项文字。',
  'empty-code': '请填写条件表达式。',
  'invalid-assignment': '请完整填写变量名称和赋值。',
  'unsupported-node': '存在无法识别的节点类型。',
  'start-count': '流程图必须有且只有一个开始节点。',
  'invalid-edge-id': '连线标识不能为空或重复。',
  'dangling-edge': '连线的起点或终点已不存在。',
  'invalid-port': '连线使用了不存在的出口。',
  'incoming-start': '开始节点不能连接入线。',
  'unconnected-port': '节点仍有未连接的出口。',
  'multiple-port-targets': '每个出口只能连接一个目标。',
  'fragment-extension-unsupported': '片段蓝图不支持章节扩展策略。',
}

/** These do not stop a walk. */
const WARNINGS = {
  'empty-extension-chapters': '没有候选章节，将直接继续完成后的路线。',
  'missing-end': '流程图没有结束节点。',
  'unreachable-node': '从开始节点无法到达此节点。',
  'automatic-cycle': '此路线包含连续自动执行的循环，请确认存在退出条件。',
}

export const ISSUE_MESSAGES = { ...ERRORS, ...WARNINGS }

export type IssueCode = keyof typeof ISSUE_MESSAGES

export interface ChapterFlowIssue {
  severity: 'error' | 'warning'
  code: string
  nodeId?: string
  message: string
}

/**
 * An empty or undefined node id leaves the nodeId key out altogether, so the issue for a node
 * whose id is '' names no node.
 */
export function flowIssue(code: IssueCode, nodeId?: string): ChapterFlowIssue {
  const severity = code in WARNINGS ? 'warning' : 'error'
  return { severity, code, ...(nodeId && { nodeId }), message: ISSUE_MESSAGES[code] }
}

/**
 * Takes the first error in list order, so the order in which checks report decides the result.
 * Undefined means that the list holds warnings at most.
 */
export function firstError(issues: readonly ChapterFlowIssue[]): ChapterFlowIssue | undefined {
  return issues.find(({ severity }) => severity === 'error')
}
