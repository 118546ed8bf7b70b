import type { QEVEngine } from '@engine/types/engine'
import type { OPCompletion, OPNodeData } from '@engine/types/operation'
import { logFailure } from './failures'
import { ReplayableNode } from './replayable-node'

/** Inside a seek the sub-system only notes the end state, and draws it once at the target. */
export const DEFERRED = { deferMaterialization: true } as const

/**
 * An operation that changes the picture. What fails here is logged and the story goes on: every later save replays
 * this node, so a failure that got out would make all of them unloadable.
 */
export abstract class StageNode<Data extends OPNodeData> extends ReplayableNode<Data> {
  protected abstract play(engine: QEVEngine): OPCompletion
  protected abstract replay(engine: QEVEngine): OPCompletion

  run(engine: QEVEngine): Promise<void> {
    return this.tolerate(() => this.play(engine))
  }

  runImmediately(engine: QEVEngine): Promise<void> {
    return this.tolerate(() => this.replay(engine))
  }

  protected tolerate(work: () => unknown): Promise<void> {
    return logFailure(`[${this.type}] 舞台操作失败，已跳过`, work, this.blockSource)
  }
}
