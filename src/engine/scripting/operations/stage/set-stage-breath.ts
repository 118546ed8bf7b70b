import type { StageBreathData } from '@engine/types/camera'
import type { QEVEngine } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { StageNode } from '../stage-node'

export class OPSetStageBreath extends StageNode<StageBreathData> {
  constructor(data: StageBreathData) {
    super(OPType.OP_SetStageBreath, data)
  }

  protected play(engine: QEVEngine): void {
    this.apply(engine, false)
  }

  protected replay(engine: QEVEngine): void {
    this.apply(engine, true)
  }

  private apply(engine: QEVEngine, immediate: boolean): void {
    const { config, speaking } = this.data
    const breath = engine.getStageBreath()
    if (config) breath.configure(config, immediate)
    if (speaking !== undefined) breath.setSpeaking(speaking, immediate)
  }
}
