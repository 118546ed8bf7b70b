import { Listeners } from '@engine/base/listeners'
import { createEmptySnapshot } from '@engine/content/stage/snapshot'
import type { SnapshotBusApi, StageSnapshot } from '@engine/types/stage'

/** Holds the current snapshot. Listeners run before the writer goes on. */
export class SnapshotBus implements SnapshotBusApi {
  private snapshot = createEmptySnapshot()
  private readonly listeners = new Listeners<StageSnapshot>('[SnapshotBus] listener error:')

  get(): StageSnapshot {
    return this.snapshot
  }

  set(snapshot: StageSnapshot): void {
    this.snapshot = snapshot
    this.listeners.notify(snapshot)
  }

  /** The next generation: these parts are new, all others stay the same objects. */
  publish(parts: Partial<Omit<StageSnapshot, 'generation'>>): void {
    this.set({ ...this.snapshot, ...parts, generation: this.snapshot.generation + 1 })
  }

  subscribe(listener: (snapshot: StageSnapshot) => void): () => void {
    return this.listeners.add(listener)
  }
}
