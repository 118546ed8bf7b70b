import { createLogger } from '@engine/base/log'
import { sleep, untilAborted } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { OPResult, OPType } from '@engine/types/operation'
import { ReplayableNode } from '../replayable-node'

const log = createLogger()

interface WaitData {
  /** Milliseconds. */
  time: number
  waitForInput?: boolean
}

/** Waits for a time, or for the player to go on. */
export class OPWait extends ReplayableNode<WaitData> {
  constructor(data: WaitData) {
    super(OPType.OP_Wait, data)
  }

  async run(engine: QEVEngine): Promise<OPResult> {
    const runOver = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal()
    if (this.waitsForPlayer()) {
      const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
      await untilAborted(input.waitForAction(BuiltinInputAction.Advance, runOver), runOver)
    } else {
      await sleep(this.data.time, runOver)
    }
    return OPResult.Ok()
  }

  runImmediately(): void {
    log.debug('Running OPWait immediately.')
  }

  override isSkippable(): boolean {
    return !this.waitsForPlayer()
  }

  override shouldBreakSkipMode(): boolean {
    return this.waitsForPlayer()
  }

  override shouldBreakAutoMode(): boolean {
    return this.waitsForPlayer()
  }

  override blocksIncrementalSeek(): boolean {
    return this.waitsForPlayer()
  }

  private waitsForPlayer(): boolean {
    return this.data.waitForInput === true
  }
}
