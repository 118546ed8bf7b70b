/*
 * Reads and checks the graph that orders a chapter's fragments, by reusing the reader and the
 * validator of chapter graphs. Normalizing throws on data of the wrong shape, while validating
 * returns a list of issues.
 */
import { isRecord } from '@engine/base/records'
import type { ChapterFlowGraph } from '@engine/types/schedule'
import { type ChapterFlowIssue, flowIssue } from './issues'
import { normalizeChapterFlowGraph } from './normalize-graph'
import { validateChapterFlowGraph } from './validate-graph'
import type { FlowChapter } from './validate-node'

/** A graph whose chapter nodes name fragments of one chapter. */
interface ChapterFragmentFlow {
  enabled: boolean
  graph: ChapterFlowGraph
}

/** Reads a chapter document's `fragmentFlow`. Returns undefined for a chapter that has none. */
export function normalizeChapterFragmentFlow(stored: unknown): ChapterFragmentFlow | undefined {
  if (stored === undefined || stored === null) return undefined
  if (!isRecord(stored) || typeof stored.enabled !== 'boolean') throw new Error('片段蓝图配置无效。')
  // Needed even when the flow is disabled: { enabled: false } alone fails here.
  if (!stored.graph) throw new Error('片段蓝图尚未配置。')
  return { enabled: stored.enabled, graph: normalizeChapterFlowGraph(stored.graph) }
}

export function validateChapterFragmentFlow(
  { graph }: ChapterFragmentFlow,
  fragments: readonly FlowChapter[],
): ChapterFlowIssue[] {
  // The shared validator speaks of chapters, so its messages are reworded. The extension issues
  // are added afterwards and keep their own wording.
  const inFragmentWords = (issue: ChapterFlowIssue) => ({ ...issue, message: issue.message.replaceAll('章节', '片段') })
  const extensionNodes = graph.nodes.filter(({ kind }) => kind === 'extension')
  return [
    ...validateChapterFlowGraph(graph, fragments).map(inFragmentWords),
    ...extensionNodes.map(({ id }) => flowIssue('fragment-extension-unsupported', id)),
  ]
}
