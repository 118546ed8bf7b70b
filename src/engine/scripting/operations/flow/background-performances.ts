import { perEngine } from '@engine/base/per-engine'
import type { QEVEngine } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import type { StopBackgroundPerformanceData } from '@engine/types/operation-data'
import { ReplayableNode } from '../replayable-node'

export interface BackgroundPerformances {
  /** Without an id, stops every loop. */
  stop(segmentId?: string): Promise<void>
}

/** `loops` is set once a performance segment has started to loop in the engine's background. */
export const backgroundOf = perEngine<{ loops?: BackgroundPerformances }>(() => ({}))

export async function stopBackgroundPerformances(engine: QEVEngine, segmentId?: string): Promise<void> {
  await backgroundOf(engine).loops?.stop(segmentId)
}

export class OPStopBackgroundPerformance extends ReplayableNode<StopBackgroundPerformanceData> {
  constructor(data: StopBackgroundPerformanceData = {}) {
    super(OPType.OP_StopBackgroundPerformance, data)
  }

  run(engine: QEVEngine): Promise<void> {
    return stopBackgroundPerformances(engine, this.data.segmentId)
  }

  runImmediately(engine: QEVEngine): Promise<void> {
    return this.run(engine)
  }
}
