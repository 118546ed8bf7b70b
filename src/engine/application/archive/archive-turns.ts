import { createDeferred } from '@engine/base/deferred'

export interface Turn {
  /** Settles when everything that must come first is over. Never fails. */
  readonly ready: Promise<unknown>
  release(): void
}

interface SlotTurn extends Turn {
  /** An earlier load that is still reading its record. */
  readonly pendingLoad: Promise<void> | undefined
}

const CLEAR = 'clear'
const LOAD = 'load'

/** A slot id, or the one queue of clears and moves, or the one of loads. */
type Queue = number | typeof CLEAR | typeof LOAD

/**
 * Orders the operations on save slots. Those on one slot take effect in call order, a clear or a move runs alone,
 * a load reads after all earlier changes, and loads do not wait for each other.
 */
export class ArchiveTurns {
  private readonly latest = new Map<Queue, Promise<void>>()

  /** For a save or a deletion. */
  reserveSlot(id: number): SlotTurn {
    const pendingLoad = this.latest.get(LOAD)
    return { ...this.reserveChange(id, [this.latest.get(CLEAR), this.latest.get(id), pendingLoad]), pendingLoad }
  }

  /** For a clear or a move. */
  reserveAll(): Turn {
    return this.reserveChange(CLEAR, [...this.latest.values()])
  }

  reserveLoad(): Turn {
    const changes = [...this.latest].filter(([queue]) => queue !== LOAD).map(([, turn]) => turn)
    const earlierLoads = Promise.resolve(this.latest.get(LOAD))
    const release = this.register(LOAD)
    // Later changes wait for the latest load only, so its turn must not end before those of the loads ahead of it.
    return { ready: Promise.all(changes), release: () => void earlierLoads.then(release) }
  }

  private reserveChange(queue: Queue, earlier: (Promise<void> | undefined)[]): Turn {
    const ready = Promise.all(earlier)
    const release = this.register(queue)
    // A change that fails before its turn has come must not let the next one overtake those ahead of it.
    return { ready, release: () => void ready.then(release) }
  }

  private register(queue: Queue): () => void {
    const { promise: turn, resolve: settle } = createDeferred()
    this.latest.set(queue, turn)
    return () => {
      if (this.latest.get(queue) === turn) this.latest.delete(queue)
      settle()
    }
  }
}
