import { createLogger } from '@engine/base/log'
import { type ControlOutcome, type OPRunStackData, OPType, type RunStackNode } from '@engine/types/operation'
import { OPNodeBase } from '../node-base'

const log = createLogger('[OPRunStack]')

/**
 * A plain nested list.
 * @public For hosts that add operations of their own to a story. No block becomes one.
 */
export class OPRunStack extends OPNodeBase<OPRunStackData> implements RunStackNode {
  readonly controlKind = 'run-stack'

  constructor(data: OPRunStackData) {
    super(OPType.OP_Block, data)
  }

  async run(): Promise<ControlOutcome> {
    return this.stack('execution')
  }

  override async runImmediately(): Promise<ControlOutcome> {
    return this.stack('immediate execution')
  }

  override isSkippable(): boolean {
    return false
  }

  private stack(purpose: string): ControlOutcome {
    const { id, nodes } = this.data
    if (nodes?.length) return { id, type: 'normal', nodes, cursorIndex: 0 }
    log.warn(`Stack with id "${id}" has no nodes, skipping ${purpose}.`)
    return null
  }
}
