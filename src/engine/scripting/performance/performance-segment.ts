import type { QEVEngine } from '@engine/types/engine'
import {
  type OPCompletion,
  OPType,
  type PerformanceSegmentData,
  type PerformanceSegmentNode,
  type PerformanceTextState,
} from '@engine/types/operation'
import { ReplayableNode } from '../operations/replayable-node'

/** A stretch of a chapter whose operations play on one timeline. */
export class OPPerformanceSegment extends ReplayableNode<PerformanceSegmentData> implements PerformanceSegmentNode {
  readonly isPerformanceSegment = true

  constructor(data: PerformanceSegmentData) {
    super(OPType.OP_PerformanceSegment, data)
  }

  async run(engine: QEVEngine): Promise<void> {
    for (const node of this.data.nodes) await node.runImmediately(engine)
  }

  runImmediately(engine: QEVEngine): OPCompletion {
    return this.run(engine)
  }

  runImmediatelyAsLastDialogue(engine: QEVEngine): OPCompletion {
    return this.run(engine)
  }

  setContentNodeId(_id: string): void {}

  endTextState(): PerformanceTextState {
    return 'none'
  }
}
