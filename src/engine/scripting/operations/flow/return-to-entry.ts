import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { OPNodeBase } from '../node-base'

const log = createLogger('[OPReturnToEntry]')

export interface ReturnToEntryData {
  /** The node ends a called fragment, so play returns to the caller. */
  returnFromCall?: boolean
}

export class OPReturnToEntry extends OPNodeBase<ReturnToEntryData> {
  constructor(data: ReturnToEntryData = {}) {
    super(OPType.OP_ReturnToEntry, data)
  }

  run(engine: QEVEngine): void {
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    if (this.data.returnFromCall) {
      if (scripting.requestCurrentFragmentReturn()) return
      log.warn('returnFromCall 未处于动态 Fragment，退化为返回入口')
    }
    void scripting.restart()
  }

  override runImmediately(engine: QEVEngine): void {
    if (this.data.returnFromCall) engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).requestCurrentFragmentReturn()
  }

  override skip(engine: QEVEngine): void {
    this.run(engine)
  }
}
