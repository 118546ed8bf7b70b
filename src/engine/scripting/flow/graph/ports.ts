/*
 * Lists the exits of a node by its kind; validation compares them with the ports that edges name.
 * A choice has one exit per option, under the option's id, and unlisted kinds have none.
 */
import type { ChapterFlowNode } from '@engine/types/schedule'

interface ChapterFlowPort {
  id: string
  /** For an editor; a walk uses only the id. */
  label: string
}

export function getChapterFlowPorts(node: ChapterFlowNode): ChapterFlowPort[] {
  switch (node.kind) {
    case 'start':
    case 'chapter':
    case 'set':
      return [{ id: 'next', label: '继续' }]
    case 'extension':
      return [{ id: 'next', label: '完成' }]
    case 'condition':
    case 'code':
      return [
        { id: 'true', label: '满足' },
        { id: 'false', label: '不满足' },
      ]
    case 'choice':
      return node.options.map(({ id, text }) => ({ id, label: text }))
    default:
      return []
  }
}
