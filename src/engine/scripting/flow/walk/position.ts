import { deepEqual, ownValue } from '@engine/base/records'
import type { ChapterFlowGraph, ChapterFlowNode, ChapterFlowOption, ChapterFlowState } from '@engine/types/schedule'
import { isCursorPosition } from '../../runtime/restore/archived-cursor'
import { flowError } from '../flow-error'
import { normalizeChapterFlowState } from '../flow-state'
import { getChapterFlowExecutionSignature } from '../graph/signature'
import { findOnlyStartNode } from '../graph/validate-graph'

/** The position of a walk that has yet to begin: at the given node, or else at the graph's start. */
export function createChapterFlowState(graph: ChapterFlowGraph, entryNodeId?: string): ChapterFlowState {
  if (graph.version !== 1) throw flowError('unsupported-version')
  const entry = entryNodeId === undefined ? findOnlyStartNode(graph.nodes) : findNode(graph, entryNodeId)
  if (!entry) throw flowError('missing-entry')
  const graphSignature = getChapterFlowExecutionSignature(graph)
  return { version: 1, graphSignature, nodeId: entry.id, visit: 0, phase: 'ready' }
}

export function findNode(graph: ChapterFlowGraph, nodeId: string): ChapterFlowNode | undefined {
  return graph.nodes.find(({ id }) => id === nodeId)
}

/** The chapter that the walk has stopped for, if it has. */
export function getPlayingChapterId(state: ChapterFlowState, node: ChapterFlowNode | undefined): string | undefined {
  if (state.phase !== 'chapter') return undefined
  if (node?.kind === 'chapter') return node.chapterId
  return node?.kind === 'extension' ? ownValue(state.extensionStates, node.id)?.activeChapterId : undefined
}

export function copyOptions(options: readonly ChapterFlowOption[]): ChapterFlowOption[] {
  return options.map(({ id, text }) => ({ id, text }))
}

/** A saved position is resumed exactly or not at all. */
export function assertStateFitsGraph(state: ChapterFlowState, graph: ChapterFlowGraph): void {
  if (state.version !== 1 || state.graphSignature !== getChapterFlowExecutionSignature(graph)) {
    throw flowError('incompatible-state')
  }
  const node = findNode(graph, state.nodeId)
  if (!node || !isCursorPosition(state.visit) || !fitsPhase(state, node)) throw flowError('invalid-state', state.nodeId)
  if (!fitsPendingChoice(state, node)) throw flowError('invalid-choice-state', node.id)

  for (const [nodeId, progress] of Object.entries(readExtensionStates(state))) {
    const owner = findNode(graph, nodeId)
    const named = [progress.lastCompletedChapterId, progress.activeChapterId]
    const fits = owner?.kind === 'extension' && named.every((id) => !id || owner.chapterIds.includes(id))
    if (!fits) throw flowError('invalid-extension-state', nodeId)
  }
  if (state.phase === 'chapter' && getPlayingChapterId(state, node) === undefined) {
    throw flowError('invalid-extension-state', node.id)
  }
}

function fitsPhase({ phase }: ChapterFlowState, { kind }: ChapterFlowNode): boolean {
  if (phase === 'chapter') return kind === 'chapter' || kind === 'extension'
  if (phase === 'ended') return kind === 'end'
  return phase === 'ready' || phase === 'choice'
}

function fitsPendingChoice({ phase, visit, pendingChoice }: ChapterFlowState, node: ChapterFlowNode): boolean {
  if (phase !== 'choice') return !pendingChoice
  if (node.kind !== 'choice' || pendingChoice?.nodeId !== node.id || pendingChoice.visit !== visit) return false
  const { options, selectedOptionId } = pendingChoice
  const hasSameOptions = Array.isArray(options) && deepEqual(copyOptions(options), copyOptions(node.options))
  return hasSameOptions && (selectedOptionId === undefined || options.some(({ id }) => id === selectedOptionId))
}

function readExtensionStates(state: ChapterFlowState) {
  try {
    return normalizeChapterFlowState(state).extensionStates ?? {}
  } catch {
    throw flowError('invalid-state', state.nodeId)
  }
}
