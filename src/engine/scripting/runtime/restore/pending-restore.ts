import type { QEVEngine } from '@engine/types/engine'
import { type DialogueRestoreAnchor, isContentNode, isDialogueNode, type OPNode } from '@engine/types/operation'
import type {
  FragmentFrame,
  FragmentRef,
  MainCursorAnchor,
  SavedExecution,
  ScriptRuntimeFrame,
  StackFrame,
} from '@engine/types/scripting'
import { collectNodeLists } from '../../compiler/retarget'
import { type LegacyDialogueHint, resolveArchivedCursor } from './archived-cursor'
import { resolveMainCursor, unanchoredCursor } from './main-cursor'
import { findPageOfParagraph } from './saved-paragraph'

/** What is left to restore of the loaded save. The run that follows the load takes one thing after another. */
export class PendingRestore {
  /** Outermost first. */
  private frames: ScriptRuntimeFrame[] = []
  private isDescending = false
  private choiceId: string | undefined
  private choiceMainCursor: number | undefined
  private mainCursorAnchor: MainCursorAnchor | undefined
  private transferredFragment: FragmentRef | undefined
  private paragraphBlockId: string | undefined
  private legacyLine: DialogueRestoreAnchor | undefined

  constructor(private readonly engine: QEVEngine) {}

  /** `line` is what stood on screen. Only a save without anchors is placed by it. */
  arm(saved: SavedExecution, line: Partial<DialogueRestoreAnchor> = {}): void {
    const { speaker, text } = line
    // A newer save lacks an anchor only where a block has no id. There the index holds.
    const isLegacy = saved.mainCursorAnchor === undefined && typeof speaker === 'string' && typeof text === 'string'
    this.legacyLine = isLegacy ? { speaker, text } : undefined
    this.frames = [...saved.frames]
    this.isDescending = this.hasFrames
    this.choiceId = saved.pendingBranchDecisionId
    this.choiceMainCursor = undefined
    this.transferredFragment = saved.transferredFragment
    this.mainCursorAnchor = saved.mainCursorAnchor
    this.paragraphBlockId = saved.paragraphBlockId
  }

  reset(): void {
    this.arm({ frames: [] })
  }

  get hasFrames(): boolean {
    return this.frames.length > 0
  }

  get nextFrame(): ScriptRuntimeFrame | undefined {
    return this.frames[0]
  }

  /** The choice that was waiting when the save was made. */
  get pendingChoiceId(): string | undefined {
    return this.choiceId
  }

  get isPositionAhead(): boolean {
    return this.hasFrames || this.choiceId !== undefined
  }

  /** From a load with saved frames until the seek into them has ended. */
  get isRestoringFrames(): boolean {
    return this.isDescending
  }

  takeFrame(): void {
    this.frames.shift()
  }

  /** Takes the next frame and returns where its cursor lies in the list as it is now. */
  takeCursorOf(frame: StackFrame | FragmentFrame, nodes: readonly OPNode[]): number {
    const { index, via } = resolveArchivedCursor(nodes, frame, this.legacyDialogueHint())
    this.takeFrame()
    const isNumber = via === 'index' && this.legacyLine !== undefined
    const place = isNumber ? Math.min(this.findByNumber(nodes, frame.cursorIndex), nodes.length - 1) : index
    return this.findPage(nodes, place)
  }

  takeMainCursor(mainList: readonly OPNode[], savedIndex: number): number {
    const index = this.legacyLine
      ? this.findUnanchored(mainList, savedIndex)
      : resolveMainCursor(mainList, this.mainCursorAnchor, savedIndex)
    this.mainCursorAnchor = undefined
    return this.findPage(mainList, index)
  }

  /** For the first node that plays once all frames are restored. */
  takeParagraph(): string | undefined {
    if (this.hasFrames) return undefined
    const blockId = this.paragraphBlockId
    this.paragraphBlockId = undefined
    return blockId
  }

  takeTransferredFragment(): FragmentRef | undefined {
    const fragment = this.transferredFragment
    this.transferredFragment = undefined
    return fragment
  }

  /** The saved choice is expected at the main cursor that the run is bound for. */
  runStarted(targetIndex: number): void {
    this.choiceMainCursor = targetIndex
  }

  choiceReached(): void {
    this.choiceId = undefined
  }

  hasPassedChoice(mainCursor: number): boolean {
    if (this.choiceId === undefined || this.hasFrames) return false
    return this.choiceMainCursor !== undefined && mainCursor > this.choiceMainCursor
  }

  seekEnded(): void {
    this.isDescending = false
  }

  /** The saved paragraph lies in the innermost list. */
  private findPage(nodes: readonly OPNode[], savedPage: number): number {
    return this.hasFrames ? savedPage : findPageOfParagraph(nodes, this.paragraphBlockId, savedPage)
  }

  /** Called once the frame that the number belongs to is taken, so that the next one names the control there. */
  private findByNumber(nodes: readonly OPNode[], savedNumber: number): number {
    return unanchoredCursor(nodes, savedNumber, this.nextFrame?.id ?? this.choiceId)
  }

  /** An update may have moved the place. Then the line that stood on screen tells it, if it is told only once. */
  private findUnanchored(nodes: readonly OPNode[], savedNumber: number): number {
    const index = this.findByNumber(nodes, savedNumber)
    const saved = this.legacyLine
    const node = nodes[index]
    const hasOtherTexts = node && isContentNode(node) && !isDialogueNode(node)
    if (this.isPositionAhead || !saved?.text.trim() || hasOtherTexts) return index

    const isSaved = (node: OPNode | undefined) => {
      const line = node && isDialogueNode(node) ? node.getArchiveRestoreDialogueAnchor(this.engine) : null
      return line?.text === saved.text && line.speaker === saved.speaker
    }
    if (isSaved(nodes.slice(0, index + 1).findLast(isDialogueNode))) return index
    // A line of an option, a call or a performance stays on screen behind it, and does not tell the place.
    const [line, ...others] = [...collectNodeLists([...nodes])].flat().filter(isSaved)
    const place = line && others.length === 0 ? nodes.indexOf(line) : -1
    return place < 0 ? index : place
  }

  /** The saved line says something only about the innermost frame, and nothing while a choice stood there. */
  private legacyDialogueHint(): LegacyDialogueHint | undefined {
    const saved = this.legacyLine
    if (!saved || this.frames.length !== 1 || this.choiceId !== undefined) return undefined
    return {
      saved,
      lineOf: (node) => (isDialogueNode(node) ? node.getArchiveRestoreDialogueAnchor(this.engine) : null),
    }
  }
}
