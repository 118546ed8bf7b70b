import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPResult, OPType } from '@engine/types/operation'
import type { LoadingStrategy } from '@engine/types/scripting'
import { OPNodeBase } from '../node-base'

export class OPLoadingStrategy extends OPNodeBase<LoadingStrategy> {
  constructor(data: LoadingStrategy) {
    super(OPType.OP_LoadingStrategy, data)
  }

  async run(engine: QEVEngine): Promise<OPResult> {
    await engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).setLoadingStrategy(this.data)
    return OPResult.Ok()
  }

  override async runImmediately(engine: QEVEngine): Promise<OPResult> {
    await engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).setLoadingStrategy(this.data, true)
    return OPResult.Ok()
  }

  override skip(engine: QEVEngine): Promise<OPResult> {
    return this.run(engine)
  }

  override blocksIncrementalSeek(): boolean {
    return this.data.execution === 'wait'
  }
}
