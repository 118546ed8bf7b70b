import type { QEVEngine } from '@engine/types/engine'
import type { ContentNode, OPNodeData } from '@engine/types/operation'
import type { HistoryPlace } from '@engine/types/play-records'
import { type ShownText, textContentId } from '../content-ids'
import { OPNodeBase } from '../node-base'
import { HistoryRecorder } from './history-recorder'

/** An operation that shows a text, by whose content id the read records and the history know it. */
export abstract class ContentNodeBase<Data extends OPNodeData> extends OPNodeBase<Data> implements ContentNode {
  // Truly private: what a run leaves behind must stay out of the signature of a node that holds this one.
  #contentNodeId = ''
  #known: { nodeId: string; text: string; source: string; id: string } | undefined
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

  protected get contentNodeId(): string {
    return this.#contentNodeId
  }

  /** Kept for as long as the text resolves the same: digests take time, and every seek asks for the id again. */
  protected contentIdOf(shown: ShownText): string {
    const nodeId = this.#contentNodeId
    const known = this.#known
    if (known?.nodeId === nodeId && known.text === shown.text && known.source === shown.source) return known.id
    const id = textContentId(nodeId, shown)
    this.#known = { nodeId, text: shown.text, source: shown.source, id }
    return id
  }
}
