import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import {
  type ControlNode,
  type DialogueRestoreAnchor,
  isContentNode,
  isControlNode,
  isDialogueNode,
  numbered,
  type OPNode,
  OPType,
} from '@engine/types/operation'
import { collectNodeLists } from '../../compiler/retarget'
import { OPSchedule } from '../../flow/schedule/schedule-node'
import { OPEndChapter } from '../../operations/flow/end-chapter'
import { indicesWhere } from './archived-cursor'

/** What a save without an anchor tells of its place in a list. */
interface UnanchoredPlace {
  number: number
  /** The id of the choice, condition or schedule there, if the save stands in or before one. */
  controlId?: string
  /** What stood on screen. */
  line?: DialogueRestoreAnchor
}

/**
 * Saves of released games have no anchor. They know their place by its number, which an update of the story may have
 * changed, so the choice, condition or schedule that they name tells it better, or else their line, if the story tells
 * it only once. Returns the length of the list for a place behind its end.
 */
export function findUnanchoredPlace(
  engine: QEVEngine,
  nodes: readonly OPNode[],
  { number: savedNumber, controlId, line: saved }: UnanchoredPlace,
): number {
  const [control, ...others] = controlId ? indicesWhere(nodes, (node) => isNamed(node, controlId)) : []
  if (control !== undefined && others.length === 0) return control

  const found = numbered(nodes).findIndex(([number, node]) => number === savedNumber && node.isRestated !== true)
  const index = found < 0 ? nodes.length : found
  const node = nodes[index]
  // At another kind of stop, the number holds: after a jump, the line on screen is not the one before it in the list.
  const isOtherStop = node && !isDialogueNode(node) && (isContentNode(node) || node.blocksIncrementalSeek(engine))
  if (controlId || !saved?.text.trim() || isOtherStop) return index

  const isSaved = (node: OPNode | undefined) => {
    const line = node && isDialogueNode(node) ? node.getArchiveRestoreDialogueAnchor(engine) : null
    return line?.text === saved.text && line.speaker === saved.speaker
  }
  const lineBefore = nodes.slice(0, index + 1).findLast(isDialogueNode)
  const isLineBefore = node !== undefined && isSaved(lineBefore)
  // A line of an option, a call or a performance stays on screen behind it, and does not tell the place.
  const [line, ...otherLines] = isLineBefore ? [lineBefore] : [...collectNodeLists([...nodes])].flat().filter(isSaved)
  const place = line && otherLines.length === 0 ? nodes.indexOf(line) : -1
  if (place < 0) return index
  if (!node) return place
  // The save knows what was decided. So the first decision behind the line tells on which side of it the save stands.
  const next = nodes.slice(place, index).find((each) => isDecision(each) || each.type === OPType.OP_EndChapter)
  if (!next || !isDecision(next)) return isLineBefore ? index : place
  // No replay gets to the rest of a chapter that the decision has ended, and the load would fail. A number at another
  // line is out of date, and can stand behind a later decision that has ended its chapter too.
  const isNeverReached =
    !isLineBefore && chapterEndsIn(next).some((nextChapter) => isDialogueNode(node) || index < nextChapter)
  return wasTaken(engine, next) && !isNeverReached ? index : place
}

function isDecision(node: OPNode): node is ControlNode {
  return isControlNode(node) && node.controlKind !== 'run-stack'
}

/** Where the ends of chapter in the decision lead. Without a next chapter, the story ends there. */
function chapterEndsIn(decision: ControlNode): number[] {
  const nodes = [...collectNodeLists([decision])].flat()
  return nodes.flatMap((node) => (node instanceof OPEndChapter ? (node.data.targetNodeIndex ?? Infinity) : []))
}

/** The check before a load still sees the running game's history. It only asks whether there is a place, not which. */
function wasTaken(engine: QEVEngine, { data }: ControlNode): boolean {
  const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
  return data.id in history.getHistoryChoiceDatas() || data.id in history.getHistoryIfStatmentDatas()
}

function isNamed(node: OPNode, id: string): boolean {
  return isControlNode(node) ? node.data.id === id : node instanceof OPSchedule && node.data.schedulerId === id
}
