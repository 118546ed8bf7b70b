import type { QEVEngine } from '@engine/types/engine'
import type { OPCompletion, OPNodeData } from '@engine/types/operation'
import { OPNodeBase } from './node-base'

/** An operation with a replay form of its own, which skip mode takes as well. */
export abstract class ReplayableNode<Data extends OPNodeData> extends OPNodeBase<Data> {
  abstract override runImmediately(engine: QEVEngine): OPCompletion

  override skip(engine: QEVEngine): OPCompletion {
    return this.runImmediately(engine)
  }
}
