import type { EngineSDKContext } from '@qev-studio/sdk'
import type { DayEntry, ScheduledEvent } from '../schedule/records'

/** Draws the events of all days of a new game. */
export async function 读取事件日程(_context: EngineSDKContext, _seed: number): Promise<ScheduledEvent[][]> {
  return []
}

/** Points the events of a save to fragments that have moved since. Returns the same list when none has. */
export async function 更新已排事件引用(
  _context: EngineSDKContext,
  days: readonly DayEntry[],
): Promise<readonly DayEntry[]> {
  return days
}
