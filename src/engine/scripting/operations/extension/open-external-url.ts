import { type QEVEngine, QEVEngineAdapters } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { logFailure } from '../failures'
import { ReplayableNode } from '../replayable-node'

interface OpenExternalUrlData {
  url: string
}

/** Opens a web address through the host, which checks it. */
export class OPOpenExternalUrl extends ReplayableNode<OpenExternalUrlData> {
  constructor(data: OpenExternalUrlData) {
    super(OPType.OP_OpenExternalUrl, data)
  }

  run(engine: QEVEngine): void {
    const { url } = this.data
    if (!url) return
    const opener = engine.getAdapter(QEVEngineAdapters.ExternalUrl)
    void logFailure(`[OPOpenExternalUrl] 打开外部链接失败: ${url}`, () => opener?.openExternal(url))
  }

  /** Loading a save or skipping must not throw the player out of the game. */
  runImmediately(): void {}
}
