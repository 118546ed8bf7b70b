import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import type { CurtainData, CurtainOperation } from '@engine/types/operation-data'
import { ReplayableNode } from '../replayable-node'
import { untilRunOver } from './until-run-over'

export class OPCurtain extends ReplayableNode<CurtainData> {
  constructor(
    readonly op: CurtainOperation,
    data: CurtainData,
  ) {
    super(OPType.OP_Curtain, data)
  }

  run(engine: QEVEngine): Promise<void> {
    return untilRunOver(engine, this.move(engine, this.data))
  }

  runImmediately(engine: QEVEngine): Promise<void> {
    return this.move(engine, { ...this.data, duration: 0 })
  }

  /** The words are crossed: an author closes the curtain to cover the stage, the sub-system closes it to be rid of it. */
  private move(engine: QEVEngine, options: CurtainData): Promise<void> {
    const curtain = engine.getSubSystem(QEVEngineSubSystem.CurtainSystem)
    return this.op === 'close' ? curtain.start(options) : curtain.close(options)
  }
}
