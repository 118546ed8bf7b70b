import type { CurtainOptions } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { ReplayableNode } from '../replayable-node'
import { untilRunOver } from './until-run-over'

/** "close" draws the curtain over the stage; "open" lifts it. */
export type CurtainOperation = 'close' | 'open'

export class OPCurtain extends ReplayableNode<CurtainOptions> {
  constructor(
    readonly op: CurtainOperation,
    data: CurtainOptions,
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
  private move(engine: QEVEngine, options: CurtainOptions): Promise<void> {
    const curtain = engine.getSubSystem(QEVEngineSubSystem.CurtainSystem)
    return this.op === 'close' ? curtain.start(options) : curtain.close(options)
  }
}
