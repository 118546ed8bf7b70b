import type { OPNode } from '@engine/types/operation'

/** A node at its place in a list, and how it is being run. */
export interface NodePosition {
  list: readonly OPNode[]
  node: OPNode
  index: number
  replayed: boolean
  /** The index that the replay of this list is bound for. Absent where the whole list lies before the target. */
  replayTarget?: number
  /** The running node whose arm or call this list is. */
  outer?: NodePosition
  aside?: FragmentAside
  /** An aside's text has taken this node's place before the player had left it. */
  isInterrupted?: boolean
}

/** A fragment that plays while a node waits, called by a shortcut, a screen or a link and not by the script. */
export interface FragmentAside {
  /** How many call frames there were before it. */
  depth: number
  /** The choice that was waiting when it began. */
  pendingBranchDecisionId: string | undefined
  /** How many calls play over the node. One may begin while another has yet to end. */
  calls: number
  /** Called by the last of them. */
  end(): Promise<void>
  /** Never rejects. */
  ended: Promise<void>
}

/** The node that runs, with those whose arms or calls it lies in, and the single place at which it waits. */
export class RunningNode {
  private innermost: NodePosition | undefined
  private resolver: (() => void) | undefined

  get position(): NodePosition | undefined {
    return this.innermost
  }

  get node(): OPNode | undefined {
    return this.innermost?.node
  }

  get isReplayed(): boolean {
    return this.innermost?.replayed === true
  }

  enter(position: NodePosition): void {
    position.outer = this.innermost
    this.innermost = position
  }

  leave(position: NodePosition): void {
    this.innermost = position.outer
  }

  /** Innermost first. */
  *positions(): Generator<NodePosition> {
    for (let position = this.innermost; position; position = position.outer) yield position
  }

  get isWaiting(): boolean {
    return this.resolver !== undefined
  }

  wait(): Promise<void> {
    // Release the previous waiter first; overwriting `resolver` would leave it pending.
    const covered = this.resolver && [...this.positions()].find(({ aside }) => aside)
    if (covered) this.interrupt(covered)
    else this.release()
    return new Promise((resolve) => {
      this.resolver = resolve
    })
  }

  release(): void {
    const { resolver } = this
    this.resolver = undefined
    resolver?.()
  }

  /** Ends the wait of a node that an aside has covered. The player has yet to read it, so it is to be played again. */
  interrupt(position: NodePosition): void {
    position.isInterrupted = true
    this.release()
  }

  takeInterruption(position: NodePosition): boolean {
    const { isInterrupted = false } = position
    position.isInterrupted = false
    return isInterrupted
  }

  /** Whoever still waits belongs to an older run cycle and must not go on. */
  reset(): void {
    this.innermost = undefined
    this.resolver = undefined
  }
}
