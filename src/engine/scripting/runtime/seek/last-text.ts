import { getOrCreate } from '@engine/base/maps'
import {
  type DialogueNode,
  isControlNode,
  isDialogueNode,
  isPerformanceSegmentNode,
  type OPNode,
  OPType,
  type PerformanceSegmentNode,
} from '@engine/types/operation'
import { armsOf } from '../../compiler/retarget'
import type { NodePosition, RuntimeState } from '../state'

/** Whether the node leaves text on screen. */
export function isTextSource(node: OPNode): node is DialogueNode | PerformanceSegmentNode {
  if (!isPerformanceSegmentNode(node)) return isDialogueNode(node)
  const textState = node.endTextState()
  return textState === 'dialogue' || textState === 'paragraph'
}

/** Arms are shared between calls, so each node is looked into once. */
const chapterEnders = new WeakMap<OPNode, boolean>()

function mayEndChapter(node: OPNode | undefined): boolean {
  if (!node || !isControlNode(node)) return node?.type === OPType.OP_EndChapter
  return getOrCreate(chapterEnders, node, () => armsOf(node).some((arm) => arm.some(mayEndChapter)))
}

/** A page of paragraphs closes the box before it, and itself at its end. */
function changesText(node: OPNode | undefined): boolean {
  if (isPerformanceSegmentNode(node)) return node.endTextState() !== 'none'
  return isDialogueNode(node) || node?.type === OPType.OP_ShowParagraph
}

/**
 * Whether no node after `index`, up to `last`, replaces or closes the text. It looks forwards and only as far as the
 * next such node, so asking for every line of a replay walks the list once.
 */
export function isLastTextNode(list: readonly OPNode[], index: number, last: number): boolean {
  const end = Math.min(last, list.length - 1)
  for (let later = index + 1; later <= end; later++) {
    if (changesText(list[later])) return false
    // The text after an end of chapter may never be reached.
    if (mayEndChapter(list[later])) break
  }
  return index <= end
}

/**
 * Whether a list further out has text still to come on its way to the target. Without this, every replayed arm and call
 * would put its last line on screen. Lists that are replayed whole do not count: they may be left before their end.
 */
export function isTextReplacedFurtherOut({ outer }: NodePosition): boolean {
  if (!outer?.replayed) return false
  const { list, node, index, replayTarget = index } = outer
  const goesOn = index < replayTarget && !mayEndChapter(node)
  return (goesOn && !isLastTextNode(list, index, replayTarget)) || isTextReplacedFurtherOut(outer)
}

export function isLastDialogueSourceForSeek(state: RuntimeState, node: OPNode): boolean {
  const { queue, currentCursorIndex } = state
  return (
    state.isInSeek && queue[currentCursorIndex] === node && isLastTextNode(queue, currentCursorIndex, state.seekIndex)
  )
}
