import type { ChapterFlowGraph, ChapterFlowNode } from '@engine/types/schedule'

/** A fixed locale: saves hold the signature, and must still load after the player has changed the system language. */
const { compare } = new Intl.Collator('en')

/** Everything that decides what a walk does, and nothing that an editor changes by rearranging the graph. */
export function getChapterFlowExecutionSignature(graph: ChapterFlowGraph): string {
  const nodes = graph.nodes
    .map((node) => ({ id: node.id, kind: node.kind, ...behaviourOf(node) }))
    .sort((a, b) => compare(a.id, b.id))
  const edges = graph.edges
    .map(({ source, port, target }) => ({ source, port, target }))
    .sort((a, b) => compare(a.source, b.source) || compare(a.port, b.port) || compare(a.target, b.target))
  return JSON.stringify({ version: graph.version, nodes, edges })
}

/** The order of the keys ends up in saves. */
function behaviourOf(node: ChapterFlowNode): object {
  switch (node.kind) {
    case 'chapter':
      return { chapterId: node.chapterId }
    case 'extension':
      return { strategyTarget: node.strategyTarget, chapterIds: node.chapterIds, schedulerId: node.schedulerId }
    case 'condition':
      return {
        logic: node.logic,
        conditions: node.conditions.map(({ variable, operator, value }) => ({ variable, operator, value })),
      }
    case 'choice':
      return { options: node.options.map(({ id, text }) => ({ id, text })) }
    case 'code':
      return { expression: node.expression }
    case 'set':
      return { variable: node.variable, value: node.value }
    default:
      return {}
  }
}
