import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { HistoryEntry, HistoryPlace } from '@engine/types/play-records'

/** Enters what one node tells in the history: at its end, or at the place that was kept for the node. */
export class HistoryRecorder {
  private place: HistoryPlace | undefined

  keepPlace(engine: QEVEngine): HistoryPlace {
    this.place = engine.getSubSystem(QEVEngineSubSystem.HistorySystem).keepHistoryPlace()
    return this.place
  }

  /** For whoever enters the node's texts in its stead. */
  get keptPlace(): HistoryPlace | undefined {
    return this.place
  }

  enter(engine: QEVEngine, entries: readonly Partial<HistoryEntry>[]): void {
    engine.getSubSystem(QEVEngineSubSystem.HistorySystem).addHistoryDataBatch(entries, this.place)
  }
}
