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
  /** An aside has closed this node's text, or put its own in the place. */
  isCovered?: boolean
  /** That was before the player had left the text. */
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
  private waiting: { position: NodePosition | undefined; resolve: () => void } | undefined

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
    return this.waiting !== undefined
  }

  /** The node is not always the innermost: an aside may cover a line that is still typed. */
  wait(node = this.node): Promise<void> {
    const position = [...this.positions()].find((each) => each.node === node) ?? this.innermost
    if (position?.isCovered) {
      position.isInterrupted = true
      return Promise.resolve()
    }
    for (let outer = position?.outer; outer; outer = outer.outer) {
      if (outer.aside) this.cover(outer)
    }
    // Release the previous waiter first; overwriting `waiting` would leave it pending.
    this.release()
    return new Promise((resolve) => {
      this.waiting = { position, resolve }
    })
  }

  release(): void {
    const { waiting } = this
    this.waiting = undefined
    waiting?.resolve()
  }

  /** Ends the node's wait, now or as it begins. The player has yet to read the text, so it is to be played again. */
  cover(position: NodePosition): void {
    position.isCovered = true
    if (this.waiting?.position !== position) return
    position.isInterrupted = true
    this.release()
  }

  takeInterruption(position: NodePosition): boolean {
    const { isInterrupted = false } = position
    position.isInterrupted = false
    position.isCovered = false
    return isInterrupted
  }

  /** Whoever still waits belongs to an older run cycle and must not go on. */
  reset(): void {
    this.innermost = undefined
    this.waiting = undefined
  }
}
