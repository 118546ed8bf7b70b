import { QEVEngineSubSystem } from '@engine/types/engine'
import { type DialogueNode, isDialogueNode, type NarrationSnapshot, type OPNode } from '@engine/types/operation'
import { log } from '../log'
import type { NodePosition } from '../running-node'
import type { RuntimeState } from '../state'

/** A line of plain narration to go back to, and what to show there. */
interface DialogueRewind {
  target: number
  data: NarrationSnapshot
}

/** Plain narration changes nothing but the history, so a preview can step back over it without rebuilding the stage. */
export class NarrationRewind {
  /** The consecutive lines of plain narration that end at the running one. */
  private island: { start: number; end: number } | undefined
  /** Asked for, but the running line has yet to return. */
  private pending: DialogueRewind | undefined
  /** The cursor has moved back, and the line is to play again. */
  private landing: DialogueRewind | undefined
  private playingAgain: DialogueRewind | undefined

  constructor(private readonly state: RuntimeState) {}

  get isPending(): boolean {
    return this.pending !== undefined
  }

  /** Extends the island by the line, or ends it. */
  recordExecution(position: NodePosition | undefined): void {
    if (position?.list !== this.state.mainList.nodes || !narrationOf(position.node)) {
      this.island = undefined
      return
    }
    const { index } = position
    this.island = { start: this.island?.end === index - 1 ? this.island.start : index, end: index }
  }

  endIsland(): void {
    this.island = undefined
  }

  schedule(target: number): boolean {
    const { state } = this
    if (!this.isAtRestInPreview() || !this.isInsideIsland(target)) return false
    const data = this.narrationToRewindTo(target)
    if (!data || (!state.running.isWaiting && !this.pending)) return false

    log.debug('⏪ [脚本系统] 纯旁白局部回退', { from: state.mainList.cursor, to: target })
    this.pending = { target, data }
    state.running.release()
    return true
  }

  /** Whether the line at the cursor can play again without a full replay. */
  canRepeat(cursor: number): boolean {
    return narrationOf(this.state.mainList.nodes[cursor]) !== null || this.playingAgain?.target === cursor
  }

  /** For a line that has already been released, but is to stay. */
  repeat(cursor: number): void {
    const data = narrationOf(this.state.mainList.nodes[cursor])
    if (data) this.pending = { target: cursor, data }
  }

  /** Called when the released line has returned. Returns whether the cursor was moved back. */
  applyPending(): boolean {
    const { state, pending, island } = this
    if (!pending) return false
    const { target } = pending
    this.pending = undefined
    // The target's own entry goes too: the line adds it again when it plays.
    state.engine.getSubSystem(QEVEngineSubSystem.HistorySystem).truncateHistoryData(state.mainList.cursor - target + 1)

    this.island = island && island.start <= target ? { start: island.start, end: target - 1 } : undefined
    this.landing = pending
    state.mainList.moveTo(target)
    return true
  }

  /** Plays the line that the cursor was moved back to. Returns undefined for any other node. */
  playLandedLine({ list, node, index }: NodePosition): Promise<void> | undefined {
    const { landing } = this
    if (landing?.target !== index || list !== this.state.mainList.nodes || !isDialogueNode(node)) return undefined
    return this.playAgain(node, landing)
  }

  cancel(): void {
    this.pending = undefined
    this.landing = undefined
  }

  reset(): void {
    this.cancel()
    this.island = undefined
    this.playingAgain = undefined
  }

  private async playAgain(node: DialogueNode, landing: DialogueRewind): Promise<void> {
    this.landing = undefined
    this.playingAgain = landing
    try {
      await node.runAfterReplaySafeRewind(this.state.engine, landing.data)
    } finally {
      if (this.playingAgain === landing) this.playingAgain = undefined
    }
  }

  private isAtRestInPreview(): boolean {
    const { engine, boundary, choices, modes, frames } = this.state
    const isBusy = boundary.isOpen || choices.isWaiting || modes.isAutoModeOn || modes.isSkipModeOn
    return engine.isPreview() && !isBusy && frames.depth === 0
  }

  private isInsideIsland(target: number): boolean {
    const { island } = this
    return island?.end === this.state.mainList.cursor && island.start <= target && target <= island.end
  }

  private narrationToRewindTo(target: number): NarrationSnapshot | null {
    const { mainList, running } = this.state
    const { cursor, nodes } = mainList
    if (nodes[cursor] !== running.node) return null
    try {
      const lines = nodes.slice(target, cursor + 1).map(narrationOf)
      return lines.includes(null) ? null : (lines[0] ?? null)
    } catch (error) {
      log.warn('⚠️ [脚本系统] 纯旁白回退安全检查失败，改走完整重建', error)
      return null
    }
  }
}

function narrationOf(node: OPNode | undefined): NarrationSnapshot | null {
  return isDialogueNode(node) ? node.getLastReplaySafeNarrationData() : null
}
