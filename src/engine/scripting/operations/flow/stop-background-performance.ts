import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { ReplayableNode } from '../replayable-node'

interface StopBackgroundPerformanceData {
  /** Absent stops them all. */
  segmentId?: string
}

/** Ends one segment that loops behind the story, or all. */
export class OPStopBackgroundPerformance extends ReplayableNode<StopBackgroundPerformanceData> {
  constructor(data: StopBackgroundPerformanceData = {}) {
    super(OPType.OP_StopBackgroundPerformance, data)
  }

  run(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).stopBackgroundPerformances(this.data.segmentId)
  }

  runImmediately(engine: QEVEngine): Promise<void> {
    return this.run(engine)
  }
}
