import type { QEVEngine } from '@engine/types/engine'
import type { ContentNode, OPNodeData } from '@engine/types/operation'
import type { HistoryPlace } from '@engine/types/play-records'
import { createContentId, type ShownContent } from '../content-ids'
import { OPNodeBase } from '../node-base'
import { HistoryRecorder } from './history-recorder'

/** An operation that shows a text, by whose content id the read records and the history know it. */
export abstract class ContentNodeBase<Data extends OPNodeData> extends OPNodeBase<Data> implements ContentNode {
  // Truly private: what a run leaves behind must stay out of the signature of a node that holds this one.
  #contentNodeId = ''
  #contentId = { madeOf: '', id: '' }
  readonly #history = new HistoryRecorder()

  setContentNodeId(id: string): void {
    this.#contentNodeId = id
  }

  keepHistoryPlace(engine: QEVEngine): HistoryPlace {
    return this.#history.keepPlace(engine)
  }

  protected get history(): HistoryRecorder {
    return this.#history
  }

  /** Kept for as long as the text resolves the same: digests take time, and every seek asks for them again. */
  protected contentIdOf(content: ShownContent): string {
    const madeOf = JSON.stringify([this.#contentNodeId, content])
    if (madeOf !== this.#contentId.madeOf) {
      this.#contentId = { madeOf, id: createContentId(this.#contentNodeId, content) }
    }
    return this.#contentId.id
  }
}
