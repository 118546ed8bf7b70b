import type { OPNode } from '@engine/types/operation'
import type { FragmentFrame, ScriptRuntimeFrame } from '@engine/types/scripting'

/** The frames below the running main-list node, and what has been asked of the fragments among them. */
export class CallFrames {
  /** Innermost last. */
  private readonly chain: ScriptRuntimeFrame[] = []
  private readonly lists = new WeakMap<ScriptRuntimeFrame, readonly OPNode[]>()
  private readonly seekTargets = new Map<ScriptRuntimeFrame, number>()
  private returning: ScriptRuntimeFrame | undefined
  private areBeginningsKept = false

  get all(): readonly ScriptRuntimeFrame[] {
    return this.chain
  }

  get depth(): number {
    return this.chain.length
  }

  get innermost(): ScriptRuntimeFrame | undefined {
    return this.chain.at(-1)
  }

  get fragments(): FragmentFrame[] {
    return this.chain.filter((frame) => frame.kind === 'fragment')
  }

  /** What the frame plays. A schedule has no list of its own. */
  listOf(frame: ScriptRuntimeFrame): readonly OPNode[] | undefined {
    return this.lists.get(frame)
  }

  enter(frame: ScriptRuntimeFrame, list?: readonly OPNode[]): void {
    if (list) this.lists.set(frame, list)
    this.chain.push(frame)
  }

  /** Removes by identity, so that a call left over from an older run cycle never takes another's frame. */
  leave(frame: ScriptRuntimeFrame): void {
    const index = this.chain.lastIndexOf(frame)
    if (index >= 0) this.chain.splice(index, 1)
    this.seekTargets.delete(frame)
    if (this.returning === frame) this.returning = undefined
  }

  /** The main list goes on, below which no frame is left. */
  clearChain(): void {
    this.chain.length = 0
  }

  /** Has the innermost fragment end after its current node. Returns false outside any. */
  requestReturn(): boolean {
    const frame = this.fragments.at(-1)
    if (frame) this.returning = frame
    return frame !== undefined
  }

  get isReturning(): boolean {
    return this.returning !== undefined
  }

  isReturningFrom(frame: FragmentFrame): boolean {
    return this.returning === frame
  }

  /** The fragment's own loop takes the request after its current node. */
  requestSeek(frame: FragmentFrame, target: number): void {
    this.seekTargets.set(frame, target)
  }

  get hasSeekRequest(): boolean {
    return this.seekTargets.size > 0
  }

  takeSeekRequest(frame: FragmentFrame): number | undefined {
    const target = this.seekTargets.get(frame)
    this.seekTargets.delete(frame)
    return target
  }

  /** Whether a host may go back to where a call began. */
  get keepsBeginnings(): boolean {
    return this.areBeginningsKept
  }

  keepBeginnings(): void {
    this.areBeginningsKept = true
  }

  /** What the host has asked for holds for the next story too. */
  reset(): void {
    this.clearChain()
    this.seekTargets.clear()
    this.returning = undefined
  }
}
