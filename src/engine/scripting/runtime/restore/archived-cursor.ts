/*
 * Finds the node at which a saved frame goes on, in a script that may have changed since. A block
 * anchor has precedence, then the text and speaker of the line that was on screen, and the bare
 * index serves only when neither is there. A clue that is present but does not fit throws; it
 * never falls through to the weaker one.
 */
import { clamp } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import type { DialogueRestoreAnchor, OPNode } from '@engine/types/operation'
import type { CursorAnchor, StackFrame } from '@engine/types/scripting'
import { blockIdsOf } from './saved-paragraph'

/** The line that was on screen in a save without anchors, and how to ask a node for its own. */
export interface LegacyDialogueHint {
  saved: DialogueRestoreAnchor
  lineOf(node: OPNode): DialogueRestoreAnchor | null
}

interface ResolvedCursor {
  index: number
  via: 'block' | 'legacy-dialogue' | 'index'
}

export function resolveArchivedCursor(
  nodes: readonly OPNode[],
  saved: Pick<StackFrame, 'cursorIndex' | 'cursorAnchor'>,
  hint?: LegacyDialogueHint,
): ResolvedCursor {
  if (nodes.length === 0) throw new Error('Archived frame has no executable nodes')

  const anchor = normalizeCursorAnchor(saved.cursorAnchor)
  if (anchor) {
    const matches = indicesWhere(nodes, (node) => matchesAnchor(node, anchor))
    // The number of matches must be unchanged too. With occurrence 1 of 2 and matches at 4 and 9
    // the result is 9; a third match in the script makes it fail, since it is no longer clear
    // which one was meant.
    const index = matches.length === anchor.count ? matches[anchor.occurrence] : undefined
    if (index === undefined) throw new Error('Archived block anchor is missing or its OP shape changed')
    return { index, via: 'block' }
  }

  // A blank text identifies no line, so such a hint is passed over and the index decides.
  if (hint?.saved.text.trim()) {
    const [index, ...others] = indicesWhere(nodes, (node) => {
      const line = hint.lineOf(node)
      return line?.text === hint.saved.text && line.speaker === hint.saved.speaker
    })
    if (index === undefined || others.length > 0) {
      throw new Error('Legacy dialogue anchor is absent or ambiguous; cursor was not guessed')
    }
    return { index, via: 'legacy-dialogue' }
  }

  // Index 12 in a list of five nodes becomes 4, the last one.
  return { index: clamp(saved.cursorIndex, 0, nodes.length - 1), via: 'index' }
}

function matchesAnchor(node: OPNode, { opType, fragmentId, blockId }: CursorAnchor): boolean {
  return node.type === opType && node.blockSource?.fragmentId === fragmentId && blockIdsOf(node).includes(blockId)
}

export function indicesWhere(nodes: readonly OPNode[], matches: (node: OPNode) => boolean): number[] {
  return nodes.flatMap((node, index) => (matches(node) ? [index] : []))
}

export function normalizeCursorAnchor(value: unknown): CursorAnchor | undefined {
  if (value === undefined) return undefined
  if (!isRecord(value)) throw new TypeError('Invalid cursor anchor')

  const text = (field: string): string => {
    const stored = value[field]
    if (typeof stored !== 'string' || !stored.trim()) throw new TypeError(`Invalid cursor anchor ${field}`)
    return stored
  }
  const block = { fragmentId: text('fragmentId'), blockId: text('blockId'), opType: text('opType') }
  const { occurrence, count } = value
  // Occurrences count from 0, so the count must be greater: 1 of 2 is valid, 2 of 2 is not.
  if (!isCursorPosition(occurrence) || !isCursorPosition(count) || count <= occurrence) {
    throw new TypeError('Invalid cursor anchor occurrence/count')
  }
  return { ...block, occurrence, count }
}

export function isCursorPosition(value: unknown): value is number {
  // Leaves out NaN, infinities and fractions as well as integers too large to be exact.
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 0
}
