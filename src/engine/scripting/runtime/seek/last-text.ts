import type { DialogueSystemApi } from '@engine/types/dialogue'
import { QEVEngineSubSystem } from '@engine/types/engine'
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
import type { NodePosition } from '../running-node'
import type { RuntimeState } from '../state'

/** Whether the node leaves text on screen. */
export function isTextSource(node: OPNode): node is DialogueNode | PerformanceSegmentNode {
  if (!isPerformanceSegmentNode(node)) return isDialogueNode(node)
  const textState = node.endTextState()
  return textState === 'dialogue' || textState === 'paragraph'
}

/** Arms are shared between calls, so each control node is looked into once. */
const chapterEnders = new WeakMap<OPNode, boolean>()

/** Undefined for a control node that has not been looked into yet. */
function isKnownToEndChapter(node: OPNode | undefined): boolean | undefined {
  return node && isControlNode(node) ? chapterEnders.get(node) : node?.type === OPType.OP_EndChapter
}

function* nodesInArms(node: OPNode): Generator<OPNode> {
  for (const arm of armsOf(node)) yield* arm
}

/**
 * Goes down without recursion: a story that asks and jumps a thousand times over is as many arms deep. Fragments may
 * also lead back to each other, so what lies on a way back is decided only when all of it has been seen.
 */
function mayEndChapter(node: OPNode | undefined): boolean {
  const known = isKnownToEndChapter(node)
  if (known !== undefined || !node) return known === true

  const seen = new Set([node])
  const path = [{ node, inner: nodesInArms(node), leadsBack: false }]
  for (let innermost = path.at(-1); innermost; innermost = path.at(-1)) {
    const next = innermost.inner.next()
    const ends = next.done ? false : isKnownToEndChapter(next.value)
    if (ends) {
      for (const around of path) chapterEnders.set(around.node, true)
      return true
    }
    if (next.done) {
      path.pop()
      const outer = path.at(-1)
      if (!innermost.leadsBack) chapterEnders.set(innermost.node, false)
      else if (outer) outer.leadsBack = true
    } else if (ends === undefined) {
      if (seen.has(next.value)) innermost.leadsBack = true
      else path.push({ node: next.value, inner: nodesInArms(next.value), leadsBack: false })
      seen.add(next.value)
    }
  }
  for (const below of seen) chapterEnders.set(below, false)
  return false
}

/** A page of paragraphs closes the box before it, and itself at its end. */
export function changesText(node: OPNode | undefined): boolean {
  if (isPerformanceSegmentNode(node)) return node.endTextState() !== 'none'
  return isDialogueNode(node) || node?.type === OPType.OP_ShowParagraph
}

/** A stretch of a list without text. `next` stands after it, and is absent at the list's end. */
interface Silence {
  from: number
  to: number
  next: OPNode | undefined
}

/** The stretch that was asked about last. A replay asks about the same one for every arm and call in it. */
const silences = new WeakMap<readonly OPNode[], Silence>()

/** Ends before the next node that changes the text, or after which the text may never be reached. */
function silenceFrom(list: readonly OPNode[], from: number): Silence {
  const known = silences.get(list)
  // The main list can be edited while it plays.
  if (known && known.from <= from && from <= known.to && list[known.to] === known.next) return known
  let to = from
  while (to < list.length && !changesText(list[to]) && !mayEndChapter(list[to])) to++
  const silence = { from, to, next: list[to] }
  silences.set(list, silence)
  return silence
}

/** Whether no node after `index`, up to `last`, replaces or closes the text. */
export function isLastTextNode(list: readonly OPNode[], index: number, last: number): boolean {
  const end = Math.min(last, list.length - 1)
  if (index > end) return false
  const { to, next } = silenceFrom(list, index + 1)
  return to > end || !changesText(next)
}

/**
 * Whether a list further out has text still to come on its way to the target. Without this, every replayed arm and call
 * would put its last line on screen. Lists that are replayed whole do not count: they may be left before their end.
 */
export function isTextReplacedFurtherOut({ outer }: NodePosition): boolean {
  for (let position = outer; position?.replayed; position = position.outer) {
    const { list, node, index, replayTarget = index } = position
    const goesOn = index < replayTarget && !mayEndChapter(node)
    if (goesOn && !isLastTextNode(list, index, replayTarget)) return true
  }
  return false
}

export function isLastDialogueSourceForSeek(state: RuntimeState, node: OPNode): boolean {
  const { nodes, cursor } = state.mainList
  return state.isInSeek && nodes[cursor] === node && isLastTextNode(nodes, cursor, state.seek.index)
}

/** Leaves the text hidden until the saved frames are restored, and then shows it unless newer text takes its place. */
export async function replayLastTextUnseen(
  state: RuntimeState,
  node: DialogueNode | PerformanceSegmentNode,
): Promise<void> {
  const dialogue = state.engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  await node.runImmediatelyAsLastDialogue(state.engine)
  const isHeldBack = state.boundary.registerDeferred('last-text', {
    async commit() {
      const resumed = nodeAtInnermostCursor(state)
      // A performance may begin long before its first text.
      if (changesText(resumed) && !isPerformanceSegmentNode(resumed)) await closeUnseen(dialogue)
      else await dialogue.showDialogueIfNeeded(false)
    },
    discard() {},
  })
  if (isHeldBack) await dialogue.hideDialogueIfNeeded(false)
}

/** A box that is merely hidden would come back with its old text. The next line may still keep the portrait. */
async function closeUnseen(dialogue: DialogueSystemApi): Promise<void> {
  const { controller } = dialogue
  const deferred = controller.getDeferredSpeakerPortrait()
  const portrait = deferred === undefined ? controller.getSpeakerPortrait() : deferred
  await dialogue.destroyDialogue(false)
  controller.deferSpeakerPortraitForSeek(portrait)
}

/** Undefined in a schedule, which has no list of its own. */
function nodeAtInnermostCursor({ frames }: RuntimeState): OPNode | undefined {
  const { innermost } = frames
  if (!innermost || innermost.kind === 'schedule') return undefined
  return frames.listOf(innermost)?.[innermost.cursorIndex]
}
