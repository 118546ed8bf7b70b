/*
 * Checks whether a flow graph can be walked and reports the findings as a list of issues.
 * validateChapterFlowGraph reads the stored nodes and edges into an IndexedGraph, then runs
 * independent generator checks over it, from single nodes to whole routes. The checks share only
 * that index, which they do not change.
 */
import type { ChapterFlowEdge, ChapterFlowNode } from '@engine/types/schedule'
import { type ChapterFlowIssue, flowIssue } from './issues'
import { readFlowEdges, readFlowNodes } from './normalize-graph'
import { getChapterFlowPorts } from './ports'
import { type FlowChapter, findNodeFaults } from './validate-node'

type Issues = Generator<ChapterFlowIssue>

class IndexedGraph {
  readonly nodeById: ReadonlyMap<string, ChapterFlowNode>
  private readonly edgesBySource = new Map<string, ChapterFlowEdge[]>()

  constructor(
    readonly nodes: readonly ChapterFlowNode[],
    readonly edges: readonly ChapterFlowEdge[],
  ) {
    // When ids repeat, the last node wins here, while nodes still holds them all, so checkNodes
    // can report the duplicate.
    this.nodeById = new Map(nodes.map((node) => [node.id, node]))
    for (const edge of edges) this.edgesBySource.set(edge.source, [...this.edgesFrom(edge.source), edge])
  }

  edgesFrom(nodeId: string): readonly ChapterFlowEdge[] {
    return this.edgesBySource.get(nodeId) ?? []
  }

  successors(nodeId: string): ChapterFlowNode[] {
    // Edges whose target does not exist are skipped, so the route checks need not handle them;
    // checkEdges reports them.
    return this.edgesFrom(nodeId).flatMap(({ target }) => this.nodeById.get(target) ?? [])
  }
}

/** Never fails, and takes a graph as stored too. It can be walked when no issue is an error. */
export function validateChapterFlowGraph(
  stored: { version?: unknown; nodes: readonly unknown[]; edges: readonly unknown[] },
  chapters: readonly FlowChapter[],
): ChapterFlowIssue[] {
  if (stored.version !== 1) return [flowIssue('unsupported-version')]
  const graph = new IndexedGraph(readFlowNodes(stored.nodes), readFlowEdges(stored.edges))
  // The order of the checks is the order of the issues, and so decides which error firstError
  // picks.
  return [
    ...checkNodes(graph, chapters),
    ...checkTerminals(graph),
    ...checkEdges(graph),
    ...checkPorts(graph),
    ...checkReachability(graph),
    ...checkAutomaticCycles(graph),
  ]
}

export function findOnlyStartNode(nodes: readonly ChapterFlowNode[]): ChapterFlowNode | undefined {
  const starts = nodes.filter(({ kind }) => kind === 'start')
  return starts.length === 1 ? starts[0] : undefined
}

function* checkNodes({ nodes }: IndexedGraph, chapters: readonly FlowChapter[]): Issues {
  const chapterById = new Map(chapters.map((chapter) => [chapter.id, chapter]))
  const seen = new Set<string>()
  for (const node of nodes) {
    if (!node.id.trim()) yield flowIssue('empty-node-id', node.id)
    if (seen.has(node.id)) yield flowIssue('duplicate-node-id', node.id)
    seen.add(node.id)
    for (const code of findNodeFaults(node, chapterById)) yield flowIssue(code, node.id)
  }
}

function* checkTerminals({ nodes }: IndexedGraph): Issues {
  if (!findOnlyStartNode(nodes)) yield flowIssue('start-count')
  if (!nodes.some(({ kind }) => kind === 'end')) yield flowIssue('missing-end')
}

function* checkEdges({ edges, nodeById }: IndexedGraph): Issues {
  const seen = new Set<string>()
  for (const edge of edges) {
    // An issue can point only to a node, so a faulty edge is reported at its source.
    if (!edge.id.trim() || seen.has(edge.id)) yield flowIssue('invalid-edge-id', edge.source)
    seen.add(edge.id)
    const source = nodeById.get(edge.source)
    const target = nodeById.get(edge.target)
    // With only the target missing, the issue names the source node; with the source missing, it
    // names none.
    if (!source || !target) yield flowIssue('dangling-edge', source?.id)
    if (source && !getChapterFlowPorts(source).some(({ id }) => id === edge.port)) {
      yield flowIssue('invalid-port', source.id)
    }
    if (target?.kind === 'start') yield flowIssue('incoming-start', target.id)
  }
}

function* checkPorts(graph: IndexedGraph): Issues {
  for (const node of graph.nodes) {
    for (const { id } of getChapterFlowPorts(node)) {
      // Each exit needs exactly one edge. A condition with two edges at 'true' and none at 'false'
      // gives multiple-port-targets and then unconnected-port.
      const leaving = graph.edgesFrom(node.id).filter(({ port }) => port === id).length
      if (leaving !== 1) yield flowIssue(leaving === 0 ? 'unconnected-port' : 'multiple-port-targets', node.id)
    }
  }
}

function* checkReachability(graph: IndexedGraph): Issues {
  const start = findOnlyStartNode(graph.nodes)
  // Without a single start there is nowhere to begin, and checkTerminals has already reported
  // start-count.
  if (!start) return
  const reached = new Set([start.id])
  // A Set's iteration also visits ids added while it runs, so this one loop follows the routes to
  // their end, and cycles stop because an id is added once.
  for (const nodeId of reached) for (const { id } of graph.successors(nodeId)) reached.add(id)
  for (const { id } of graph.nodes) if (!reached.has(id)) yield flowIssue('unreachable-node', id)
}

/** Depth first, with a stack of its own so that no graph is too long for it. */
function* checkAutomaticCycles(graph: IndexedGraph): Issues {
  const visited = new Set<string>()
  const onPath = new Set<string>()
  // The bottom level runs over all nodes and not just the start, so cycles that the start cannot
  // reach are found too.
  const stack: { from?: string; ahead: Iterator<ChapterFlowNode> }[] = [{ ahead: graph.nodes.values() }]
  for (let level = stack.at(-1); level; level = stack.at(-1)) {
    const { done, value: node } = level.ahead.next()
    if (done) {
      stack.pop()
      // A finished node leaves the path but stays visited. Two routes that merely meet again at
      // one node are therefore no cycle.
      if (level.from !== undefined) onPath.delete(level.from)
    } else if (isAutomatic(node) && onPath.has(node.id)) {
      // For a set node a and a code node b that point to each other, a is entered, then b, whose
      // successor a is still on the path: one issue, at a.
      yield flowIssue('automatic-cycle', node.id)
    } else if (isAutomatic(node) && !visited.has(node.id)) {
      visited.add(node.id)
      onPath.add(node.id)
      stack.push({ from: node.id, ahead: graph.successors(node.id).values() })
    }
  }
}

/**
 * Chapters and choices interrupt a cycle, so a loop through one of them gives no warning. Unknown
 * kinds count as automatic.
 */
function isAutomatic({ kind }: ChapterFlowNode): boolean {
  return kind !== 'chapter' && kind !== 'choice' && kind !== 'end'
}
