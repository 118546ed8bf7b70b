import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { ReplayableNode } from '../replayable-node'

const log = createLogger('⚠️')

interface EnterAutoPlayData {
  allowInterrupt: boolean
}

/** From here on the script holds auto mode on. A replay only takes the lock. */
export class OPEnterAutoPlay extends ReplayableNode<EnterAutoPlayData> {
  constructor(data: EnterAutoPlayData) {
    super(OPType.OP_EnterAutoPlay, data)
  }

  run(engine: QEVEngine): void {
    this.runImmediately(engine)
    engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).setAutoMode(true)
  }

  runImmediately(engine: QEVEngine): void {
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    if (scripting.isScriptLockedAutoMode()) log.warn('[OPEnterAutoPlay] 已处于剧本锁定中,覆盖参数继续(嵌套使用不支持)')
    scripting.unsafe_setScriptLockedAutoMode(true, this.data.allowInterrupt)
  }
}

export class OPExitAutoPlay extends ReplayableNode<object> {
  constructor(data: object = {}) {
    super(OPType.OP_ExitAutoPlay, data)
  }

  run(engine: QEVEngine): void {
    if (unlock(engine)) engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).setAutoMode(false)
  }

  runImmediately(engine: QEVEngine): void {
    unlock(engine)
  }
}

/** Returns whether there was a lock. */
function unlock(engine: QEVEngine): boolean {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const wasLocked = scripting.isScriptLockedAutoMode()
  if (wasLocked) scripting.unsafe_setScriptLockedAutoMode(false, true)
  else log.warn('[OPExitAutoPlay] 当前未处于剧本锁定中, no-op (孤儿 Exit 或 Enter 漏放)')
  return wasLocked
}
