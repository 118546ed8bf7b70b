import type { QEVEngine } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import type { PerformanceEndWaitData } from '@engine/types/operation-data'
import { ReplayableNode } from '../operations/replayable-node'

/** Holds the script after a performance segment until the player goes on. */
export class OPPerformanceEndWait extends ReplayableNode<PerformanceEndWaitData> {
  constructor(data: PerformanceEndWaitData) {
    super(OPType.OP_PerformanceEndWait, data)
  }

  async run(engine: QEVEngine): Promise<void> {
    await engine.pause()
  }

  runImmediately(): void {}
}
