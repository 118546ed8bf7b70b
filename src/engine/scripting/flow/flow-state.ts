/*
 * Rebuilds the saved position of a graph walk from a value of unknown shape, copying only fields
 * it has checked. The basic fields come first, because the readers of extension progress and of a
 * pending choice compare their data with the node, visit and phase already read. A mismatch ends
 * in a TypeError that names the field's path. Whether the node exists in a graph is not checked
 * here.
 */
import { emptyRecord, isRecord } from '@engine/base/records'
import type {
  ChapterFlowExtensionState,
  ChapterFlowOption,
  ChapterFlowPendingChoice,
  ChapterFlowState,
} from '@engine/types/schedule'
import { isCursorPosition } from '../runtime/restore/archived-cursor'

const PHASES = ['ready', 'choice', 'chapter', 'ended'] as const

/** Reads the saved position of a walk through a graph; fails at the first field that cannot be right. */
export function normalizeChapterFlowState(stored: unknown): ChapterFlowState {
  if (!isRecord(stored) || stored.version !== 1) invalid('version')
  const state: ChapterFlowState = {
    version: 1,
    graphSignature: text(stored.graphSignature, 'graphSignature'),
    nodeId: text(stored.nodeId, 'nodeId'),
    visit: count(stored.visit, 'visit'),
    phase: PHASES.find((phase) => phase === stored.phase) ?? invalid('phase'),
  }
  if (stored.extensionStates !== undefined) state.extensionStates = readExtensionStates(stored.extensionStates, state)
  // A choice must be present exactly in the choice phase: missing there it fails the record check,
  // and left over in another phase it is refused too.
  if (state.phase === 'choice') state.pendingChoice = readPendingChoice(stored.pendingChoice, state)
  else if (stored.pendingChoice !== undefined) invalid('pendingChoice')
  return state
}

function readExtensionStates(stored: unknown, state: ChapterFlowState): Record<string, ChapterFlowExtensionState> {
  if (!isRecord(stored)) invalid('extensionStates')
  const states = emptyRecord<ChapterFlowExtensionState>()
  for (const [nodeId, entry] of Object.entries(stored)) {
    text(nodeId, 'extensionStates.nodeId')
    // An active chapter is allowed for one entry at most, the current node's, and only while a
    // chapter plays.
    states[nodeId] = readExtensionState(entry, state.phase === 'chapter' && nodeId === state.nodeId)
  }
  return states
}

function readExtensionState(stored: unknown, isPlayingChapter: boolean): ChapterFlowExtensionState {
  if (!isRecord(stored)) invalid('extensionStates.cycle')
  const cycle = count(stored.cycle, 'extensionStates.cycle')
  const last = stored.lastCompletedChapterId
  const lastCompletedChapterId = last === null ? null : text(last, 'extensionStates.lastCompletedChapterId')
  // Cycle 0 goes with null and a later cycle with a chapter id. Both 0 with "monday" and 2 with
  // null are refused.
  if ((cycle === 0) !== (lastCompletedChapterId === null)) invalid('extensionStates.progress')
  if (stored.activeChapterId === undefined) return { cycle, lastCompletedChapterId }

  const path = 'extensionStates.activeChapterId'
  if (!isPlayingChapter) invalid(path)
  return { cycle, lastCompletedChapterId, activeChapterId: text(stored.activeChapterId, path) }
}

function readPendingChoice(stored: unknown, { nodeId, visit }: ChapterFlowState): ChapterFlowPendingChoice {
  // The visit must match too, since a loop can bring the walk back to the same node with an older
  // choice.
  if (!isRecord(stored) || stored.nodeId !== nodeId || stored.visit !== visit) invalid('pendingChoice.position')
  const options = readOptions(stored.options)
  if (stored.selectedOptionId === undefined) return { nodeId, visit, options }

  const selected = options.find(({ id }) => id === stored.selectedOptionId) ?? invalid('pendingChoice.selectedOptionId')
  return { nodeId, visit, options, selectedOptionId: selected.id }
}

function readOptions(stored: unknown): ChapterFlowOption[] {
  if (!Array.isArray(stored) || stored.length === 0) invalid('pendingChoice.options')
  const ids = new Set<string>()
  return stored.map((option: unknown) => {
    if (!isRecord(option)) invalid('pendingChoice.options.id')
    const id = text(option.id, 'pendingChoice.options.id')
    // Ids must be unique because a stored selection is looked up by id and takes the first match.
    if (ids.has(id)) invalid('pendingChoice.options.id')
    ids.add(id)
    return { id, text: text(option.text, 'pendingChoice.options.text') }
  })
}

function text(value: unknown, path: string): string {
  // Blank text is refused, but accepted text keeps its outer spaces: " a " stays " a ".
  return typeof value === 'string' && value.trim() ? value : invalid(path)
}

function count(value: unknown, path: string): number {
  return isCursorPosition(value) ? value : invalid(path)
}

function invalid(path: string): never {
  throw new TypeError(`Invalid chapter flow state: ${path}`)
}
