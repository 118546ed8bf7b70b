import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { HistoryEntry, HistoryPlace } from '@engine/types/play-records'

/** Enters what one node tells in the history: at its end, or at the place that was kept for the node. */
export class HistoryRecorder {
  private place: HistoryPlace | undefined

  /** Returns a function that gives the place up. */
  keepPlace(engine: QEVEngine): () => void {
    const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
    const place = history.keepHistoryPlace()
    this.place = place
    return () => {
      history.releaseHistoryPlace(place)
      if (this.place === place) this.place = undefined
    }
  }

  /** For whoever enters the node's texts in its stead. */
  get keptPlace(): HistoryPlace | undefined {
    return this.place
  }

  enter(engine: QEVEngine, entries: readonly Partial<HistoryEntry>[]): void {
    engine.getSubSystem(QEVEngineSubSystem.HistorySystem).addHistoryDataBatch(entries, this.place)
  }
}
