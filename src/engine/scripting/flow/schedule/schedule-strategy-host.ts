/*
 * Ties an engine and its runtime to the schedule loop. The host keeps one set of extension
 * strategies, which serves both the listing and each run, while the frame and the loop's own state
 * are made anew by `playSchedule`. It can therefore be called for different schedule data, with or
 * without a continuation.
 */
import type { QEVEngine } from '@engine/types/engine'
import type {
  ScheduleContinuation,
  ScheduleNodeData,
  ScheduleRuntime,
  ScheduleStrategyEntry,
  ScheduleStrategyHostApi,
} from '@engine/types/schedule'
import { ExtensionStrategies, type ScheduleExtensionAccess } from './extension-strategies'
import { playSchedule } from './play-schedule'

/** Plays an engine's schedules. Without `extensions` it knows the linear and the graph strategy only. */
export class ScheduleStrategyHost implements ScheduleStrategyHostApi {
  /**
   * Built even without `extensions`, so `list` and `run` need no separate case for their absence.
   */
  private readonly strategies: ExtensionStrategies

  constructor(
    private readonly engine: QEVEngine,
    private readonly runtime: ScheduleRuntime,
    extensions?: ScheduleExtensionAccess,
  ) {
    this.strategies = new ExtensionStrategies(engine, extensions, runtime.debug)
  }

  list(): Promise<ScheduleStrategyEntry[]> {
    return this.strategies.list()
  }

  run(data: ScheduleNodeData, continuation?: ScheduleContinuation): Promise<void> {
    const { engine, runtime, strategies } = this
    return playSchedule({ engine, runtime, strategies, data }, continuation)
  }
}
