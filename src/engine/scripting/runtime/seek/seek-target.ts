import type { ScriptRunOptions } from '@engine/types/scripting'
import type { SeekPurpose } from '@engine/types/seek'

/** Where in the main list a seek is bound for, why, and whom to tell when the script stands there. */
export class SeekTarget {
  /** 0 means none. */
  private target = 0
  private activePurpose: SeekPurpose | undefined
  private startPurpose: SeekPurpose | undefined
  /** Where to go on once the player has answered the choice that the seek stopped at. */
  private interruptedTarget: number | undefined
  private onTargetReached: (() => void) | undefined

  get index(): number {
    return this.target
  }

  get purpose(): SeekPurpose | undefined {
    return this.activePurpose
  }

  get runStartPurpose(): SeekPurpose | undefined {
    return this.startPurpose
  }

  runStarted(index: number, { seekPurpose, onTargetReached }: ScriptRunOptions, hasSavedFrames: boolean): void {
    this.target = index
    this.onTargetReached = onTargetReached
    this.startPurpose = seekPurpose
    this.activePurpose = index > 0 || hasSavedFrames ? (seekPurpose ?? 'navigation') : undefined
  }

  /** A boundary that is still open is abandoned by then. */
  runEnded(): void {
    this.onTargetReached = undefined
    this.interruptedTarget = undefined
    this.activePurpose = undefined
    this.startPurpose = undefined
  }

  aimAt(index: number): void {
    this.target = index
  }

  /** The replay has met a choice that only the player can decide. */
  stopAtChoice(cursor: number): void {
    if (cursor < this.target) this.interruptedTarget = this.target
    this.target = cursor
  }

  /** Returns the target that the answered choice had held up, if it still lies ahead. */
  choiceAnswered(cursor: number): number | undefined {
    const index = this.interruptedTarget
    if (index === undefined || index <= cursor) return undefined
    this.interruptedTarget = undefined
    this.target = index
    return index
  }

  /** The commit is over. A target that was set while it waited stays. */
  committed(): void {
    this.activePurpose = undefined
  }

  abandon(): void {
    this.target = 0
  }

  /** The player stays at the running line, where the story goes on live. */
  cancel(): void {
    this.abandon()
    this.activePurpose = undefined
  }

  /** A performance segment that is skipped commits through a seek that goes nowhere. Returns the function that ends it. */
  beginTerminalState(): () => void {
    const purpose = this.activePurpose
    this.activePurpose = 'performance-terminal'
    return () => {
      if (this.activePurpose === 'performance-terminal') this.activePurpose = purpose
    }
  }

  takeArrivalCallback(): (() => void) | undefined {
    const callback = this.onTargetReached
    this.onTargetReached = undefined
    return callback
  }

  reset(): void {
    this.abandon()
    this.runEnded()
  }
}
