/*
 * Lets a step of the story be a plain function of the engine. Replay and skip both go through
 * `run`, which waits for a promise if the closure returns one, so a failure in the closure rejects
 * in all three ways.
 */
import type { QEVEngine } from '@engine/types/engine'
import { type OPCompletion, OPType } from '@engine/types/operation'
import { OPNodeBase } from './node-base'

interface OPExecuteClosureData {
  closure: (engine: QEVEngine) => OPCompletion
}

/** Calls a function, the same way whether it is played, replayed or skipped. */
export class OPExecuteClosure extends OPNodeBase<OPExecuteClosureData> {
  constructor(data: OPExecuteClosureData) {
    super(OPType.OP_ExecuteClosure, data)
  }

  async run(engine: QEVEngine): Promise<void> {
    await this.data.closure(engine)
  }

  override runImmediately(engine: QEVEngine): Promise<void> {
    return this.run(engine)
  }

  override skip(engine: QEVEngine): Promise<void> {
    return this.run(engine)
  }

  override callsFragments(): boolean {
    return true
  }
}
