import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { OPNodeBase } from '../node-base'
import type { ReturnToEntryData } from './return-to-entry'

const log = createLogger('[OPEndChapter]')

interface EndChapterData extends ReturnToEntryData {
  /** Where the running list goes on; without it the script stops. */
  targetNodeIndex?: number
}

export class OPEndChapter extends OPNodeBase<EndChapterData> {
  constructor(data: EndChapterData = {}) {
    super(OPType.OP_EndChapter, data)
  }

  async run(engine: QEVEngine): Promise<void> {
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    const signal = scripting.getRunSignal()
    scripting.notifyChapterEnd()
    await scripting.stopBackgroundPerformances()
    // A load that came meanwhile owns the cursor now.
    if (signal.aborted) return

    const { returnFromCall, targetNodeIndex } = this.data
    if (returnFromCall) {
      if (scripting.requestCurrentFragmentReturn()) return
      log.warn('returnFromCall 未处于动态 Fragment，退化为停止脚本')
    }
    if (targetNodeIndex === undefined) scripting.stop()
    else scripting.unsafe_jumpByCursorIndex(targetNodeIndex)
  }

  override async runImmediately(engine: QEVEngine): Promise<void> {
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    const signal = scripting.getRunSignal()
    await scripting.stopBackgroundPerformances()
    if (signal.aborted) return

    const { returnFromCall, targetNodeIndex } = this.data
    if (returnFromCall) scripting.requestCurrentFragmentReturn()
    else if (targetNodeIndex !== undefined) scripting.unsafe_jumpByCursorIndex(targetNodeIndex)
  }

  override skip(engine: QEVEngine): Promise<void> {
    return this.run(engine)
  }
}
