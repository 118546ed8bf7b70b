/*
 * Turns short sketches into normalized flow graphs for tests. A sketch names its targets under
 * `to`, by port, and `graphOf` splits that into the separate lists of nodes and edges that a graph
 * stores. The small builders return such sketches with the ports that fit their kind.
 */
import type { ChapterFlowGraph } from '@engine/types/schedule'
import { normalizeChapterFlowGraph } from './graph/normalize-graph'

/** A node's stored fields, with the target of each port under `to`. */
export type NodeSketch = { kind: string; to?: Record<string, string> } & Record<string, unknown>

/** A graph with the nodes "start", which leads to `first`, and "end". */
export function graphOf(first: string, nodes: Record<string, NodeSketch> = {}): ChapterFlowGraph {
  // The spread order lets a sketch called "start" replace the default, whereas "end" is always the
  // plain one.
  const all = Object.entries<NodeSketch>({
    start: { kind: 'start', to: { next: first } },
    ...nodes,
    end: { kind: 'end' },
  })
  // A sketch "x" made by `chapterNode('a', 'end')` becomes the node `{ id: 'x', kind: 'chapter',
  // chapterId: 'a' }` and the edge "x.next" from "x" to "end".
  return normalizeChapterFlowGraph({
    nodes: all.map(([id, { to: _, ...fields }]) => ({ id, ...fields })),
    edges: all.flatMap(([source, { to = {} }]) =>
      Object.entries(to).map(([port, target]) => ({ id: `${source}.${port}`, source, port, target })),
    ),
  })
}

export const chapterNode = (chapterId: string, next: string) => ({ kind: 'chapter', chapterId, to: { next } })

export const setNode = (variable: string, value: unknown, next: string) => ({
  kind: 'set',
  variable,
  value,
  to: { next },
})

/**
 * The ports are the strings "true" and "false", chosen by the outcome of the comparison.
 */
export const equalsNode = (variable: string, value: unknown, then: string, otherwise: string) => ({
  kind: 'condition',
  conditions: [{ variable, operator: 'eq', value }],
  to: { true: then, false: otherwise },
})

export const codeNode = (expression: string, then: string, otherwise: string) => ({
  kind: 'code',
  expression,
  to: { true: then, false: otherwise },
})

/** Each option is named after the node it leads to. */
export const choiceNode = (...targets: string[]) => ({
  kind: 'choice',
  options: targets.map((id) => ({ id, text: `to ${id}` })),
  to: Object.fromEntries(targets.map((id) => [id, id])),
})

/**
 * The strategy target is fixed, so a full story has to register a strategy under it.
 */
export const extensionNode = (chapterIds: string[], next: string) => ({
  kind: 'extension',
  strategyTarget: 'town/days',
  chapterIds,
  to: { next },
})
