import type { QEVEngine } from '@engine/types/engine'
import { SCHEDULE_STRATEGY_HOST_KEY } from '@engine/types/extension'
import { OPType } from '@engine/types/operation'
import type { ScheduleNodeData } from '@engine/types/schedule'
import { OPNodeBase } from '../../operations/node-base'

/** The last node of the main list. It always plays live: what was played inside it comes back through saved frames. */
export class OPSchedule extends OPNodeBase<ScheduleNodeData> {
  constructor(data: ScheduleNodeData) {
    super(OPType.OP_Schedule, data)
  }

  async run(engine: QEVEngine): Promise<void> {
    const host = engine.getExtension(SCHEDULE_STRATEGY_HOST_KEY)
    if (!host) throw new Error('调度策略宿主未注册，无法执行根调度节点')
    await host.run(this.data)
  }

  override runImmediately(engine: QEVEngine): Promise<void> {
    return this.run(engine)
  }

  override skip(engine: QEVEngine): Promise<void> {
    return this.run(engine)
  }

  override shouldBreakSkipMode(): boolean {
    return true
  }

  override callsFragments(): boolean {
    return true
  }
}
