import type { QEVEngine } from '@engine/types/engine'
import { type DialogueRestoreAnchor, isDialogueNode, type OPNode } from '@engine/types/operation'
import type {
  FragmentFrame,
  FragmentRef,
  MainCursorAnchor,
  SavedExecution,
  ScriptRuntimeFrame,
  StackFrame,
} from '@engine/types/scripting'
import { type LegacyDialogueHint, resolveArchivedCursor } from './archived-cursor'
import { resolveMainCursor } from './main-cursor'
import { findPageOfParagraph } from './saved-paragraph'
import { findUnanchoredPlace } from './unanchored-place'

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
    if (via !== 'index' || !this.legacyLine) return this.findPage(nodes, index)
    // The next frame, now that this one is taken, names the control that stands there.
    const place = findUnanchoredPlace(this.engine, nodes, { number: frame.cursorIndex, controlId: this.nextControlId })
    return this.findPage(nodes, Math.min(place, nodes.length - 1))
  }

  takeMainCursor(mainList: readonly OPNode[], savedIndex: number): number {
    const { legacyLine: line, nextControlId: controlId } = this
    const index = line
      ? findUnanchoredPlace(this.engine, mainList, { number: savedIndex, controlId, line })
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

  /** What the save names at the place that is to be found next. */
  private get nextControlId(): string | undefined {
    return this.nextFrame?.id ?? this.choiceId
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
